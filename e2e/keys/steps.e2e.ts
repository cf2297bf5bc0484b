/** Snippets that press Enter or Tab in their middle, while the user types on or goes elsewhere. */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { type Display, startDisplay } from '../harness/display.ts';
import { freeze } from '../harness/freeze.ts';
import { type MatcherProcess, startMatcher } from '../harness/matcher.ts';
import { openRealKeys, type RealKeys } from '../harness/realKeys.ts';
import { type BrowserPage, openBrowserPage, openEditor, type Target } from '../harness/targets.ts';

let display: Display;
let matcher: MatcherProcess;
let editor: Target;
let elsewhere: Target;
let browser: BrowserPage;
let keys: RealKeys;

beforeAll(async () => {
  display = await startDisplay();
  editor = await openEditor(display);
  elsewhere = await openEditor(display);
  browser = await openBrowserPage(display);
  matcher = await startMatcher(display);
  await matcher.load([
    [';one', 'Dear Ann[ENTER]See you'],
    [';tre', 'Dear Ann[ENTER]one[ENTER]two[ENTER]Bye'],
    [';end', 'Done[ENTER]'],
    [';tab', 'Ada[TAB]ada@b.c'],
  ]);
  keys = openRealKeys(display);
});
afterAll(async () => {
  await Promise.all([matcher, editor, elsewhere, browser].map((it) => it.stop()));
  await display.stop();
});

const type = async (text: string, msPerKey: number) => {
  for (const key of text) {
    keys(key === ' ' ? 'space' : key);
    await pause(msPerKey);
  }
};
const WHOLE = 'x Dear Ann\none\ntwo\nBye';

test.each([200, 40])('who types on, a key each %i ms, finds it all behind the snippet', async (msPerKey) => {
  const expected = {
    ';one': 'x Dear Ann\nSee you and so on',
    ';tre': `${WHOLE} and so on`,
    ';end': 'x Done\n and so on',
  };
  for (const target of [editor, browser.textarea]) {
    for (const [trigger, text] of Object.entries(expected)) {
      await target.focus();
      await type(`x ${trigger} and so on`, msPerKey);
      await waitUntil(async () => (await target.text()).trimEnd() === text, 100, 3000);
      expect((await target.text()).trimEnd()).toBe(text);
    }
  }
  await browser.form.focus();
  await type(';tab and so on', msPerKey);
  await expect.poll(browser.form.fields).toMatchObject({ name: 'Ada', mail: 'ada@b.c and so on' });
});

test('a trigger that is typed meanwhile comes next', async () => {
  await editor.focus();
  await type('x ;tre ;one and so on', 40);
  const text = `${WHOLE} Dear Ann\nSee you and so on`;
  await waitUntil(async () => (await editor.text()).trimEnd() === text, 100, 3000);
  expect((await editor.text()).trimEnd()).toBe(text);
});

test('whoever still holds Enter gets every line of the snippet', async () => {
  for (const target of [editor, browser.textarea]) {
    await target.focus();
    keys.down('enter');
    await type('x ;tre', 25);
    await pause(1000);
    keys.up('enter');
    const isWhole = async () => (await target.text()).trimEnd() === `\n${WHOLE}`;
    await waitUntil(isWhole, 100, 3000);
    expect((await target.text()).trimEnd()).toBe(`\n${WHOLE}`);
  }
});

test('whoever goes to another window halfway finds there only what they type', async () => {
  for (let after = 0; after <= 250; after += 50) {
    await elsewhere.focus();
    await editor.focus();
    await type('x ;tre', 25);
    await pause(after);
    await elsewhere.bringToFront();
    await type('hello', 30);
    await pause(400);
    expect((await elsewhere.text()).trimEnd()).toBe('hello');
    await editor.bringToFront();
    const here = (await editor.text()).trimEnd();
    expect(here === 'x ;tre' || WHOLE.startsWith(here)).toBe(true);
  }
});

test('a program that hangs halfway leaves the keyboard free and goes no further, also when it is back', async () => {
  await editor.focus();
  await type('x ;tre', 25);
  await waitUntil(async () => (await editor.text()).includes('Ann'), 5, 3000);
  const wake = freeze(matcher.pid);
  await type(' yes', 25);
  await pause(1200);
  const text = (await editor.text()).trimEnd();
  wake();
  await pause(1000);
  expect(text).toMatch(/ yes$/);
  expect(WHOLE.startsWith(text.slice(0, -' yes'.length))).toBe(true);
  expect((await editor.text()).trimEnd()).toBe(text);
});

test('a program that is killed halfway leaves the keyboard free and presses nothing more', async () => {
  const texts: string[] = [];
  for (let after = 40; after <= 280; after += 40) {
    const mortal = await startMatcher(display);
    await mortal.load([[';die', 'Dear Ann[ENTER]one[ENTER]two[ENTER]Bye']]);
    // One that still waits for the text takes the next round's.
    const fresh = await openEditor(display);
    await fresh.focus();
    await type('x ;die', 25);
    await pause(after);
    process.kill(mortal.pid, 'SIGKILL');
    await type(' yes', 25);
    await pause(300);
    texts.push((await fresh.text()).trimEnd());
    await fresh.stop();
  }
  const isSound = (text: string) =>
    ['x ;die', WHOLE].some((whole) => whole.startsWith(text.replace(/ yes$/, '')));
  expect(texts.filter((text) => !isSound(text) || !text.endsWith(' yes'))).toEqual([]);
});
