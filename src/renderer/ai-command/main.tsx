import { startWindow } from '../ui/startWindow.tsx';
import { createCommandWindowStore } from './store.ts';

startWindow({
  store: createCommandWindowStore(),
  rootId: 'aiCommandWindowRoot',
  load: () => import('./AICommandWindow.tsx'),
});
