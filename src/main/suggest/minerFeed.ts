import { logger } from '#main/log.ts';
import { errorMessage } from '#shared/plainError.ts';
import type { PhraseMiner } from './phraseMiner.ts';

const log = logger('phraseMiner');

/** Hands finished words to the miner, in order, once it is certain that they are no part of a password. */
export interface MinerFeed {
  word(word: string): void;
  boundary(): void;
}

interface FeedNeeds {
  miner: Pick<PhraseMiner, 'feed' | 'boundary'>;
  isPassword(): boolean | null | Promise<boolean | null>;
  isOn(): boolean;
}

export const createMinerFeed = ({ miner, isPassword, isOn }: FeedNeeds): MinerFeed => {
  let last: Promise<void> = Promise.resolve();
  let afterBoundary = true;
  const told = new Set<string>();

  const next = (step: () => void | Promise<void>) => {
    last = last.then(step).catch((error: unknown) => {
      const message = errorMessage(error);
      if (told.has(message)) return;
      told.add(message);
      log.warn('phrases are not counted:', message);
    });
  };

  return {
    word(word) {
      const at = Date.now();
      afterBoundary = false;
      next(async () => {
        // The key that ended the word is done first.
        await new Promise((resolve) => setImmediate(resolve));
        if ((await isPassword()) !== false) miner.boundary();
        else if (isOn()) miner.feed(word, at);
      });
    },
    boundary() {
      if (afterBoundary) return;
      afterBoundary = true;
      next(() => miner.boundary());
    },
  };
};
