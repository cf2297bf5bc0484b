/** Keeps names of people and of their programs out of what leaves the machine. */
import { homedir } from 'node:os';
import { escapeRegExp } from '#shared/text.ts';

const WINDOWS_USER = /([a-z]:[\\/]{1,4}users[\\/]{1,4})[^\\/\r\n"'`)]{1,128}/gi;
const UNIX_USER = /(\/(?:Users|home)\/)[^/\r\n"'`)]{1,128}/g;

const withoutOwnHome = (text: string) => {
  try {
    const home = homedir();
    return home.length > 3 ? text.replace(new RegExp(escapeRegExp(home), 'gi'), '~') : text;
  } catch {
    return text;
  }
};

export const maskHomeFolders = (text: unknown): string =>
  withoutOwnHome(String(text)).replace(WINDOWS_USER, '$1~').replace(UNIX_USER, '$1~');

export const maskEventProperties = (properties: Record<string, unknown> = {}): Record<string, unknown> =>
  Object.fromEntries(
    Object.entries(properties).map(([name, value]) => [
      name,
      typeof value === 'string' ? maskHomeFolders(value) : value,
    ]),
  );
