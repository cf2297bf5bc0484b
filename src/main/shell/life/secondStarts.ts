import { app } from 'electron';
import { notify } from '#main/pages.ts';
import { quitState } from '#main/shell/quitting.ts';
import { sendDebugLine } from '#main/shell/telemetry/sendDebugLine.ts';
import { liveWindows } from '#main/shell/windows/windowSlots.ts';

const wantsReload = (text: string) => text.includes('reload=true');

/** Starting the program again, or opening one of its addresses, shows the one that runs. */
export const answerSecondStarts = (openAppWindow: () => void): void => {
  app.on('second-instance', (_event, argv) => {
    if (quitState.isQuitting) return;
    if (argv.some(wantsReload)) notify('MainWindow', 'ReloadRequest');
    openAppWindow();
  });
  // macOS hands such an address to the program that runs.
  app.on('open-url', (event, address) => {
    event.preventDefault();
    if (wantsReload(address)) notify('MainWindow', 'ReloadRequest');
    sendDebugLine(`URL ${address}`);
    openAppWindow();
  });
  // A click on the Dock. Whoever is in one of the other windows stays there.
  app.on('activate', () => {
    const isBeside = liveWindows().some(([kind, window]) => kind !== 'MainWindow' && window.isVisible());
    if (!isBeside) openAppWindow();
  });
};
