import type { WindowStore } from './store.ts';

let appStore: WindowStore | null = null;

/** Lets long-lived services reach the dashboard's store; in the other windows there is none. */
export const setAppStore = (store: WindowStore): void => {
  appStore = store;
};
export const getAppStore = (): WindowStore | null => appStore;
