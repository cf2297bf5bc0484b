import { app } from 'electron';

/** Close rules, respawn timers and the updater look here: while quitting, windows close for good. */
export const quitState = { isQuitting: false, isQuittingForUpdate: false };

/** Every way out of the program goes through here, or a close would only hide the window. */
export const quitProgram = (): void => {
  quitState.isQuitting = true;
  app.quit();
};
