import { accessSync, constants, mkdirSync } from 'node:fs';
import { app, dialog } from 'electron';
import { errorMessage } from '#shared/plainError.ts';

/** Without a place for settings and snippets there is nothing to start: says so, in place of a crash later on. */
export const checkDataFolder = (folder: string): void => {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    accessSync(folder, constants.R_OK | constants.W_OK);
  } catch (error) {
    dialog.showErrorBox(
      'Tandrivel Raradi can’t start',
      `It may not write to the folder that holds its settings and snippets:\n${folder}\n\n${errorMessage(error)}`,
    );
    app.exit(1);
  }
};
