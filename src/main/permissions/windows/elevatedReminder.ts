/** When the user hears that the program in front is out of reach: soon enough to wonder less, and not again and again. */
import { mayNotify } from '#main/mayNotify.ts';

export type ElevatedVia = 'typing' | 'expansion' | 'hotkey';

export interface ElevatedReminderState {
  burstStart: number;
  burstCount: number;
  /** When a reminder was last shown. As all times here, 0 stands for never. */
  lastShownAt: number;
  snoozedUntil: number;
  notifiedAt: number[];
}
type Persisted = Pick<ElevatedReminderState, 'snoozedUntil' | 'notifiedAt'>;

const TYPING_BURST_REPORTS = 3;
const TYPING_BURST_WINDOW_MS = 3000;
const NOT_NOW_SNOOZE_MS = 600_000;
const SHOW_MIN_GAP_MS = 15_000;
const DAY_MS = 86_400_000;
const KEPT_NOTICES = 10;

export const initialReminderState = (): ElevatedReminderState => ({
  burstStart: 0,
  burstCount: 0,
  lastShownAt: 0,
  snoozedUntil: 0,
  notifiedAt: [],
});

const isTime = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value) && value > 0;

export const sanitizePersisted = (stored: unknown): Persisted => {
  const { snoozedUntil, notifiedAt } = (stored ?? {}) as Partial<Record<keyof Persisted, unknown>>;
  return {
    snoozedUntil: isTime(snoozedUntil) ? snoozedUntil : 0,
    notifiedAt: Array.isArray(notifiedAt) ? notifiedAt.filter(isTime).slice(-KEPT_NOTICES) : [],
  };
};

const withTyping = (state: ElevatedReminderState, now: number): ElevatedReminderState => {
  const { burstStart, burstCount } = state;
  const goesOn = burstCount > 0 && now >= burstStart && now - burstStart <= TYPING_BURST_WINDOW_MS;
  return { ...state, burstStart: goesOn ? burstStart : now, burstCount: goesOn ? burstCount + 1 : 1 };
};

export const onElevatedAttempt = (before: ElevatedReminderState, now: number, via: ElevatedVia) => {
  const counted = via === 'typing' ? withTyping(before, now) : before;
  // The clock may have been set.
  const state = {
    ...counted,
    snoozedUntil: counted.snoozedUntil > now + NOT_NOW_SNOOZE_MS ? 0 : counted.snoozedUntil,
    lastShownAt: counted.lastShownAt > now ? 0 : counted.lastShownAt,
    notifiedAt: counted.notifiedAt.filter((at) => at <= now && now - at < DAY_MS),
  };
  const mustWait =
    (via === 'typing' && state.burstCount < TYPING_BURST_REPORTS) ||
    now < state.snoozedUntil ||
    (state.lastShownAt > 0 && now - state.lastShownAt < SHOW_MIN_GAP_MS);
  if (mustWait) return { state, show: false, notify: false };
  const notify = mayNotify(state.notifiedAt, now);
  const notifiedAt = notify ? [...state.notifiedAt, now] : state.notifiedAt;
  return {
    state: { ...state, burstStart: 0, burstCount: 0, lastShownAt: now, notifiedAt },
    show: true,
    notify,
  };
};

export const onElevatedNotNow = (state: ElevatedReminderState, now: number): ElevatedReminderState => ({
  ...state,
  burstStart: 0,
  burstCount: 0,
  snoozedUntil: now + NOT_NOW_SNOOZE_MS,
});

interface Store {
  load(): unknown;
  save(state: Persisted): void;
}

const quietly = <T>(run: () => T): T | undefined => {
  try {
    return run();
  } catch {
    return undefined;
  }
};

export const createElevatedReminder = (now: () => number = Date.now, store?: Store) => {
  let held: ElevatedReminderState | undefined;
  const current = () => {
    held ??= { ...initialReminderState(), ...sanitizePersisted(quietly(() => store?.load())) };
    return held;
  };
  const commit = (state: ElevatedReminderState) => {
    held = state;
    const { snoozedUntil, notifiedAt } = state;
    quietly(() => store?.save({ snoozedUntil, notifiedAt }));
  };
  return {
    /** `deliver` answers whether anybody has taken the reminder; else the next attempt tries again. */
    attempt(via: ElevatedVia, deliver: (notify: boolean) => boolean): boolean {
      const { state, show, notify } = onElevatedAttempt(current(), now(), via);
      if (!show) {
        held = state;
        return false;
      }
      const delivered = quietly(() => deliver(notify)) === true;
      if (delivered) commit(state);
      return delivered;
    },
    notNow: () => commit(onElevatedNotNow(current(), now())),
    peek: () => structuredClone(current()),
  };
};
