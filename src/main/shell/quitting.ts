import { app } from 'electron';
import type { SendHandlers } from '#main/handlers.ts';
import { notify } from '#main/pages.ts';
import { bringMainWindowForward } from './windows/bringMainWindowForward.ts';

/** Close rules, respawn timers and the updater look here: while quitting, windows close for good. */
export const quitState = { isQuitting: false, isQuittingForUpdate: false };

/** Every way out of the program goes through here, or a close would only hide the window. */
export const quitProgram = (): void => {
  quitState.isQuitting = true;
  app.quit();
};

/** What the dashboard's form says of itself. */
export const unsavedForm = { open: false };
export const formSends = {
  noteUnsavedForm(open) {
    unsavedForm.open = open;
  },
  quitAfterForm: () => quitProgram(),
} satisfies Partial<SendHandlers>;

/** A form with unsaved text asks first, and quits once it has its answer. */
export const quitUnlessUnsaved = (): void => {
  if (unsavedForm.open && bringMainWindowForward()) notify('MainWindow', 'QuitHeld');
  else quitProgram();
};
