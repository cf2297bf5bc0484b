import { screen } from 'electron';
import type { RequestHandlers } from '#main/handlers.ts';
import { bringMainWindowForward } from './bringMainWindowForward.ts';
import { openExternally } from './openExternally.ts';
import type { SettingsStore } from './settingsStore.ts';
import { systemTheme } from './systemTheme.ts';

export const windowRequests = (settings: SettingsStore) =>
  ({
    raiseMainWindow() {
      bringMainWindowForward();
    },
    getSystemTheme: systemTheme,
    getCursorDisplay: () => ({ id: screen.getDisplayNearestPoint(screen.getCursorScreenPoint()).id }),
    openExternalUrl: openExternally,
    readCloseButtonQuits: () => settings.get('closeButtonQuits') === true,
    writeCloseButtonQuits(quits) {
      settings.set('closeButtonQuits', quits);
      // The choice is made, so the close button has nothing left to ask.
      settings.set('closeNoticeHidden', true);
    },
  }) satisfies Partial<RequestHandlers>;
