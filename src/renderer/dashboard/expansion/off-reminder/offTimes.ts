/** When an account was switched off on this computer and last reminded of it, and what follows for the next time. */

import type { UserAccount } from '#renderer/foundation/account.ts';
import type { Id, TriggersState } from '#shared/records.ts';

export const OFF_TIMES_KEY = 'zqOffTimes';
export const OFF_LAUNCH_CHECKED_KEY = 'zqOffLaunchChecked';
export const OFF_NOTE_KEY = 'zqOffNoteShown';

const OFF_OWN_QUIET_MS = 30 * 60 * 1000;
const OFF_LAUNCH_MIN_GAP_MS = 6 * 60 * 60 * 1000;
export const OFF_NOT_NOW_SNOOZE_MS = 10 * 60 * 1000;
const KEPT_ACCOUNTS = 20;
const KEPT_NOTICES = 3;

type Account = Id | null | undefined;

interface OffTimesEntry {
  id: string;
  /** The user switched expansion off themselves. */
  ownOffAt?: number;
  launchAt?: number;
  typed?: number[];
}
type Changes = Partial<Omit<OffTimesEntry, 'id'>>;

const readList = (storage: Storage, key: string): unknown[] => {
  try {
    const list: unknown = JSON.parse(storage.getItem(key) ?? '[]');
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
};

const isEntry = (entry: unknown): entry is OffTimesEntry =>
  typeof (entry as OffTimesEntry | null)?.id === 'string';

const readEntry = (id: string, storage: Storage): OffTimesEntry | undefined =>
  readList(storage, OFF_TIMES_KEY)
    .filter(isEntry)
    .find((entry) => entry.id === id);

/** A change to 0 or to nothing takes the field away. */
const write = (account: Account, changes: Changes, storage: Storage): void => {
  if (!account) return;
  const id = String(account);
  const before = readEntry(id, storage) ?? { id };
  const merged = Object.entries({ ...before, ...changes }).filter(([, value]) =>
    Array.isArray(value) ? value.length > 0 : Boolean(value),
  );
  const entry = Object.fromEntries(merged) as unknown as OffTimesEntry;
  if (JSON.stringify(entry) === JSON.stringify(before)) return;
  const others = readList(storage, OFF_TIMES_KEY).filter((one) => isEntry(one) && one.id !== id);
  const list = merged.length > 1 ? [...others, entry] : others;
  try {
    storage.setItem(OFF_TIMES_KEY, JSON.stringify(list.slice(-KEPT_ACCOUNTS)));
  } catch {
    // At worst there is one reminder too many.
  }
};

/** The clock may have been set back since. */
const isPast = (value: unknown, now: number): value is number =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 && value <= now;

const readTime = (
  account: Account,
  field: 'ownOffAt' | 'launchAt',
  now: number,
  storage: Storage,
): number => {
  if (!account) return 0;
  const value: unknown = readEntry(String(account), storage)?.[field];
  if (isPast(value, now)) return value;
  if (value !== undefined) write(account, { [field]: 0 }, storage);
  return 0;
};

export const offReminderEnabledFor = (account: UserAccount | null | undefined): boolean =>
  account?.triggersState?.offReminder !== false;

export const triggersStateWithOffReminder = (on: unknown): TriggersState => ({ offReminder: on === true });

/** Answers until when the user needs no reminder: they know. */
export const markOwnOff = (account: Account, now = Date.now(), storage = localStorage): number => {
  write(account, { ownOffAt: now }, storage);
  return now + OFF_OWN_QUIET_MS;
};

export const endOffPeriod = (account: Account, storage = localStorage): void =>
  write(account, { ownOffAt: 0, typed: [] }, storage);

export const ownOffAt = (account: Account, now = Date.now(), storage = localStorage): number =>
  readTime(account, 'ownOffAt', now, storage);

export const offQuietUntilFor = (account: Account, now = Date.now(), storage = localStorage): number => {
  const at = ownOffAt(account, now, storage);
  return at && at + OFF_OWN_QUIET_MS;
};

/** Whether the notice at the start is due: once a day at most, and not twice around midnight. */
export const offLaunchNoticeDue = (account: Account, now = Date.now(), storage = localStorage): boolean => {
  if (!account || now < offQuietUntilFor(account, now, storage)) return false;
  const last = readTime(account, 'launchAt', now, storage);
  if (!last) return true;
  const isOtherDay = new Date(last).toDateString() !== new Date(now).toDateString();
  return isOtherDay && now - last >= OFF_LAUNCH_MIN_GAP_MS;
};

export const markOffLaunchNotice = (account: Account, now = Date.now(), storage = localStorage): void =>
  write(account, { launchAt: now }, storage);

export const offTypedNotices = (account: Account, now = Date.now(), storage = localStorage): number[] => {
  if (!account) return [];
  const stored: unknown = readEntry(String(account), storage)?.typed;
  if (stored === undefined) return [];
  const valid = Array.isArray(stored) ? stored.filter((at) => isPast(at, now)) : [];
  write(account, { typed: valid }, storage);
  return valid.sort((one, other) => one - other);
};

export const markOffTypedNotice = (
  account: Account,
  at: number,
  now = Date.now(),
  storage = localStorage,
): void => {
  const time = isPast(at, now) ? at : now;
  const others = offTypedNotices(account, now, storage).filter((known) => known !== time);
  const typed = [...others, time].sort((one, other) => one - other).slice(-KEPT_NOTICES);
  write(account, { typed }, storage);
};

/** True once in each run of the program, which ends with the window's session. */
export const takeOffLaunchCheck = (storage = sessionStorage): boolean => {
  try {
    const isFirst = storage.getItem(OFF_LAUNCH_CHECKED_KEY) === null;
    storage.setItem(OFF_LAUNCH_CHECKED_KEY, '1');
    return isFirst;
  } catch {
    return true;
  }
};

/** True the first time that an account may read what happens to its keys while expansion is off. */
export const takeOffNoteTurn = (account: Account, storage = localStorage): boolean => {
  if (!account) return false;
  const id = String(account);
  const seen = readList(storage, OFF_NOTE_KEY);
  if (seen.includes(id)) return false;
  try {
    storage.setItem(OFF_NOTE_KEY, JSON.stringify([...seen, id].slice(-KEPT_ACCOUNTS)));
    return true;
  } catch {
    return false;
  }
};
