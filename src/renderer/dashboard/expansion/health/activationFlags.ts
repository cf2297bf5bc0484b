/** Whether a snippet of the user's own has ever expanded on this computer: then they need no first hints. */
import { readStored, writeStored } from '#renderer/foundation/storedValue.ts';

export const ACTIVATION_CONFIRMED_SENT_KEY = 'activation_confirmed_sent';
export const REAL_EXPANSION_SEEN_KEY = 'real_expansion_seen';
const MIGRATED_KEY = 'real_expansion_seen_migrated';
const FIRST_EXPANSION_KEY = 'first_expansion_completed';
/** How many real expansions the account had when its tutorial ended. */
export const FIRST_EXPANSION_BASELINE_KEY = 'firstExpansionBaseline';

type Expansion = { demo?: unknown } | null | undefined;

const countOf = (value: unknown): number => Number(value) || 0;

export const readFirstExpansionBaseline = (storage: Storage = localStorage): number =>
  countOf(readStored(FIRST_EXPANSION_BASELINE_KEY, storage));

export const activationAlreadyConfirmed = (storage: Storage = localStorage): boolean =>
  readStored(ACTIVATION_CONFIRMED_SENT_KEY, storage) === '1';

interface Counts {
  tutorialDone: unknown;
  /** Real expansions only, without those in the tutorial. */
  resourcesSuccess: unknown;
  baseline: unknown;
}

export const statsConfirmActivation = ({ tutorialDone, resourcesSuccess, baseline }: Counts): boolean =>
  tutorialDone === true && countOf(resourcesSuccess) > countOf(baseline);

export const pasteConfirmsActivation = (expansion: { tutorialDone: unknown; payload: Expansion }): boolean =>
  expansion.tutorialDone === true &&
  typeof expansion.payload === 'object' &&
  expansion.payload !== null &&
  expansion.payload.demo !== true;

/** Sends the event once from each computer, and answers whether it did. */
export const confirmActivation = (
  track: (event: string, properties: Record<string, unknown>) => void,
  { mode, via }: { mode?: string; via: string },
  storage: Storage = localStorage,
): boolean => {
  if (activationAlreadyConfirmed(storage)) return false;
  if (!writeStored(ACTIVATION_CONFIRMED_SENT_KEY, '1', storage)) return false;
  try {
    track('activation_confirmed', { mode: mode || 'inline', via });
  } catch {
    // A report that fails counts as sent.
  }
  return true;
};

/** Earlier versions knew it by other marks. */
export const migrateRealExpansionSeen = (storage: Storage = localStorage): void => {
  if (readStored(MIGRATED_KEY, storage) === '1') return;
  const marks = [ACTIVATION_CONFIRMED_SENT_KEY, FIRST_EXPANSION_KEY];
  if (marks.some((key) => readStored(key, storage) === '1'))
    writeStored(REAL_EXPANSION_SEEN_KEY, '1', storage);
  writeStored(MIGRATED_KEY, '1', storage);
};

export const markRealExpansionSeen = (expansion: Expansion, storage: Storage = localStorage): boolean =>
  Boolean(expansion) && expansion?.demo !== true && writeStored(REAL_EXPANSION_SEEN_KEY, '1', storage);

/** True when nobody can tell: the hints then stay silent. */
export const realExpansionSeen = (storage: Storage = localStorage): boolean => {
  const seen = readStored(REAL_EXPANSION_SEEN_KEY, storage);
  return seen === undefined || seen === '1';
};
