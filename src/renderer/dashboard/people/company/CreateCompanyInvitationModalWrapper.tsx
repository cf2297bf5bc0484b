import { z } from 'zod';
import { isEmailAddress } from '#renderer/dashboard/account/sign-in/emailAddress.ts';
import { createInvitation } from '#renderer/dashboard/data/companyUserActions.ts';
import { useServerOffers } from '#renderer/dashboard/data/useServerOffers.ts';
import { companyIdOf } from '#renderer/foundation/account.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { FormDialog } from '#renderer/ui/form/FormDialog.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { says } from '#renderer/ui/form/fieldError.ts';
import { useFields } from '#renderer/ui/form/useFields.ts';
import type { CompanyModalData } from './CreateCompanyUserModalWrapper.tsx';

const form = z.object({
  email: z.string().min(1, says('auth.emailRequired')).refine(isEmailAddress, says('auth.enterValidEmail')),
});

const CreateCompanyInvitationModalWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { sendsNothing } = useServerOffers();
  const companyId = useShared((state) => companyIdOf(state.usersReducer.user));
  const { onDone } = useShared((state) => state.modalReducer.data) as unknown as CompanyModalData;
  const { field, submit } = useFields(form, { email: '' }, 'left');
  return (
    <FormDialog
      title={t('company.sendInvitation')}
      closeLabel={t('company.closeCreateInvitationAria')}
      cancelLabel={t('common.close')}
      submitLabel={t('company.sendInvitationButton')}
      firstField="email"
      onSubmit={submit(async ({ email }) => {
        const reply = await dispatch(createInvitation({ email, companyId, type: 'COMPANY' }));
        // Also after a failure: perhaps only the answer got lost.
        onDone();
        if (!reply) return undefined;
        dispatch(setSnackbarMessage(t('company.userInvitedSuccess'), 'success'));
        return reply;
      })}
    >
      <FormField
        {...field('email')}
        {...(sendsNothing && { helperText: t('invitations.withoutMail') })}
        type="email"
        label={t('company.columnEmail')}
        required
        autoComplete="off"
      />
    </FormDialog>
  );
};

export default CreateCompanyInvitationModalWrapper;
