import Close from '@mui/icons-material/Close';
import PushPin from '@mui/icons-material/PushPin';
import PushPinOutlined from '@mui/icons-material/PushPinOutlined';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { authService } from '#renderer/foundation/authService.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { HotkeyDisplay } from '#renderer/ui/HotkeyDisplay.tsx';
import InfoPopup from '#renderer/ui/InfoPopup.tsx';
import type { CommandRecord } from './commandWindowState.ts';

const PINNED_KEY = 'aiCommandWindowPinned';

const storedPin = (): boolean => {
  try {
    return authService.getLocalStorageItem(PINNED_KEY) !== 'false';
  } catch {
    return true;
  }
};

const usePin = () => {
  const [pinned, setPinned] = useState(storedPin);
  useEffect(() => {
    try {
      authService.setLocalStorageItem(PINNED_KEY, pinned);
    } catch {
      // The pin still holds for this run.
    }
    void ask('pinAICommandWindow', { pinned });
  }, [pinned]);
  return [pinned, () => setPinned(!pinned)] as const;
};

/** The window has no frame: this line moves it. */
export const CommandHeader = ({ record, onClose }: { record: CommandRecord | null; onClose(): void }) => {
  const t = useTranslate();
  const [pinned, togglePin] = usePin();
  return (
    <Box
      component="header"
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 1.5,
        '& button, & .info-icon': { appRegion: 'no-drag' },
        // A long name gives way, not the keys.
        '& .hotkey-display': { flexShrink: 0 },
      }}
    >
      <Typography variant="h5" component="h1" noWrap sx={{ minWidth: 0 }}>
        {(!record?.isEnhance && record?.name) || t(record?.isEnhance ? 'usage.aiEnhance' : 'usage.aiCommand')}
      </Typography>
      {record && <HotkeyDisplay hotkey={appUtils.replaceCtrlWithCommandOnMacOs(record.accelerator)} />}
      <InfoPopup>{t('aiCommand.infoPopupSelectedText')}</InfoPopup>
      <Box sx={{ flex: 1 }} />
      <Tooltip title={t('aiCommand.keepOnTop')}>
        <IconButton aria-label={t('aiCommand.keepOnTop')} aria-pressed={pinned} onClick={togglePin}>
          {pinned ? <PushPin color="primary" /> : <PushPinOutlined />}
        </IconButton>
      </Tooltip>
      <IconButton aria-label={t('aiCommand.closeAria')} onClick={onClose}>
        <Close />
      </IconButton>
    </Box>
  );
};
