import { app } from 'electron';
import type { SendHandlers } from '#main/handlers.ts';
import { notify } from '#main/pages.ts';
import { bringMainWindowForward } from './windows/bringMainWindowForward.ts';

/** Close rules, respawn timers and the updater look here: while quitting, windows close for good. */
export const quitState = { isQuitting: false, isQuittingForUpdate: false };

/** What the dashboard's form says of itself. */
export const unsavedForm = { open: false };
export const formSends = {
  noteUnsavedForm(open) {
    unsavedForm.open = open;
  },
} satisfies Partial<SendHandlers>;

/** Every way out of the program goes through here, or a close would only hide the window. */
export const quitProgram = (): void => {
  quitState.isQuitting = true;
  app.quit();
};

/** A form with unsaved text asks first; whoever has answered it quits again. */
export const quitUnlessUnsaved = (): void => {
  if (unsavedForm.open && bringMainWindowForward()) notify('MainWindow', 'QuitHeld');
  else quitProgram();
};
