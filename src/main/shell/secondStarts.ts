import { app } from 'electron';
import { bringMainWindowForward } from './bringMainWindowForward.ts';
import { quitState } from './quitting.ts';
import { liveWindow } from './windowSlots.ts';

/** Starting the program again shows the one that runs. */
export const answerSecondStarts = (): void => {
  app.on('second-instance', (_event, argv) => {
    if (quitState.isQuitting) return;
    if (argv.some((arg) => arg.includes('reload=true'))) liveWindow('MainWindow')?.webContents.reload();
    bringMainWindowForward();
  });
};
