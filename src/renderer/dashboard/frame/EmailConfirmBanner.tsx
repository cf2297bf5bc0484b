import MailOutlined from '@mui/icons-material/MailOutlined';
import { useEffect, useRef, useState } from 'react';
import { NoticeStrip } from '#renderer/ui/NoticeStrip.tsx';
import { getUser, resendOwnActivationEmail } from '../../foundation/actions/authActions.ts';
import { setSnackbarMessage } from '../../foundation/actions/setSnackbarMessage.ts';
import { asFailure } from '../../foundation/requestPolicy.ts';
import type { Severity } from '../../foundation/slices/snackbarReducer.ts';
import { useAppDispatch, useShared } from '../../foundation/storeHooks.ts';
import { track } from '../../foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '../../foundation/translation.tsx';
import AppButton from '../../ui/AppButton.tsx';

const REREAD_EVERY_MS = 30_000;
const RESEND_REST_MS = 60_000;

const messageOf = (body: unknown) => (body as { message?: string } | undefined)?.message;

/** Stands on the dashboard until the account's address is confirmed, wherever that happens. */
export const EmailConfirmBanner = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { id, email = '', isActive } = useShared((state) => state.usersReducer.user) ?? {};
  const isShown = Boolean(id) && isActive === false;
  const [resend, setResend] = useState<'idle' | 'sending' | 'sent'>('idle');
  const [checking, setChecking] = useState(false);
  const tracked = useRef(false);
  const lastReread = useRef(0);

  const say = (text: string, type: Severity) => dispatch(setSnackbarMessage(text, type));

  useEffect(() => {
    if (!isShown || !id) return undefined;
    if (!tracked.current) track('email_confirm_banner_shown');
    tracked.current = true;
    // Whoever comes back may come from the mail.
    const reread = () => {
      if (Date.now() - lastReread.current < REREAD_EVERY_MS) return;
      lastReread.current = Date.now();
      dispatch(getUser(id)).catch(() => {});
    };
    window.addEventListener('focus', reread);
    return () => window.removeEventListener('focus', reread);
  }, [isShown, id, dispatch]);

  useEffect(() => {
    if (resend !== 'sent') return undefined;
    const timer = setTimeout(() => setResend('idle'), RESEND_REST_MS);
    return () => clearTimeout(timer);
  }, [resend]);

  if (!isShown || !id) return null;

  const sendAgain = async () => {
    setResend('sending');
    track('email_confirm_resend');
    try {
      const { data } = await dispatch(resendOwnActivationEmail(id));
      const wasSent = data?.data?.sent !== false;
      if (wasSent) say(t('emailConfirm.resent'), 'success');
      else say(data.message || t('emailConfirm.resendFailed'), 'warning');
      setResend(wasSent ? 'sent' : 'idle');
    } catch (error) {
      say(messageOf(asFailure(error).response?.data) || t('emailConfirm.resendFailed'), 'error');
      setResend('idle');
    }
  };

  const check = async () => {
    setChecking(true);
    const reply = await dispatch(getUser(id)).catch(() => undefined);
    setChecking(false);
    const confirmed = reply?.data?.data?.isActive;
    track('email_confirm_check', { confirmed: confirmed === true });
    if (confirmed === true) say(t('emailConfirm.confirmedSnackbar'), 'success');
    else if (confirmed === false) say(t('emailConfirm.notYetConfirmed', { email }), 'warning');
    else say(t('emailConfirm.checkFailed'), 'error');
  };

  const resendLabel = ({ idle: 'resend', sending: 'sending', sent: 'resent' } as const)[resend];
  return (
    <NoticeStrip
      icon={<MailOutlined />}
      title={t('emailConfirm.title')}
      actions={
        <>
          <AppButton className="main-btn-secondary" busy={resend !== 'idle'} onClick={() => void sendAgain()}>
            {t(`emailConfirm.${resendLabel}`)}
          </AppButton>
          <AppButton className="main-btn-primary" busy={checking} onClick={() => void check()}>
            {t('emailConfirm.iConfirmed')}
          </AppButton>
        </>
      }
    >
      {t('emailConfirm.body', { email })}
    </NoticeStrip>
  );
};
