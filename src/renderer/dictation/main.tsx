import { createWindowStore, sharedSlices } from '../foundation/store.ts';
import { startWindow } from '../ui/startWindow.tsx';

startWindow({
  store: createWindowStore(sharedSlices),
  rootId: 'whisperOverlayWindowRoot',
  load: () => import('./DictationOverlay.tsx'),
  // A recording goes up with headers and renewals of its own.
  rules: null,
});
