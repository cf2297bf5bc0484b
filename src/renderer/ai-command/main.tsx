import { createWindowStore, sharedSlices } from '../foundation/store.ts';
import { startWindow } from '../ui/startWindow.tsx';

startWindow({
  store: createWindowStore(sharedSlices),
  rootId: 'aiCommandWindowRoot',
  load: () => import('./AICommandWindow.tsx'),
});
