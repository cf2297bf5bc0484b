import { screen } from 'electron';
import type { RequestHandlers } from '#main/handlers.ts';
import type { SettingsStore } from '#main/settingsStore.ts';
import { bringMainWindowForward } from '#main/shell/windows/bringMainWindowForward.ts';
import { openExternally } from '#main/shell/windows/openExternally.ts';
import { systemTheme } from '#main/shell/windows/systemTheme.ts';
import { loadLocaleJson, resolveMainLocale } from '#main/translate.ts';

export const windowRequests = (settings: SettingsStore) =>
  ({
    raiseMainWindow() {
      bringMainWindowForward();
    },
    getSystemTheme: systemTheme,
    readLanguageTexts: (code) => (resolveMainLocale(code) === code ? loadLocaleJson(code) : null),
    getCursorDisplay: () => ({ id: screen.getDisplayNearestPoint(screen.getCursorScreenPoint()).id }),
    openExternalUrl: openExternally,
    readCloseButtonQuits: () => settings.get('closeButtonQuits') === true,
    writeCloseButtonQuits(quits) {
      settings.set('closeButtonQuits', quits);
      // The choice is made, so the close button has nothing left to ask.
      settings.set('closeNoticeHidden', true);
    },
  }) satisfies Partial<RequestHandlers>;
