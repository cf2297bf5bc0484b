import type { WindowStore } from './store.ts';

/** An open dialog may hold what its user has written: nothing takes it away before it is closed. */
export const whenNoDialog = (store: WindowStore | null, run: () => void): void => {
  const isOpen = () => store?.getState().modalReducer.opened === true;
  if (!store || !isOpen()) {
    run();
    return;
  }
  const stop = store.subscribe(() => {
    if (isOpen()) return;
    stop();
    run();
  });
};
