import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';

export const useCopyResult = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  return async (text: string): Promise<void> => {
    if (!text) return;
    const copied = (await ask('writeClipboardText', text))?.ok === true;
    dispatch(
      copied
        ? setSnackbarMessage(t('usage.recentResults.copied'), 'success')
        : setSnackbarMessage(t('common.anErrorOccurred'), 'error'),
    );
  };
};
