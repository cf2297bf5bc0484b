import { matcherRig, snippet } from '#main/matcher/matcherRig.fake.ts';
import { atMost, type Bench, noted, percentile, timed } from './figure.ts';

const KEYS = 40_000;
const WATCH_MS = 300;
const CONFIG = { enabled: true, expansionStyle: 'instant', expandOnPunctuation: false } as const;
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

/** The longest time in milliseconds for which a key would have to wait while `work` goes on in pieces. */
const longestTurn = async (work: () => void): Promise<number> => {
  const end = performance.now() + WATCH_MS;
  let longest = 0;
  for (let before = performance.now(); before < end; ) {
    if (longest === 0) work();
    await new Promise((resolve) => setImmediate(resolve));
    const now = performance.now();
    longest = Math.max(longest, now - before);
    before = now;
  }
  return longest;
};

const rebuildTimes = async () => {
  const snippets = library(10_000);
  const rig = matcherRig({ snippets });
  const whole: number[] = [];
  const turns: number[] = [];
  for (let round = 0; round < 10; round += 1) {
    whole.push(await timed(() => rig.matcher.setConfig(CONFIG)));
    turns.push(await longestTurn(() => rig.setSnippets(...snippets)));
  }
  rig.close();
  return { whole: Math.max(...whole), turn: Math.max(...turns) };
};

export const bench: Bench = async () => {
  const [small, usual, large] = [1000, 10_000, 100_000].map(keyTimes);
  const rebuild = await rebuildTimes();
  const median = (times: number[] = []) => percentile(times, 0.5);
  return [
    atMost('one key, 10,000 snippets, half of the keys', median(usual), 'µs', 10),
    atMost('one key, 10,000 snippets, 99 of 100', percentile(usual ?? [], 0.99), 'µs', 60),
    noted('one key, 1,000 snippets', median(small), 'µs'),
    noted('one key, 100,000 snippets', median(large), 'µs'),
    atMost('100,000 snippets against 1,000', median(large) / median(small), 'times', 1.5),
    atMost('triggers of 10,000 snippets rebuilt, slowest of 10', rebuild.whole, 'ms', 100),
    noted('longest wait of a key while a sync rebuilds them', rebuild.turn, 'ms'),
  ];
};
