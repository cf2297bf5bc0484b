import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { TextLink } from '#renderer/ui/TextLink.tsx';
import type { Id } from '#shared/records.ts';
import { resendActivationEmail } from '../../foundation/actions/authActions.ts';
import { useAppDispatch } from '../../foundation/storeHooks.ts';
import { track } from '../../foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '../../foundation/translation.tsx';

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
