/** Phrases that say nearly the same: the user wants one snippet for all of them. */
import type { Steps } from '#main/triggers/slices.ts';

const longestShared = (count: number) => Math.min(6, Math.max(3, Math.ceil(0.6 * count)));

/** Ready for many comparisons. */
const prepare = (phrase: string) => {
  const text = phrase.toLowerCase();
  return { text, padded: ` ${text} `, words: text.split(' ') };
};
type Prepared = ReturnType<typeof prepare>;

/** One is part of the other, or a long run of words is the same in both. */
const alike = (a: Prepared, b: Prepared): boolean => {
  const [short, long] = a.words.length <= b.words.length ? [a, b] : [b, a];
  if (long.text.includes(short.text) || short.text.includes(long.text)) return true;
  const shared = longestShared(short.words.length);
  for (let start = 0; start + shared <= short.words.length; start += 1) {
    if (long.padded.includes(` ${short.words.slice(start, start + shared).join(' ')} `)) return true;
  }
  return false;
};

export const areSimilar = (one: string, other: string): boolean => alike(prepare(one), prepare(other));

/** Each group holds what is similar to any of its members. */
export function* groupSimilar<T>(items: readonly T[], phraseOf: (item: T) => string): Steps<T[][]> {
  let left = items.map((item) => ({ item, phrase: prepare(phraseOf(item)) }));
  const groups: T[][] = [];
  for (let first = left.shift(); first; first = left.shift()) {
    const group = [first];
    for (const member of group) {
      const others: typeof left = [];
      for (const other of left) (alike(member.phrase, other.phrase) ? group : others).push(other);
      left = others;
      yield;
    }
    groups.push(group.map(({ item }) => item));
  }
  return groups;
}
