import { shell } from 'electron';
import { logger } from '#main/log.ts';

const log = logger('links');

const OUTSIDE = new Set(['http:', 'https:', 'mailto:']);

export const opensOutside = (address: string): boolean => {
  try {
    return OUTSIDE.has(new URL(address).protocol);
  } catch {
    return false;
  }
};

/** Opens web and mail addresses in the system's own programs; any other address could start anything. */
export const openExternally = async (address: string): Promise<void> => {
  if (!opensOutside(address)) return;
  try {
    await shell.openExternal(address);
  } catch (error) {
    log.warn('could not be opened outside:', error);
  }
};
