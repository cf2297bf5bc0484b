import { systemKeyboardLayout } from '#main/layout/systemKeyboardLayout.ts';
import type { MatcherLayout } from '#main/matcher/matcherDeps.ts';
import { matcherRig, snippet } from '#main/matcher/matcherRig.fake.ts';
import { type Display, startDisplay } from '../e2e/harness/display.ts';
import { type MatcherProcess, startMatcher } from '../e2e/harness/matcher.ts';
import { openEditor, type Target } from '../e2e/harness/targets.ts';
import { typeText } from '../e2e/harness/typist.ts';
import { atLeast, atMost, type Bench, noted, percentile, timed } from './figure.ts';

const KEYS = 40_000;
const WATCH_MS = 300;
const SPEEDS = [120, 200, 300, 400, 600, 800, 1000];
const CONFIG = { enabled: true, expansionStyle: 'instant', expandOnPunctuation: false } as const;
/** Letters, numbers and triggers, as a day of typing brings them. */
const TEXT = ' the quick brown fox, 12 times a day; see ;k9 and ;zz7 or e.g. what a mail says: hello ';

interface Desk {
  display: Display;
  editor: Target;
  matcher: MatcherProcess;
}

/** Triggers such as ";k9", so that many begin alike. */
const library = (size: number) =>
  Array.from({ length: size }, (_, index) => snippet(`;x${index.toString(36)}q`, { id: index + 1 }));

/** Microseconds from the hook's event to the decision, one for each key. */
const keyTimes = (size: number, layout: MatcherLayout): number[] => {
  const rig = matcherRig({ snippets: library(size), deps: { layout } });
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
  return { whole: percentile(whole, 0.5), turn: percentile(turns, 0.5) };
};

/** Whether 40 triggers, typed into an editor with one space between, all turn into their snippets, in order. */
const allFireAt = async (wordsAMinute: number, { display, editor, matcher }: Desk): Promise<boolean> => {
  const letters = [...'abcdefgh'];
  const triggers = letters.flatMap((first) => letters.slice(0, 5).map((second) => `;${first}${second}`));
  await matcher.load(triggers.map((trigger, index) => [trigger, `${index}.`]));
  await editor.focus();
  await typeText(display, triggers.map((trigger) => `${trigger} `).join(''), wordsAMinute);
  await new Promise((resolve) => setTimeout(resolve, 500));
  return (await editor.text()).trimEnd() === triggers.map((_, index) => `${index}.`).join(' ');
};

const highestSpeed = async (desk: Desk): Promise<number> => {
  let highest = 0;
  for (const speed of SPEEDS) {
    if (!(await allFireAt(speed, desk))) break;
    highest = speed;
  }
  return highest;
};

export const bench: Bench = async () => {
  const display = await startDisplay();
  process.env.DISPLAY = display.name;
  const layout = systemKeyboardLayout();
  const rebuild = await rebuildTimes();
  // In turns: the processor's own pace changes by half within a run, and must not look like a library's size.
  const sizes = [1000, 10_000, 100_000];
  const rounds = Array.from({ length: 5 }, () => sizes.map((size) => keyTimes(size, layout)));
  const [small, usual, large] = sizes.map((_, at) => rounds.flatMap((round) => round[at] ?? []));

  const editor = await openEditor(display);
  const matcher = await startMatcher(display);
  const speed = await highestSpeed({ display, editor, matcher });
  await Promise.all([editor.stop(), matcher.stop()]);
  await display.stop();

  const median = (times: number[] = []) => percentile(times, 0.5);
  return [
    atMost('one key, 10,000 snippets, half of the keys', median(usual), 'µs', 10),
    atMost('one key, 10,000 snippets, 99 of 100', percentile(usual ?? [], 0.99), 'µs', 60),
    noted('one key, 1,000 snippets', median(small), 'µs'),
    noted('one key, 100,000 snippets', median(large), 'µs'),
    atMost('100,000 snippets against 1,000', median(large) / median(small), 'times', 1.5),
    atMost('triggers of 10,000 snippets rebuilt', rebuild.whole, 'ms', 100),
    noted('longest wait of a key while a sync rebuilds them', rebuild.turn, 'ms'),
    atLeast('highest typing speed at which every trigger fires', speed, 'words a minute', 200),
  ];
};
