import { createWindowStore, sharedSlices } from '../foundation/store.ts';
import { startWindow } from '../ui/startWindow.tsx';

startWindow({
  store: createWindowStore(sharedSlices),
  rootId: 'multipleResourcesWindowRoot',
  load: () => import('./PickerWindow.tsx'),
});
