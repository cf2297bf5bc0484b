import Box from '@mui/material/Box';
import Link from '@mui/material/Link';
import { useEffect, useRef, useState } from 'react';
import { requestTurnOn } from '#renderer/dashboard/expansion/off-reminder/turnOnRequest.ts';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';

/** At the start the switch is off for a moment before it goes on again. */
const START_MS = 3000;

/** The guide's instructions can't work while expansion is off. */
export const useOffWarning = (): boolean => {
  const on = useShared((state) => state.generalReducer.watchResources);
  const wasOn = useRef(false);
  const [shown, setShown] = useState(false);
  useEffect(() => {
    const wait = wasOn.current ? 0 : START_MS;
    wasOn.current = on;
    if (on) {
      setShown(false);
      return;
    }
    const timer = setTimeout(() => setShown(true), wait);
    return () => clearTimeout(timer);
  }, [on]);
  return shown;
};

export const OffWarning = () => {
  const t = useTranslate();
  return (
    <Box role="status" sx={{ mt: 1, color: 'text.primary' }}>
      {t('header.activateTandrivel')} — {t('header.clickSwitchToActivate')}{' '}
      <Link component="button" type="button" onClick={() => requestTurnOn('guide_card')}>
        {t('offReminder.turnOn')}
      </Link>
    </Box>
  );
};
