import { shell } from 'electron';

/** In the user's own program for such files; answers what went wrong, nothing when it is open. */
export const openPath = (path: string): Promise<string> => shell.openPath(path);
