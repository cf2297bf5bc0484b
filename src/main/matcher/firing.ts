import type { TriggerMatch } from '#main/triggers/activationEngine.ts';
import type { MatchEntry } from '#main/triggers/triggerPattern.ts';
import type { ExpansionPunctuation } from '#shared/records.ts';

/** One order to put a snippet in place of typed text. */
export interface Firing {
  matchedString: string;
  /** Typed after the trigger and to be deleted with it. */
  delimiter: string;
  entry?: MatchEntry;
  fromSuggestion?: boolean;
  punctuation?: ExpansionPunctuation;
  /** Typed after the trigger, and to stay: it is deleted with it and typed again after the snippet. */
  trailing?: string;
}

export const firingOf = (
  { matchedString, resource }: TriggerMatch,
  delimiter = '',
  more: Pick<Firing, 'punctuation' | 'trailing'> = {},
): Firing => ({ matchedString, delimiter, entry: resource, ...more });

/** Where a firing came from, for the log when it fails. */
export type FiringPath =
  'punctuation' | 'delimiter' | 'word-on-delimiter' | 'instant' | 'hard-reset' | 'suggestion-accept';
