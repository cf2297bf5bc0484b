import { steadyRandom } from '../../bench/snippets.ts';

/** Chance that falls the same way again with the same seed. */
export interface Dice {
  /** A whole number, both ends included. */
  from(low: number, high: number): number;
  pick<T>(list: readonly T[]): T;
  /** True in this share of the cases, 0 to 1. */
  chance(share: number): boolean;
}

export const throwDice = (seed: number): Dice => {
  const random = steadyRandom(seed);
  return {
    from: (low, high) => low + Math.floor(random() * (high - low + 1)),
    pick: (list) => list[Math.floor(random() * list.length)]!,
    chance: (share) => random() < share,
  };
};
