import Box from '@mui/material/Box';
import Tooltip from '@mui/material/Tooltip';
import { useSyncExternalStore } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { useLiveEvents } from './liveEvents.ts';

const TEXTS = {
  connected: 'header.liveUpdatesConnected',
  reconnecting: 'header.liveUpdatesReconnecting',
  disconnected: 'header.liveUpdatesDisconnected',
} as const;
/** Green beside the switch would say that expansion is on. */
const COLOURS = { connected: 'text.disabled', reconnecting: 'warning.main', disconnected: 'error.main' };

/** Whether the window hears of the service's events. */
export const LiveUpdates = () => {
  const t = useTranslate();
  const stream = useLiveEvents();
  const { status, online } = useSyncExternalStore(stream.subscribe, stream.state);
  const text = online ? t(TEXTS[status]) : t('header.youAppearOffline');
  return (
    <Tooltip title={text}>
      <Box role="status" aria-label={text} sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
        <Box
          sx={{
            width: 8,
            height: 8,
            borderRadius: '50%',
            bgcolor: COLOURS[status],
            transition: 'background-color 200ms',
          }}
        />
        {!online && t('header.offline')}
      </Box>
    </Tooltip>
  );
};
