import KeyboardAltOutlined from '@mui/icons-material/KeyboardAltOutlined';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { windowBridge } from '#renderer/foundation/bridge.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { useCardTurn } from '#renderer/ui/turns.ts';
import { openInputSetup } from './openInputSetup.ts';
import { useInputAccess } from './useInputAccess.ts';

const STATUS_MS = 5000;
/** How many answers in a row count: a single one may come while the helper starts. */
const ANSWERS = 2;

const Card = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const [needed, setNeeded] = useState(0);
  useInputAccess(STATUS_MS, (status) => {
    if (status) setNeeded((count) => (status.supported && status.needed && !status.ok ? count + 1 : 0));
  });
  if (!useCardTurn('permission', needed >= ANSWERS)) return null;
  return (
    <Box
      role="alert"
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 2,
        mb: 3,
        p: 2,
        border: 1,
        borderColor: 'warning.main',
        borderLeftWidth: 6,
        borderRadius: 1,
      }}
    >
      <KeyboardAltOutlined sx={{ color: 'warning.main', fontSize: '3.2rem' }} />
      <Box sx={{ flex: 1, minWidth: 0 }}>
        <Typography variant="h6" component="h2">
          {t('dashboard.waylandInputSetup.title')}
        </Typography>
        <Typography variant="caption" component="p" color="textSecondary">
          {t('dashboard.waylandInputSetup.subtitle')}
        </Typography>
      </Box>
      <AppButton className="main-btn-primary" onClick={() => void dispatch(openInputSetup())}>
        {t('dashboard.waylandInputSetup.cta')}
      </AppButton>
    </Box>
  );
};

/** Stands on the dashboard as long as a Wayland session keeps the keyboards from the program. */
export const LinuxInputBanner = () => {
  const isSignedIn = useShared((state) => Boolean(state.usersReducer.user?.id));
  return isSignedIn && windowBridge()?.platform === 'linux' ? <Card /> : null;
};
