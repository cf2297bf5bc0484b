import { app } from 'electron';
import { logger } from '#main/log.ts';
import { quitState } from '#main/shell/quitting.ts';

const log = logger('quit');

const FINISH_WITHIN_MS = 500;

interface QuitSteps {
  /** What takes a moment, such as giving the user's clipboard back. */
  finish(): Promise<unknown>;
  close(): void;
}

const patience = () => new Promise((resolve) => setTimeout(resolve, FINISH_WITHIN_MS));

/** The shell waits for nobody: the first quit is held back until the last things are done, then asked for anew. */
export const followQuit = ({ finish, close }: QuitSteps): void => {
  let state: 'running' | 'finishing' | 'finished' = 'running';

  const finishFirst = async () => {
    try {
      await Promise.race([finish(), patience()]);
    } catch (error) {
      log.warn('not everything was finished:', error);
    }
    state = 'finished';
    app.quit();
  };

  app.on('before-quit', (event) => {
    quitState.isQuitting = true;
    if (state === 'finished') {
      close();
      return;
    }
    event.preventDefault();
    if (state === 'running') {
      state = 'finishing';
      void finishFirst();
    }
  });
};
