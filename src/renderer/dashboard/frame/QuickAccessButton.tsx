import Search from '@mui/icons-material/Search';
import Box from '@mui/material/Box';
import ButtonBase from '@mui/material/ButtonBase';
import Tooltip from '@mui/material/Tooltip';
import { useEffect, useRef, useState } from 'react';
import { accentColor } from '#renderer/ui/theme.ts';
import { QUICK_ACCESS_HOTKEY } from '#shared/quickAccessHotkey.ts';
import { listen, tell, windowBridge } from '../../foundation/bridge.ts';
import { useTranslate } from '../../foundation/translation.tsx';
import { HotkeyDisplay } from '../../ui/HotkeyDisplay.tsx';

/** Looks like the search that it opens, and teaches its keys. */
export const QuickAccessButton = () => {
  const t = useTranslate();
  const [shown, setShown] = useState(false);
  const asked = useRef(false);
  useEffect(() => {
    const end = listen('quickAccessVisibility', ({ opened }) => {
      setShown(opened);
      // macOS puts the dashboard, in which the button was pressed, in front of the window once.
      if (opened && asked.current && windowBridge()?.isMacOs)
        tell('toggleQuickAccessWindow', { state: true });
      asked.current = false;
    });
    return () => {
      end();
      tell('forceHideQuickAccessWindow');
    };
  }, []);
  const toggle = () => {
    asked.current = !shown;
    tell('toggleQuickAccessWindow', { state: !shown });
  };
  const label = shown
    ? t('header.closeQuickAccess')
    : t('header.openQuickAccess', { shortcut: QUICK_ACCESS_HOTKEY });
  return (
    <Tooltip title={label} describeChild>
      <ButtonBase
        aria-pressed={shown}
        onClick={toggle}
        sx={{
          gap: 1,
          height: 36,
          px: 1.5,
          border: 1,
          borderColor: 'divider',
          borderRadius: '18px',
          typography: 'body2',
          color: shown ? accentColor : 'text.secondary',
          whiteSpace: 'nowrap',
          // In a full header the keys go first: on a second line, which nobody sees. Then the words get shorter.
          maxWidth: '100%',
          flexWrap: 'wrap',
          alignContent: 'flex-start',
          justifyContent: 'flex-start',
          overflow: 'hidden',
          '& > *': { height: 34 },
          '&:hover': { bgcolor: 'action.hover', color: 'text.primary' },
        }}
      >
        <Box component="span" sx={{ display: 'flex', alignItems: 'center', gap: 1, maxWidth: '100%' }}>
          <Search fontSize="small" />
          <span style={{ overflow: 'hidden', textOverflow: 'ellipsis' }}>
            {t('nav.quickAccessWindowTitle')}
          </span>
        </Box>
        <Box component="span" aria-hidden sx={{ display: 'flex', alignItems: 'center' }}>
          <HotkeyDisplay hotkey={QUICK_ACCESS_HOTKEY} />
        </Box>
      </ButtonBase>
    </Tooltip>
  );
};
