import Box from '@mui/material/Box';
import type { Theme } from '@mui/material/styles';
import type { SystemStyleObject } from '@mui/system';
import type { ReactNode } from 'react';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { appUtils } from '#renderer/ui/appUtils.ts';

export const keyCapStyles: SystemStyleObject<Theme> = {
  display: 'inline-block',
  maxWidth: '100%',
  px: 1,
  py: 0.25,
  borderRadius: 0.6,
  border: 1,
  borderColor: 'divider',
  bgcolor: 'action.hover',
  fontFamily: 'monospace',
  overflow: 'hidden',
  textOverflow: 'ellipsis',
  whiteSpace: 'nowrap',
  verticalAlign: 'middle',
};

const KeyCap = ({ children }: { children: ReactNode }) => (
  <Box component="kbd" dir="auto" sx={keyCapStyles}>
    {children}
  </Box>
);

/** Says in a line how the snippet will be used. */
export const TriggerPreview = ({ literal, inline }: { literal: string; inline: boolean }) => {
  const t = useTranslate();
  const hotkey = useShared((state) => state.usersReducer.user?.hotkey);
  return (
    <Box component="p" sx={{ m: 0, color: 'text.secondary' }}>
      {t('manageResources.triggerPreviewLabel')} <KeyCap>{literal}</KeyCap>{' '}
      {inline ? (
        t('manageResources.triggerPreviewInserted')
      ) : (
        <>
          {t('manageResources.triggerPreviewHotkeyPress')}{' '}
          <KeyCap>{appUtils.replaceAllMacCommandsForTrigger(hotkey ?? '')}</KeyCap>{' '}
          {t('manageResources.triggerPreviewInsertedHotkey')}
        </>
      )}
    </Box>
  );
};
