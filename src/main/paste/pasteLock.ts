import { timerBag } from '#shared/timerBag.ts';

const DEFAULT_LIMIT_MS = 15_000;

const timers = timerBag();
let taken = false;
let lastTicket = 0;

/** One paste at a time: answers a ticket, or 0 while another one holds the lock. It frees itself after `limitMs`. */
export const acquirePasteLock = (limitMs = DEFAULT_LIMIT_MS): number => {
  if (taken) return 0;
  taken = true;
  lastTicket += 1;
  const ticket = lastTicket;
  timers.after('release', limitMs, () => releasePasteLock(ticket));
  return ticket;
};

/** An outdated ticket does nothing, so that a late paste can't free the lock of the next one. */
export const releasePasteLock = (ticket: number): void => {
  if (ticket !== lastTicket) return;
  taken = false;
  timers.stop('release');
};

export const isPasteLocked = (): boolean => taken;
