import { app } from 'electron';
import { notify } from '#main/pages.ts';
import { quitState } from '#main/shell/quitting.ts';
import { bringMainWindowForward } from '#main/shell/windows/bringMainWindowForward.ts';

/** Starting the program again shows the one that runs. */
export const answerSecondStarts = (): void => {
  app.on('second-instance', (_event, argv) => {
    if (quitState.isQuitting) return;
    if (argv.some((arg) => arg.includes('reload=true'))) notify('MainWindow', 'ReloadRequest');
    bringMainWindowForward();
  });
};
