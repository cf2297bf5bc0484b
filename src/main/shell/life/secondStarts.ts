import { app } from 'electron';
import { quitState } from '#main/shell/quitting.ts';
import { bringMainWindowForward } from '#main/shell/windows/bringMainWindowForward.ts';
import { liveWindow } from '#main/shell/windows/windowSlots.ts';

/** Starting the program again shows the one that runs. */
export const answerSecondStarts = (): void => {
  app.on('second-instance', (_event, argv) => {
    if (quitState.isQuitting) return;
    if (argv.some((arg) => arg.includes('reload=true'))) liveWindow('MainWindow')?.webContents.reload();
    bringMainWindowForward();
  });
};
