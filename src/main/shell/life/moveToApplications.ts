import { app } from 'electron';
import { logger } from '#main/log.ts';

const log = logger('startup');

/** Answers true when macOS now starts the moved program and this one ends. */
export const moveToApplications = (): boolean => {
  if (process.platform !== 'darwin' || !app.isPackaged) return false;
  try {
    if (app.isInApplicationsFolder()) return false;
    return app.moveToApplicationsFolder({ conflictHandler: () => true });
  } catch (error) {
    log.warn('could not move to the Applications folder:', error);
    return false;
  }
};
