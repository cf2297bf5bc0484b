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

beforeAll(async () => {
  display = await startDisplay();
  const [editor, terminal, browser] = await Promise.all([
    openEditor(display),
    openTerminal(display),
    openBrowserPage(display),
  ]);
  targets = { editor, terminal, textarea: browser.textarea };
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

/** What is typed on waits for the snippet for a second, and for no longer: the whole keyboard waits with it. */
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
      if (hangsMs < 900) await type(' ok');
      await waking;
      const expected = `a Best regards, Grace${hangsMs < 900 ? ' ok' : ''}`;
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
