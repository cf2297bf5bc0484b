/** Applications that hang just when a snippet is on its way to them. */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { type Display, startDisplay } from '../harness/display.ts';
import { type Expander, startExpander } from '../harness/expander.ts';
import { freezeFront, hangTimes } from '../harness/freeze.ts';
import { type MatcherProcess, startMatcher } from '../harness/matcher.ts';
import { openRealKeys, type RealKeys } from '../harness/realKeys.ts';
import { openBrowserPage, openEditor, openTerminal, type Target } from '../harness/targets.ts';

const COPIED = 'the password that was copied';

let display: Display;
let matcher: MatcherProcess;
/** The application in which the user copies. */
let other: Expander;
let targets: Record<'editor' | 'terminal' | 'textarea', Target>;
let keys: RealKeys;
/** The page answers to nothing meanwhile; the browser around it does. */
let computeFor: (ms: number) => Promise<void>;

beforeAll(async () => {
  display = await startDisplay();
  // One after the other: each waits until it has the keyboard.
  const editor = await openEditor(display);
  const terminal = await openTerminal(display);
  const browser = await openBrowserPage(display);
  targets = { editor, terminal, textarea: browser.textarea };
  computeFor = (ms) =>
    browser.page.evaluate((busyMs) => {
      setTimeout(() => {
        const end = performance.now() + busyMs;
        while (performance.now() < end);
      });
    }, ms);
  [matcher, other] = await Promise.all([startMatcher(display), startExpander(display)]);
  await matcher.load([[';sig', 'Best regards, Grace']]);
  keys = openRealKeys(display);
});
afterAll(async () => {
  await Promise.all([matcher, other, ...Object.values(targets)].map((it) => it.stop()));
  await display.stop();
});

const type = async (text: string, msPerKey = 25) => {
  for (const key of text) {
    keys(key === ' ' ? 'space' : key);
    await pause(msPerKey);
  }
};

const HANGS = hangTimes([100, 300, 700, 1500, 3000]);

test.each(['editor', 'terminal', 'textarea'] as const)(
  'a %s that hangs gets the snippet when it wakes up, and nothing else',
  async (name) => {
    const target = targets[name];
    const faults: string[] = [];
    for (const hangsMs of HANGS) {
      await other.copy({ text: COPIED });
      await target.focus();
      await type('a ;si');
      await pause(60);
      const wake = await freezeFront(display);
      const waking = pause(hangsMs).then(wake);
      await type('g');
      // A terminal can't say that it hangs, and the whole keyboard waits for it no longer than it must.
      const typesOn = name !== 'terminal' || hangsMs < 900;
      if (typesOn) await type(' ok');
      await waking;
      const expected = `a Best regards, Grace${typesOn ? ' ok' : ''}`;
      // The editor is asked by a key, which would come too early.
      await pause(500);
      await waitUntil(async () => (await target.text()) === expected, 50, 1000);
      const text = await target.text();
      if (text !== expected) faults.push(`${hangsMs}: ${text}`);
      await waitUntil(async () => (await other.read()).text === COPIED, 50, 3000);
      const left = (await other.read()).text;
      if (left !== COPIED) faults.push(`${hangsMs}, on the clipboard: ${left}`);
    }
    expect(faults, `of ${HANGS.length}`).toEqual([]);
  },
  HANGS.length * 12_000,
);

test.each([
  ['text', undefined],
  ['commands', 'terminal'],
] as const)(
  'a page that computes for a while gets each of its snippets (%s) where it was typed, and loses no word',
  async (_name, kind) => {
    await matcher.load([
      [';sig', 'Best regards, Grace', kind],
      [';two', 'See you on Monday', kind],
    ]);
    const { textarea } = targets;
    const found: string[] = [];
    const BUSY_MS = [300, 900, 2000, 4000];
    for (const busyMs of BUSY_MS) {
      await other.copy({ text: COPIED });
      await textarea.focus();
      await type(';si');
      await pause(60);
      await computeFor(busyMs);
      await type('g see ;two ok', 60);
      await pause(busyMs);
      const expected = 'Best regards, Grace see See you on Monday ok';
      await waitUntil(async () => (await textarea.text()) === expected, 50, 3000);
      found.push(await textarea.text());
    }
    expect(found).toEqual(BUSY_MS.map(() => 'Best regards, Grace see See you on Monday ok'));
  },
  60_000,
);

test('a terminal that is slow gets what was typed on behind the snippet; after too long nothing is deleted', async () => {
  await matcher.load([[';sig', 'Best regards, Grace']]);
  const { terminal } = targets;
  const found: string[] = [];
  const HANGS_MS = [700, 1500, 2000, 3500];
  for (const hangsMs of HANGS_MS) {
    await terminal.focus();
    await type('a ;si');
    await pause(60);
    const wake = await freezeFront(display);
    const waking = pause(hangsMs).then(wake);
    // What is typed before the paste keys are pressed belongs to the text, and would come as late as that.
    await type('g', hangsMs === 3500 ? 300 : 60);
    await type(' and ;sig ok', 60);
    await waking;
    await pause(2500);
    found.push(await terminal.text());
  }
  const whole = 'a Best regards, Grace and Best regards, Grace ok';
  expect(found).toEqual([whole, whole, whole, 'a  and ;sig okBest regards, Grace']);
}, 60_000);
