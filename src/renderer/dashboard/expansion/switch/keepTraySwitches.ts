import { authService } from '#renderer/foundation/authService.ts';
import { listen } from '#renderer/foundation/bridge.ts';
import type { WindowStore } from '#renderer/foundation/store.ts';
import { keepUnsavedFlags } from '../triggers/suggestFlags.ts';

/** The tray's switches count also while the account can't be loaded, which then takes them over. Answers how to end it. */
export const keepTraySwitches = (store: WindowStore): (() => void) => {
  const isWaiting = () => !store.getState().usersReducer.user?.id && authService.userIsAuthenticated();
  const ends = [
    listen('SuggestFlagsNotice', (change) => {
      if (isWaiting()) keepUnsavedFlags(authService.getUserId(), change);
    }),
    listen('TurnOnRequest', () => {
      if (isWaiting()) authService.setLocalStorageItem('ZQactive', true);
    }),
  ];
  return () => {
    for (const end of ends) end();
  };
};
