import Box from '@mui/material/Box';
import MenuItem from '@mui/material/MenuItem';
import Typography from '@mui/material/Typography';
import { useNavigate } from 'react-router';
import { z } from 'zod';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { appConfig } from '#renderer/foundation/appConfig.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { says } from '#renderer/ui/form/fieldError.ts';
import { useFields } from '#renderer/ui/form/useFields.ts';
import { useLeaveGuard } from '#renderer/ui/form/useLeaveGuard.ts';
import { MessageField } from './MessageField.tsx';
import { messageFault } from './messageRules.ts';
import { useFileTicket } from './useFileTicket.ts';

const { ticketMinLength, ticketMaxLength } = appConfig.validation;
const CATEGORIES = ['issue', 'featureRequest', 'refund', 'other'] as const;

const schema = z.object({
  title: z
    .string()
    .min(1, says('support.titleRequired'))
    .min(ticketMinLength, says('support.titleMin'))
    .max(ticketMaxLength, says('support.titleMax')),
  type: z.enum(CATEGORIES),
  message: z.string().refine((message) => !messageFault(message), says('support.messageRequired')),
});

interface Props {
  /** Opened by somebody who wants their money back: nothing else can be chosen. */
  refund: boolean;
  /** What was written elsewhere already. */
  message: string;
  onClose(): void;
}

export const CreateTicketWrapper = ({ refund, message, onClose }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const { id: userId, email = '', fullName = '' } = useShared((state) => state.usersReducer.user) ?? {};
  const fileTicket = useFileTicket();
  const { values, change, errors, field, submit, busy, isDirty } = useFields(schema, {
    title: '',
    type: refund ? 'refund' : 'issue',
    message,
  });

  const guard = useLeaveGuard(isDirty || message !== '', { saveLabel: t('support.createTicket') });
  const send = submit(async (ticket) => {
    if (userId === undefined) return false;
    const { id, complete } = await fileTicket({ email, user: fullName, user_id: userId, ...ticket });
    if (!complete) return false;
    guard.release();
    onClose();
    void navigate(`/customer-support/${id}`);
    dispatch(setSnackbarMessage(t('support.ticketCreatedSuccess'), 'success'));
    return true;
  });

  return (
    <Box component="form" noValidate {...guard.form(send)} sx={{ display: 'grid', gap: 2, maxWidth: 760 }}>
      <Typography variant="h6" component="h2">
        {t('support.useFormBelow')}
      </Typography>
      <FormField {...field('title')} label={t('support.title')} required autoFocus />
      <FormField {...field('type')} label={t('support.category')} required select disabled={refund}>
        {CATEGORIES.map((type) => (
          <MenuItem key={type} value={type}>
            {t(`support.${type}`)}
          </MenuItem>
        ))}
      </FormField>
      <MessageField
        message={values.message}
        onMessage={(message) => change({ message })}
        tellsFaults={Boolean(errors.message)}
      />
      <AppButton type="submit" className="main-btn-primary" busy={busy} style={{ justifySelf: 'end' }}>
        {t('support.createTicket')}
      </AppButton>
    </Box>
  );
};
