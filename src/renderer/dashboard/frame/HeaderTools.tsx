import MicOutlined from '@mui/icons-material/MicOutlined';
import Sync from '@mui/icons-material/Sync';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Tooltip from '@mui/material/Tooltip';
import { type ReactNode, useEffect, useState } from 'react';
import type { TextKey } from '#shared/translationTable.ts';
import { setSnackbarMessage } from '../../foundation/actions/setSnackbarMessage.ts';
import { ask, listen, tell } from '../../foundation/bridge.ts';
import { useAppDispatch, useShared } from '../../foundation/storeHooks.ts';
import { resourceSyncService } from '../../foundation/sync/resourceSyncService.ts';
import { useTranslate } from '../../foundation/translation.tsx';
import { usePreviewWindow } from './previewWindow.ts';

interface ToolProps {
  label: string;
  pressed?: boolean;
  busy?: boolean;
  onClick(): void;
  children: ReactNode;
}

const Tool = ({ label, pressed, busy = false, onClick, children }: ToolProps) => (
  <Tooltip title={label}>
    <IconButton
      size="small"
      aria-label={label}
      aria-pressed={pressed}
      aria-disabled={busy}
      color={pressed ? 'primary' : 'default'}
      onClick={() => !busy && onClick()}
    >
      {children}
    </IconButton>
  </Tooltip>
);

const SyncTool = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const [busy, setBusy] = useState(false);
  const sync = async () => {
    setBusy(true);
    // The whole library: it makes good whatever went wrong before, and only then the outcome is kept.
    await resourceSyncService.fullResync(userId);
    setBusy(false);
    const done = resourceSyncService.lastSyncOutcome()?.ok === true;
    dispatch(
      setSnackbarMessage(t(`header.resourceSync${done ? 'Done' : 'Failed'}`), done ? 'success' : 'error'),
    );
  };
  return (
    <Tool
      label={t(busy ? 'header.resourceSyncing' : 'header.syncResources')}
      busy={busy}
      onClick={() => void sync()}
    >
      <Sync />
    </Tool>
  );
};

const PreviewTool = () => {
  const t = useTranslate();
  const { shown } = usePreviewWindow();
  return (
    <Tool
      label={t(shown ? 'header.closeResourcePreview' : 'header.openResourcePreview')}
      pressed={shown}
      onClick={() => tell('toggleResourcePreview', { state: !shown })}
    >
      <VisibilityOutlined />
    </Tool>
  );
};

const SPEECH_TEXTS: Record<string, [key: TextKey, colour: string]> = {
  connected: ['header.aiSpeechConnected', 'success.main'],
  connecting: ['header.aiSpeechConnecting', 'warning.main'],
  disconnected: ['header.aiSpeechDisconnected', 'text.secondary'],
};

/** Whether a word spoken now would arrive. Nothing while dictation has not said a word of itself. */
const SpeechStatus = () => {
  const t = useTranslate();
  const [status, setStatus] = useState('');
  useEffect(() => {
    const end = listen('speechLinkStatusChanged', setStatus);
    void ask('getSpeechLinkStatus').then((now) => now && setStatus((heard) => heard || now));
    return end;
  }, []);
  const [key, color] = SPEECH_TEXTS[status] ?? [];
  if (!key) return null;
  return (
    <Tooltip title={t(key)}>
      <Box role="img" aria-label={t(key)} sx={{ display: 'flex', color }}>
        <MicOutlined fontSize="small" />
      </Box>
    </Tooltip>
  );
};

/** The small controls of the header. */
export const HeaderTools = () => {
  const hasSpeech = useShared((state) => state.usersReducer.user?.appSettings?.whisperEnabled === true);
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', gap: 0.5 }}>
      {hasSpeech && <SpeechStatus />}
      <SyncTool />
      <PreviewTool />
    </Box>
  );
};
