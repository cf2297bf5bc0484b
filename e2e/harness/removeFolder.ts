import { spawnSync } from 'node:child_process';
import { readFileSync, rmSync } from 'node:fs';
import { sep } from 'node:path';

/** Spaces and the like stand there as numbers. */
const readable = (path: string) =>
  path.replace(/\\([0-7]{3})/g, (_, code: string) => String.fromCharCode(Number.parseInt(code, 8)));

const mountsIn = (folder: string) => {
  if (process.platform !== 'linux') return [];
  const table = readFileSync('/proc/self/mountinfo', 'utf8');
  return table
    .split('\n')
    .map((line) => readable(line.split(' ')[4] ?? ''))
    .filter((path) => path.startsWith(folder + sep));
};

const UNMOUNT = [
  ['fusermount3', '-uz'],
  ['fusermount', '-uz'],
  ['umount', '-l'],
] as const;

/**
 * What a program has used until now. A desktop's portal may have mounted the user's documents in there, for whichever
 * application was its first: they are taken out, or the folder stays, since what lies in them isn't ours to delete.
 */
export const removeFolder = (folder: string): void => {
  for (const mount of mountsIn(folder)) {
    UNMOUNT.some(([program, how]) => spawnSync(program, [how, mount]).status === 0);
  }
  if (mountsIn(folder).length > 0) {
    console.warn(`${folder} stays: something is mounted in it`);
    return;
  }
  // The browser's last process may still be writing there.
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
};
