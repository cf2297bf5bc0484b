import { matcherRig, snippet } from '#main/matcher/matcherRig.fake.ts';
import { atMost, type Bench, noted, percentile, timed } from './figure.ts';

const KEYS = 40_000;
/** Letters, numbers and triggers, as a day of typing brings them. */
const TEXT = ' the quick brown fox, 12 times a day; see ;k9 and ;zz7 or e.g. what a mail says: hello ';

/** Triggers such as ";k9", so that many begin alike. */
const library = (size: number) =>
  Array.from({ length: size }, (_, index) => snippet(`;x${index.toString(36)}q`, { id: index + 1 }));

/** Microseconds from the hook's event to the decision, one for each key. */
const keyTimes = (size: number): number[] => {
  const rig = matcherRig({ snippets: library(size) });
  const times: number[] = [];
  for (let count = 0; count < KEYS; count += 1) {
    const started = performance.now();
    rig.type(TEXT[count % TEXT.length]!);
    times.push((performance.now() - started) * 1000);
  }
  rig.close();
  // The first ones are compiled on the way.
  return times.slice(KEYS / 4);
};

export const bench: Bench = async () => {
  const [small, usual, large] = [1000, 10_000, 100_000].map(keyTimes);
  const snippets = library(10_000);
  const rig = matcherRig({ snippets });
  const rebuilds: number[] = [];
  for (let round = 0; round < 10; round += 1) {
    rebuilds.push(await timed(() => rig.setSnippets(...snippets)));
  }
  rig.close();
  const median = (times: number[] = []) => percentile(times, 0.5);
  return [
    atMost('one key, 10,000 snippets, half of the keys', median(usual), 'µs', 10),
    atMost('one key, 10,000 snippets, 99 of 100', percentile(usual ?? [], 0.99), 'µs', 60),
    noted('one key, 1,000 snippets', median(small), 'µs'),
    noted('one key, 100,000 snippets', median(large), 'µs'),
    atMost('100,000 snippets against 1,000', median(large) / median(small), 'times', 1.5),
    atMost('triggers rebuilt for 10,000 snippets, slowest of 10', Math.max(...rebuilds), 'ms', 100),
  ];
};
