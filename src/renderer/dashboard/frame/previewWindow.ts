import { useEffect, useState } from 'react';
import { listen } from '#renderer/foundation/bridge.ts';
import { shareHook } from '#renderer/ui/shareHook.tsx';

/** Whether the preview is open. The main process says so only when it changes. */
export const [PreviewWindow, usePreviewWindow] = shareHook(function previewWindow() {
  const [shown, setShown] = useState(false);
  useEffect(() => listen('previewVisibility', setShown), []);
  return { shown };
});
