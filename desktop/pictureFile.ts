import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { getPath } from './folders.ts';

const files = new Map<string, string>();

/**
 * A picture that the build has written into a page's script, as a file for the desktop: on the way over the bus its
 * pixels would hold up whoever types.
 */
export const pictureFile = (address = ''): string => {
  if (!address.startsWith('data:')) return '';
  const known = files.get(address);
  if (known) return known;
  const file = join(getPath('userData'), 'browser', `notice-${files.size}.png`);
  try {
    writeFileSync(file, Buffer.from(address.slice(address.indexOf(',') + 1), 'base64'));
  } catch {
    // A full disk must not keep the notice back.
    return '';
  }
  files.set(address, file);
  return file;
};
