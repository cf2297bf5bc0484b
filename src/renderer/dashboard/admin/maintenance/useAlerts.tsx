import Alert from '@mui/material/Alert';
import { type ReactNode, useEffect, useState } from 'react';
import { asFailure } from '#renderer/foundation/requestPolicy.ts';
import { timerBag } from '#shared/timerBag.ts';

/** What the server says of a call that failed, or else the text given. */
export const reasonOf = (error: unknown, fallback: string): string => {
  const { message } = (asFailure(error).response?.data ?? {}) as { message?: unknown };
  return typeof message === 'string' && message ? message : fallback;
};

/** One text of trouble and one of success above a screen; the latter goes by itself. */
export const useAlerts = () => {
  const [error, setError] = useState('');
  const [success, setSuccess] = useState('');
  const [timers] = useState(timerBag);
  useEffect(() => () => timers.stopAll(), [timers]);

  const draw = (text: string, severity: 'error' | 'success', close: () => void): ReactNode =>
    text && (
      <Alert severity={severity} onClose={close} sx={{ mb: 2 }}>
        {text}
      </Alert>
    );
  return {
    alerts: (
      <>
        {draw(error, 'error', () => setError(''))}
        {draw(success, 'success', () => setSuccess(''))}
      </>
    ),
    clear() {
      setError('');
      setSuccess('');
    },
    fail: setError,
    succeed(text: string, forMs = 5000) {
      setSuccess(text);
      timers.after('success', forMs, () => setSuccess(''));
    },
  };
};
