const GAP_MS = 30 * 60 * 1000;
const PER_DAY = 3;

const localDay = (at: number): string => new Date(at).toDateString();

/** Whether the desktop may show one more notice of a kind: three a day at most, half an hour apart. */
export const mayNotify = (shownAt: readonly number[], now: number, dayOf = localDay): boolean =>
  shownAt.filter((at) => dayOf(at) === dayOf(now)).length < PER_DAY &&
  shownAt.every((at) => now - at >= GAP_MS);
