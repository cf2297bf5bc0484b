import Box from '@mui/material/Box';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { KeyCap } from '#renderer/ui/KeyCap.tsx';

/** Says in a line how the snippet will be used. */
export const TriggerPreview = ({ literal, inline }: { literal: string; inline: boolean }) => {
  const t = useTranslate();
  const hotkey = useShared((state) => state.usersReducer.user?.hotkey);
  return (
    <Box component="p" sx={{ m: 0, mt: 0.5, px: 2, typography: 'caption', color: 'text.secondary' }}>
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
