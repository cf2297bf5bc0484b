import Alert from '@mui/material/Alert';
import AlertTitle from '@mui/material/AlertTitle';
import Box from '@mui/material/Box';
import FormControlLabel from '@mui/material/FormControlLabel';
import FormLabel from '@mui/material/FormLabel';
import Radio from '@mui/material/Radio';
import RadioGroup from '@mui/material/RadioGroup';
import TextField from '@mui/material/TextField';
import { useState } from 'react';
import { z } from 'zod';
import { deleteOwnUser } from '#renderer/foundation/actions/authActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { ask, windowBridge } from '#renderer/foundation/bridge.ts';
import { teardownSession } from '#renderer/foundation/rules/dashboardSession.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { productTelemetry } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { FormDialog } from '#renderer/ui/form/FormDialog.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { says } from '#renderer/ui/form/fieldError.ts';
import { PASSWORD_MIN_LENGTH } from '#renderer/ui/form/passwordRules.ts';
import { useFields } from '#renderer/ui/form/useFields.ts';
import type { TextIn } from '#shared/translationTable.ts';
import { isEmailAddress } from '../sign-in/emailAddress.ts';
import { CHURN_REASONS, mayDelete } from './churnReasons.ts';

const EMPTY = { password: '', confirmPassword: '', email: '' };

const LEAVE_AFTER_MS = 1500;

/** The field comes below the list of reasons, where a small window ends. */
const bringIntoView = (field: HTMLElement | null) => field?.scrollIntoView({ block: 'nearest' });

const email = z
  .string()
  .min(1, says('auth.emailRequired'))
  .refine(isEmailAddress, says('auth.enterValidEmail'));
const withPassword = z.object({
  password: z
    .string()
    .min(1, says('auth.passwordRequired'))
    .min(PASSWORD_MIN_LENGTH, says('auth.passwordMinLengthMsg')),
  confirmPassword: z
    .string()
    .min(1, says('auth.confirmPasswordRequired'))
    .min(PASSWORD_MIN_LENGTH, says('auth.confirmPasswordMinLengthMsg')),
  email,
});
const withGoogle = z.object({ password: z.string(), confirmPassword: z.string(), email });

/** Nothing of the account stays on this computer, and nothing of it goes on expanding. */
const leaveForGood = async () => {
  const { email } = authService.getUser();
  if (email) await ask('dropKeptSnippets', { email });
  await teardownSession({ onPurpose: true }).catch(() => undefined);
  productTelemetry.resetTelemetry();
  authService.signOut();
  for (const key of ['google_refresh_token', 'google_account_email']) authService.removeLocalStorageItem(key);
  window.location.hash = '#/auth';
  window.location.reload();
};

const DeleteUserModalWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const user = useShared((state) => state.usersReducer.user);
  const isGoogle = Boolean(user?.googleId);
  const { field: fieldOf, submit } = useFields(isGoogle ? withGoogle : withPassword, EMPTY, 'left');
  const [reason, setReason] = useState('');
  const [details, setDetails] = useState('');
  const asked = CHURN_REASONS[reason]?.details;

  const remove = async ({ email, password, confirmPassword }: typeof EMPTY) => {
    if (!user?.id) return false;
    const { platform, appVersion } = windowBridge() ?? {};
    const reply = await dispatch(
      deleteOwnUser({
        id: user.id,
        email,
        ...(!isGoogle && { password, confirmPassword }),
        reason_code: reason,
        ...(details.trim() && { reason_text: details.trim() }),
        os_platform: platform || 'unknown',
        app_version: appVersion || 'unknown',
      }),
    );
    if (!reply) return false;
    productTelemetry.resetTelemetry();
    authService.markSigningOut();
    dispatch(setSnackbarMessage(t('profile.userDeletedSuccess'), 'success'));
    setTimeout(() => void leaveForGood(), LEAVE_AFTER_MS);
    return true;
  };

  const field = (name: keyof typeof EMPTY, label: TextIn<'profile'>) => ({
    ...fieldOf(name),
    label: t(`profile.${label}`),
    required: true,
  });

  return (
    <FormDialog
      title={t('profile.accountDeletionConfirmTitle')}
      lead={t(`profile.accountDeletion${isGoogle ? 'Confirm' : 'Password'}Instruction`)}
      submitLabel={t('profile.awareDeleteAccount')}
      cancelLabel={t('profile.keepAccountDontDelete')}
      closeLabel={t('adminDashboard.deleteUserAria')}
      firstField={isGoogle ? 'email' : 'password'}
      disabled={!mayDelete(reason, details)}
      dangerous
      width={560}
      onSubmit={submit(remove)}
    >
      <Box sx={{ display: 'grid', gap: 1 }}>
        <Alert severity="error" sx={{ mb: 2 }}>
          <AlertTitle>{t('profile.crucialAlertTitle')}</AlertTitle>
          {t('profile.accountDeletionCrucialAlert')}
          <Box sx={{ mt: 1 }}>{t('profile.teamsOfDeletedAccount')}</Box>
        </Alert>
        {!isGoogle && (
          <>
            <FormField {...field('password', 'currentPasswordLabel')} type="password" />
            <FormField {...field('confirmPassword', 'confirmPasswordLabel')} type="password" />
          </>
        )}
        <FormField {...field('email', 'confirmEmail')} type="email" />
        <div>
          <FormLabel id="churn-reason">{t('profile.churnSurveyTitle')}</FormLabel>
          <RadioGroup
            aria-labelledby="churn-reason"
            value={reason}
            onChange={(_event, code) => {
              setReason(code);
              setDetails('');
            }}
          >
            {Object.entries(CHURN_REASONS).map(([code, { text }]) => (
              <FormControlLabel key={code} value={code} control={<Radio />} label={t(`profile.${text}`)} />
            ))}
          </RadioGroup>
        </div>
        {asked && (
          <TextField
            ref={bringIntoView}
            id="churn-details"
            label={t(`profile.${asked.label}`)}
            placeholder={t(`profile.${asked.placeholder}`)}
            value={details}
            onChange={({ target }) => setDetails(target.value)}
            multiline
            minRows={2}
            fullWidth
          />
        )}
      </Box>
    </FormDialog>
  );
};

export default DeleteUserModalWrapper;
