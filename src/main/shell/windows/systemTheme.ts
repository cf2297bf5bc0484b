import { app, nativeTheme } from 'electron';
import { notify } from '#main/pages.ts';
import { assetFile } from '#main/shell/programFolder.ts';
import { quitState } from '#main/shell/quitting.ts';
import type { Theme } from '#shared/records.ts';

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
