import { readFileSync, readlinkSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';

const PATIENCE_MS = 2000;

/** The browser that still uses the profile, if one does. It notes its process in the profile. */
const findUser = (profile: string): number | undefined => {
  try {
    const pid = Number(readlinkSync(join(profile, 'SingletonLock')).split('-').at(-1));
    return readFileSync(`/proc/${pid}/cmdline`, 'utf8').includes(profile) ? pid : undefined;
  } catch {
    return undefined;
  }
};

/**
 * When the program was killed or starts anew, its browser needs a moment to end. A new one would only wake that
 * and end itself.
 */
export const endLeftover = async (profile: string): Promise<void> => {
  const deadline = Date.now() + PATIENCE_MS;
  for (let pid = findUser(profile); pid !== undefined; pid = findUser(profile)) {
    if (Date.now() > deadline) process.kill(pid, 'SIGKILL');
    await setTimeout(20);
  }
};
