import type { PhraseCandidate } from '#shared/records.ts';
import { timerBag } from '#shared/timerBag.ts';

const AFTER_MS = 900;
const MID_WORD_MS = 400;
const COOLDOWN_MS = 300_000;

/** Chooses when a phrase that was typed again and again is offered as a snippet: rarely, and never in a word. */
export interface SaveOffers {
  candidate(candidate: PhraseCandidate): void;
  drop(): void;
  noteShown(): void;
}

interface OfferNeeds {
  /** Whether offers are wanted and nothing else is seen. */
  isFree(): boolean;
  isInWord(): boolean;
  show(candidate: PhraseCandidate): void | Promise<void>;
}

export const createSaveOffers = ({ isFree, isInWord, show }: OfferNeeds): SaveOffers => {
  const timers = timerBag();
  let waiting: PhraseCandidate | null = null;
  let lastAt = Number.NEGATIVE_INFINITY;

  const isDue = () => isFree() && Date.now() - lastAt >= COOLDOWN_MS;
  const offer = () => {
    if (!waiting) return;
    if (isDue() && isInWord()) {
      timers.after('offer', MID_WORD_MS, offer);
      return;
    }
    const candidate = waiting;
    waiting = null;
    if (isDue()) void show(candidate);
  };

  return {
    candidate(candidate) {
      if (!isDue()) return;
      if (!waiting || candidate.phrase.length >= waiting.phrase.length) waiting = candidate;
      timers.after('offer', AFTER_MS, offer);
    },
    drop() {
      waiting = null;
      timers.stopAll();
    },
    noteShown() {
      lastAt = Date.now();
    },
  };
};
