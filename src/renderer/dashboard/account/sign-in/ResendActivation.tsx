import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { resendActivationEmail } from '#renderer/foundation/actions/authActions.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { TextLink } from '#renderer/ui/TextLink.tsx';
import type { Id } from '#shared/records.ts';

export const ResendActivation = ({ userId }: { userId: Id }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const [progress, setProgress] = useState<'idle' | 'sending' | 'sent' | 'failed'>('idle');

  const resend = async () => {
    if (progress === 'sending') return;
    setProgress('sending');
    try {
      const { sent } = (await dispatch(resendActivationEmail(userId))).data.data ?? {};
      setProgress(sent === false ? 'failed' : 'sent');
      if (sent !== false) track('activation_email_resent');
    } catch {
      setProgress('failed');
    }
  };

  if (progress === 'sent') return <Typography variant="body2">{t('auth.activationEmailResent')}</Typography>;
  return (
    <Typography variant="body2">
      {t('auth.didntGetActivationEmail')}{' '}
      <TextLink onClick={resend}>
        {t(progress === 'sending' ? 'auth.resendingActivation' : 'auth.resendActivationEmail')}
      </TextLink>
      {progress === 'failed' && ` — ${t('auth.resendActivationFailed')}`}
    </Typography>
  );
};
