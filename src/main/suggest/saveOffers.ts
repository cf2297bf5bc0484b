import type { PhraseCandidate } from '#shared/records.ts';
import { timerBag } from '#shared/timerBag.ts';

const AFTER_MS = 900;
const WRITING_MS = 400;
const COOLDOWN_MS = 300_000;

/** Chooses when a repeated phrase is offered as a snippet: rarely, and never while the user writes on. */
export interface SaveOffers {
  candidate(candidate: PhraseCandidate): void;
  drop(): void;
  noteShown(): void;
}

interface OfferNeeds {
  /** Whether offers are wanted and nothing else is seen. */
  isFree(): boolean;
  /** The next letter would take the offer away before it was read. */
  isWriting(): boolean;
  show(candidate: PhraseCandidate): void | Promise<void>;
}

export const createSaveOffers = ({ isFree, isWriting, show }: OfferNeeds): SaveOffers => {
  const timers = timerBag();
  let waiting: PhraseCandidate | null = null;
  let lastAt = Number.NEGATIVE_INFINITY;

  const isDue = () => isFree() && Date.now() - lastAt >= COOLDOWN_MS;
  const offer = () => {
    if (!waiting) return;
    if (isDue() && isWriting()) {
      timers.after('offer', WRITING_MS, offer);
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
