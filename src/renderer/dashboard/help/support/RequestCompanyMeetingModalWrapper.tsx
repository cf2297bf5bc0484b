/** Asks the service's people for a talk. What comes of it is a ticket. */
import Box from '@mui/material/Box';
import { z } from 'zod';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { says } from '#renderer/ui/form/fieldError.ts';
import { useFields } from '#renderer/ui/form/useFields.ts';
import { useLeaveGuard } from '#renderer/ui/form/useLeaveGuard.ts';
import { useCloseDialog, useLeaveDialog } from '#renderer/ui/useCloseDialog.ts';
import { escapeHtml } from '#shared/text.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { useFileTicket } from './useFileTicket.ts';

const required = (text: TextKey) => z.string().trim().min(1, says(text));

const schema = z.object({
  fullName: required('auth.fullNameRequired'),
  email: required('auth.emailRequired').pipe(
    z.email({ pattern: z.regexes.unicodeEmail, error: says('auth.enterValidEmail') }),
  ),
  company: required('common.companyNameRequired'),
  teamSize: required('customerSupport.teamSizeRequired'),
  role: required('customerSupport.roleRequired'),
  tellUsMore: required('company.descriptionRequired'),
});
type Request = z.output<typeof schema>;

/** In English, whatever the user speaks: support reads it. */
const requestHtml = ({ fullName, email, company, role, teamSize, tellUsMore }: Request): string =>
  Object.entries({
    'Full Name': fullName,
    Email: email,
    Company: company,
    Role: role,
    'Team Size': teamSize,
    'Tell Us More': tellUsMore,
  })
    .map(([label, value]) => `<p>${label}: ${escapeHtml(value).replace(/\r\n?|\n/g, '<br>')}</p>`)
    .join('');

const FIELDS = [
  ['fullName', 'customerSupport.fullNameLabel', { autoFocus: true }],
  ['email', 'customerSupport.emailLabel', { type: 'email' }],
  ['company', 'common.companyNameLabel', {}],
  ['teamSize', 'customerSupport.teamSizeLabel', { type: 'number' }],
  ['role', 'customerSupport.roleLabel', {}],
  ['tellUsMore', 'customerSupport.tellUsMoreLabel', { multiline: true, minRows: 4, maxRows: 10 }],
] as const;

export interface MeetingRequestData {
  /** The list of tickets is out of date. */
  onSent(): void;
}

export const RequestCompanyMeetingModalWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const close = useCloseDialog();
  const leave = useLeaveDialog();
  const user = useShared((state) => state.usersReducer.user);
  const { onSent } = useShared((state) => state.modalReducer.data) as unknown as MeetingRequestData;
  const fileTicket = useFileTicket();
  const { field, submit, busy, isDirty } = useFields(
    schema,
    { fullName: '', email: '', company: '', teamSize: '1', role: '', tellUsMore: '' },
    'left',
  );

  const guard = useLeaveGuard(isDirty, { saveLabel: t('customerSupport.requestMeetingButton') });
  const send = submit(async (request) => {
    if (user?.id === undefined) return false;
    const { id, complete } = await fileTicket({
      email: user.email ?? '',
      user: request.fullName,
      user_id: user.id,
      title: t('common.companyMeetingTitle'),
      type: 'companyMeeting',
      message: requestHtml(request),
    });
    // The ticket is there, even when its message is not yet.
    if (id !== undefined) onSent();
    if (complete) {
      close();
      dispatch(setSnackbarMessage(t('customerSupport.meetingRequestSent'), 'success'));
    } else if (id === undefined) dispatch(setSnackbarMessage(t('customerSupport.contactViaEmail'), 'error'));
    return complete;
  });

  return (
    <form noValidate {...guard.form(send)}>
      <DialogFrame
        title={t('customerSupport.requestMeetingTitle')}
        lead={t('customerSupport.requestMeetingSubtitle')}
        closeLabel={t('customerSupport.closeMeetingModalAria')}
        width={560}
        actions={
          <>
            <AppButton className="main-btn-secondary" onClick={leave}>
              {t('common.close')}
            </AppButton>
            <AppButton type="submit" className="main-btn-primary" busy={busy}>
              {t('customerSupport.requestMeetingButton')}
            </AppButton>
          </>
        }
      >
        <Box sx={{ display: 'grid' }}>
          {FIELDS.map(([name, label, props]) => (
            <FormField key={name} {...field(name)} label={t(label)} {...props} />
          ))}
        </Box>
      </DialogFrame>
    </form>
  );
};
