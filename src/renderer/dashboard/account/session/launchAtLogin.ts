/** The account says whether the program starts with the computer; the main process has to hear of changes. */
import type { UserAccount } from '#renderer/foundation/account.ts';
import { authService } from '#renderer/foundation/authService.ts';

/** What the main process was last told. */
const NOTE_KEY = 'startupFlagApplied';

const readNote = (): boolean | null => {
  try {
    const note = authService.getLocalStorageItem(NOTE_KEY);
    return note === 'true' ? true : note === 'false' ? false : null;
  } catch {
    return null;
  }
};

export const noteStartupFlagApplied = (value: unknown): void => {
  if (typeof value !== 'boolean') return;
  try {
    authService.setLocalStorageItem(NOTE_KEY, value);
  } catch {
    // The main process is told once more than needed.
  }
};

/** Answers whether the main process was asked to change anything. */
export const applyStartupFlagFromAccount = (
  account: UserAccount | null | undefined,
  request?: (message: 'setLaunchAtStartup', value: boolean) => Promise<unknown>,
): boolean => {
  const wanted = account?.appStartupOnLaunch;
  if (typeof wanted !== 'boolean' || !request) return false;
  const note = readNote();
  if (note === wanted) return false;
  if (note !== null) {
    try {
      request('setLaunchAtStartup', wanted).catch(() => undefined);
    } catch {
      // Without a note the next start tries again.
      return false;
    }
  }
  noteStartupFlagApplied(wanted);
  return note !== null;
};
