import { readFile, realpath, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { sep } from 'node:path';
import { fileURLToPath } from 'node:url';

/** As letters in a snippet they are a third more, and all its pictures have 10 million. */
const MOST_BYTES = 7_500_000;

/** How each kind of file begins. */
const TYPES: [type: string, start: string][] = [
  ['image/png', '\x89PNG\r\n'],
  ['image/jpeg', '\xff\xd8\xff'],
  ['image/gif', 'GIF8'],
];

/**
 * A picture that a word processor has copied with a text: it lies in a file for the clipboard alone. Whoever writes the
 * HTML names the file, so nothing but a picture among the temporary files is read.
 */
export const readCopiedPicture = async (address: string): Promise<string | null> => {
  try {
    const url = new URL(address);
    // On Windows another computer's name would make this one sign in there.
    if (url.protocol !== 'file:' || url.host) return null;
    const [path, temporary] = await Promise.all([realpath(fileURLToPath(url)), realpath(tmpdir())]);
    if (!path.startsWith(temporary + sep) || (await stat(path)).size > MOST_BYTES) return null;
    const bytes = await readFile(path);
    const type = TYPES.find(([, start]) => bytes.toString('latin1', 0, start.length) === start)?.[0];
    return type ? `data:${type};base64,${bytes.toString('base64')}` : null;
  } catch {
    // The word processor has closed meanwhile.
    return null;
  }
};
