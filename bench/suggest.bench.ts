// What it costs that suggestions read along, and how soon they are there.
import { setImmediate as nextTurn, setTimeout as pause } from 'node:timers/promises';
import x11 from 'x11';
import { matcherRig } from '#main/matcher/matcherRig.fake.ts';
import { suggestTimings } from '#main/suggest/suggestionCoordinator.ts';
import { SuggestionEngine } from '#main/suggest/suggestionEngine.ts';
import { suggestionsRig } from '#main/suggest/suggestionsRig.fake.ts';
import type { Resource } from '#shared/records.ts';
import { SUGGEST_LEVELS, SUGGEST_PRESETS } from '#shared/suggest/suggestTuning.ts';
import { type Display, startDisplay } from '../e2e/harness/display.ts';
import { createAccount, switchExpansionOn, writeSnippet } from '../e2e/harness/newcomer.ts';
import { startProgram } from '../e2e/harness/program.ts';
import { openRealKeys } from '../e2e/harness/realKeys.ts';
import { startSessionBus } from '../e2e/harness/sessionBus.ts';
import { openEditor, type Target } from '../e2e/harness/targets.ts';
import { atMost, type Bench, type Figure, noted, percentile } from './figure.ts';
import { snippetWriter } from './snippets.ts';

const SNIPPETS = 10_000;
const KEYS = 8000;
const ROUNDS = 5;
const SHOWS = 10;

const writer = snippetWriter(20);
const library = Array.from({ length: SNIPPETS }, (_, at) => writer.snippet(at + 1)) as unknown as Resource[];
const typed = writer.text(KEYS).replaceAll(/[^a-z ]/g, '');

type Rig = ReturnType<typeof matcherRig>;

/** Microseconds from the hook's event to the end of its handling, one for each key. */
const keyTimes = async (rig: Rig): Promise<number[]> => {
  const times: number[] = [];
  for (const [at, char] of [...typed].entries()) {
    const started = performance.now();
    rig.type(char);
    times.push((performance.now() - started) * 1000);
    // What is done beside the keys.
    if (at % 50 === 0) await nextTurn();
  }
  return times.slice(KEYS / 4);
};

const keyCosts = async () => {
  const without = matcherRig({ snippets: library });
  const suggestions = suggestionsRig(library);
  await pause(3000);
  const times = { without: [] as number[], with: [] as number[] };
  // In turns: the processor's own pace changes within a run.
  for (let round = 0; round < ROUNDS; round += 1) {
    times.without.push(...(await keyTimes(without)));
    times.with.push(...(await keyTimes(suggestions.rig)));
  }
  without.close();
  suggestions.close();
  return times;
};

/** Milliseconds for each list, at every point of a text. */
const listTimes = () => {
  const engine = new SuggestionEngine();
  const usage = new Map(library.map(({ id }) => [Number(id), Number(id) % 7]));
  const build = runLongest(engine.rebuildSteps(library, usage));
  const times: number[] = [];
  const words = typed.split(' ');
  for (const level of SUGGEST_LEVELS) {
    engine.setTuning(SUGGEST_PRESETS[level]);
    for (let at = 6; at < 400; at += 1) {
      const word = words[at]!.slice(0, 1 + (at % 6));
      const tail = [...words.slice(at - 6, at), word].join(' ');
      const started = performance.now();
      engine.query(word);
      engine.queryPhrases(tail, word);
      times.push(performance.now() - started);
    }
  }
  return { times, build };
};

/** The whole and the longest piece, in milliseconds. */
const runLongest = (steps: Generator<void, void, void>) => {
  const started = performance.now();
  let longest = 0;
  for (let before = started, done = false; !done; ) {
    done = steps.next().done === true;
    const now = performance.now();
    longest = Math.max(longest, now - before);
    before = now;
  }
  return { whole: performance.now() - started, longest };
};

/** When the next window comes onto the screen. */
const watchWindows = () =>
  new Promise<() => Promise<number>>((resolve, reject) => {
    const client = x11.createClient({ bufferRequests: false, shm: false }, (error, connection) => {
      if (error) return reject(error);
      const { root } = connection.screen[0]!;
      connection.client.ChangeWindowAttributes(root, { eventMask: x11.eventMask.SubstructureNotify! });
      resolve(
        () =>
          new Promise((seen) => {
            const listen = (event: { name: string }) => {
              if (event.name !== 'MapNotify') return;
              client.off('event', listen);
              seen(performance.now());
            };
            client.on('event', listen);
          }),
      );
    });
  });

/** Milliseconds from the pause after the last key until the popup's window is there. */
const showTimes = async (display: Display, editor: Target): Promise<number[]> => {
  const press = openRealKeys(display);
  const nextWindow = await watchWindows();
  await editor.focus();
  const times: number[] = [];
  for (let show = 0; show < SHOWS; show += 1) {
    for (const key of ['space', 's', 'i']) {
      press(key);
      await pause(60);
    }
    const window = nextWindow();
    const pressedAt = performance.now();
    press('g');
    const shownAt = await Promise.race([window, pause(2000, Number.NaN)]);
    times.push(shownAt - pressedAt - suggestTimings.wordPauseMs);
    await pause(100);
    press('escape');
    await pause(300);
  }
  return times;
};

const popup = async (): Promise<Figure[]> => {
  const display = await startDisplay();
  process.env.DISPLAY = display.name;
  const bus = await startSessionBus(display);
  const program = await startProgram({ display });
  const page = await program.page('dashboard');
  await createAccount(page, 'grace@example.org', 'Grace Hopper');
  await writeSnippet(page, ';sig', 'Signature', 'Best regards, Grace');
  await switchExpansionOn(page);
  await pause(2000);
  const times: Record<string, number[]> = {};
  for (const [name, accessible] of [
    ['known', true],
    ['unknown', false],
  ] as const) {
    const editor = await openEditor(display, { accessible });
    times[name] = await showTimes(display, editor);
    await editor.stop();
  }
  await program.stop();
  await bus.stop();
  await display.stop();
  return [
    atMost('popup after the pause, caret known', percentile(times.known ?? [], 0.5), 'ms', 60),
    noted('the same, 9 of 10', percentile(times.known ?? [], 0.9), 'ms'),
    atMost('popup after the pause, caret not known', percentile(times.unknown ?? [], 0.5), 'ms', 210),
  ];
};

export const bench: Bench = async () => {
  const keys = await keyCosts();
  const { times, build } = listTimes();
  const [plain, read] = [percentile(keys.without, 0.5), percentile(keys.with, 0.5)];
  return [
    noted('one key without suggestions, 10,000 snippets, half of the keys', plain, 'µs'),
    atMost('what suggestions add to it', read - plain, 'µs', 20),
    noted('the same, 99 of 100', percentile(keys.with, 0.99) - percentile(keys.without, 0.99), 'µs'),
    noted('list worked out, half of the times', percentile(times, 0.5), 'ms'),
    atMost('list worked out, 99 of 100', percentile(times, 0.99), 'ms', 5),
    noted('index of the suggestions built', build.whole, 'ms'),
    noted('its longest piece', build.longest, 'ms'),
    ...(await popup()),
  ];
};
