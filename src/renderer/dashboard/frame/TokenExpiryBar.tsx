import Box from '@mui/material/Box';
import LinearProgress from '@mui/material/LinearProgress';
import Paper from '@mui/material/Paper';
import { useEffect, useMemo, useRef, useState } from 'react';
import { pingSSEConnect, refreshUserTokens } from '../../foundation/actions/authActions.ts';
import { setSnackbarMessage } from '../../foundation/actions/setSnackbarMessage.ts';
import { authService } from '../../foundation/authService.ts';
import { serverNow, whenServerTimeReady } from '../../foundation/serverClock.ts';
import { useAppDispatch } from '../../foundation/storeHooks.ts';
import { useTranslate } from '../../foundation/translation.tsx';
import AppButton from '../../ui/AppButton.tsx';
import { tokenExpiry } from '../account/session/tokenExpiry.ts';

const nowInSeconds = () => Math.floor(serverNow() / 1000);

/** Counts down the session's last minutes, and extends it when they are over. */
export const TokenExpiryBar = ({ thresholdSeconds = 300 }: { thresholdSeconds?: number }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const [now, setNow] = useState(nowInSeconds);
  const [timeKnown, setTimeKnown] = useState(false);
  const [closed, setClosed] = useState(false);
  const [refreshing, setRefreshing] = useState(false);
  /** The clocks disagree: a new token has ended already, and so would the next. */
  const [stuck, setStuck] = useState(false);
  const busy = useRef(false);

  // Other parts of the window refresh the tokens, too.
  const token = authService.getLocalStorageItem('accessToken');
  const expiry = useMemo(() => tokenExpiry(token), [token]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what was left when the token came
  const span = useMemo(() => (expiry ?? 0) - now, [token]);
  const remaining = expiry === null ? null : expiry - now;

  useEffect(() => {
    const timer = setInterval(() => setNow(nowInSeconds()), 1000);
    const stopWaiting = whenServerTimeReady(() => {
      setTimeKnown(true);
      setStuck(false);
      setNow(nowInSeconds());
    });
    return () => {
      clearInterval(timer);
      stopWaiting();
    };
  }, []);

  const refresh = async () => {
    const refreshToken = authService.getLocalStorageItem('refresh_token');
    if (!refreshToken || busy.current) return;
    busy.current = true;
    setRefreshing(true);
    const reply = await dispatch(refreshUserTokens(refreshToken)).catch(() => undefined);
    const { accessToken, refresh_token } = reply?.data?.data ?? {};
    // Tokens that come after the user has left must not bring the session back.
    const hasLeft = authService.isSigningOut() || !authService.userIsAuthenticated();
    if (!hasLeft && accessToken && refresh_token) {
      authService.setLocalStorageItem('accessToken', accessToken);
      authService.setLocalStorageItem('refresh_token', refresh_token);
      dispatch(setSnackbarMessage(t('tokenExpiryBar.sessionRefreshed'), 'success'));
      dispatch(pingSSEConnect());
      const end = tokenExpiry(accessToken);
      setStuck(end !== null && end <= nowInSeconds());
      setClosed(false);
      setNow(nowInSeconds());
    } else if (!hasLeft) {
      dispatch(setSnackbarMessage(t('tokenExpiryBar.unableToRefresh'), 'error'));
    }
    busy.current = false;
    setRefreshing(false);
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: not again until the next second
  useEffect(() => {
    if (timeKnown && remaining !== null && remaining <= 0 && !refreshing && !stuck) void refresh();
  }, [now, token, timeKnown]);

  if (!timeKnown || closed || remaining === null || remaining <= 0 || remaining > thresholdSeconds)
    return null;
  const minutes = Math.floor(remaining / 60);
  const seconds = String(remaining % 60).padStart(2, '0');
  return (
    <Paper
      elevation={8}
      role="status"
      aria-live="polite"
      sx={{
        position: 'fixed',
        bottom: 24,
        left: '50%',
        zIndex: 'snackbar',
        transform: 'translateX(-50%)',
        width: 'min(550px, 92vw)',
        overflow: 'hidden',
        borderRadius: '16px',
      }}
    >
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.5, p: 1.5, pl: 2.5 }}>
        <Box sx={{ flex: 1 }}>{t('tokenExpiryBar.sessionExpiresIn', { minutes, seconds })}</Box>
        <AppButton
          className="main-btn-primary"
          title={t('tokenExpiryBar.extendTitle')}
          disabled={refreshing}
          onClick={() => void refresh()}
        >
          {t(refreshing ? 'tokenExpiryBar.extending' : 'tokenExpiryBar.extendNow')}
        </AppButton>
        <AppButton
          className="main-btn-secondary"
          style={{ minWidth: '4rem', padding: 0 }}
          title={t('tokenExpiryBar.closeTitle')}
          aria-label={t('common.closeAria')}
          onClick={() => setClosed(true)}
        >
          ✕
        </AppButton>
      </Box>
      <LinearProgress
        aria-hidden
        variant="determinate"
        value={Math.max(0, Math.min(100, (remaining / span) * 100))}
      />
    </Paper>
  );
};
