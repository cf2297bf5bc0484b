import { addCompanyUser } from '#renderer/dashboard/data/companyUserActions.ts';
import { companyIdOf } from '#renderer/foundation/account.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { NewUserForm } from './NewUserForm.tsx';

export interface CompanyModalData {
  /** The lists behind the dialog are out of date. */
  onDone(): void;
}

const CreateCompanyUserModalWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const companyId = useShared((state) => companyIdOf(state.usersReducer.user));
  const { onDone } = useShared((state) => state.modalReducer.data) as unknown as CompanyModalData;
  return (
    <NewUserForm
      title={t('company.createUserTitle')}
      submitLabel={t('company.createUser')}
      nameIsRequired
      create={async (user) => {
        const reply = await dispatch(addCompanyUser({ ...user, companyId }));
        // Also after a failure: perhaps only the answer got lost.
        onDone();
        if (!reply) return undefined;
        dispatch(setSnackbarMessage(t('company.userAddedSuccess'), 'success'));
        return reply;
      }}
    />
  );
};

export default CreateCompanyUserModalWrapper;
