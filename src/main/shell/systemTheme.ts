import { app, nativeTheme } from 'electron';
import { notify } from '#main/pages.ts';
import type { Theme } from '#shared/records.ts';
import { assetFile } from './programFolder.ts';
import { quitState } from './quitting.ts';

export const systemTheme = (): Theme => (nativeTheme.shouldUseDarkColors ? 'dark' : 'light');

/** Tells the windows that follow the system's colours. */
export const watchSystemTheme = (): void => {
  nativeTheme.on('updated', () => {
    if (quitState.isQuitting) return;
    // macOS draws its own icon over ours when the theme changes.
    app.dock?.setIcon(assetFile('icons', '1024x1024.png'));
    for (const kind of ['MainWindow', 'WhisperOverlayWindow', 'SuggestOverlayWindow'] as const) {
      notify(kind, 'ThemeNotice', { theme: systemTheme() });
    }
  });
};
