/** Every control of the screen Activation, with real keys in another application, before and after a restart. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SpeechEndpoint, startSpeechEndpoint } from '#service/testing/speechEndpoint.ts';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { createMicrophone, type Microphone } from './harness/microphone.ts';
import { createAccount, switchExpansionOn, writeSnippet } from './harness/newcomer.ts';
import { outsideEnv } from './harness/outsideEnv.ts';
import { type Program, startProgram } from './harness/program.ts';
import { openRealKeys, type RealKeys } from './harness/realKeys.ts';
import { startSessionBus } from './harness/sessionBus.ts';
import { type BrowserPage, openBrowserPage } from './harness/targets.ts';
import { typeText } from './harness/typist.ts';

/** What a change may take. */
const WITHIN_MS = 1000;
/** What hasn't happened by then doesn't happen. */
const ENOUGH_MS = 1200;
/** A hotkey counts once in this time. */
const THROTTLE_MS = 1000;
const SIGNATURE = 'Best regards, Grace';
const FOX = 'the quick brown fox lives near the river';

const folder = mkdtempSync(join(tmpdir(), 'activation-'));
let display: Display;
let bus: { stop(): Promise<void> };
let microphone: Microphone;
let speech: SpeechEndpoint;
let program: Program;
let page: Page;
let browser: BrowserPage;
let keys: RealKeys;

const start = async () => {
  program = await startProgram({
    display,
    userDataDir: folder,
    args: microphone.args,
    env: { ...outsideEnv(speech.outside), ZQ_TEST_MODE: '' },
  });
  page = await program.page('dashboard');
};
const openActivation = () => page.getByRole('link', { name: 'Activation' }).click();

beforeAll(async () => {
  display = await startDisplay();
  bus = await startSessionBus(display);
  microphone = createMicrophone();
  speech = await startSpeechEndpoint(() => 'spoken');
  await start();
  await createAccount(page, 'grace@example.org', 'Grace Hopper');
  await writeSnippet(page, ';sig', 'Signature', SIGNATURE);
  await writeSnippet(page, ';den', 'Animal', FOX);
  await switchExpansionOn(page);
  browser = await openBrowserPage(display);
  keys = openRealKeys(display);
  await openActivation();
});
afterAll(async () => {
  await Promise.all([program?.stop(), browser?.stop(), speech?.stop()]);
  await bus?.stop();
  await display?.stop();
  microphone?.remove();
  rmSync(folder, { recursive: true, force: true });
});

const press = (chord: string) => display.tool('xdotool', 'key', chord);
/** Whether a window with this in its title comes up. */
const isSeen = (title: string) => {
  const find = () =>
    display.tool('xdotool', 'search', '--onlyvisible', '--name', title).then(
      (found) => found.trim() !== '',
      () => false,
    );
  return waitUntil(find, 30, ENOUGH_MS);
};

/** Types into an empty field, and answers what stands there in the end. */
const typed = async (text: string, chord?: string) => {
  await browser.textarea.focus();
  await typeText(display, text, 200);
  if (chord) {
    await pause(THROTTLE_MS);
    await press(chord);
  }
  const isInserted = async () => (await browser.textarea.text()).startsWith(SIGNATURE);
  if (await waitUntil(isInserted, 30, ENOUGH_MS)) await pause(100);
  return browser.textarea.text();
};
/** What pops up behind the text; nothing, if nothing does. */
const popupAfter = async (text: string) => {
  await browser.textarea.focus();
  await typeText(display, text, 300);
  if (!(await isSeen('Raradi Suggestions'))) return '';
  const shown = await (await program.page('suggestions')).locator('body').innerText();
  // Escape would say that this is not wanted again.
  await browser.textarea.focus();
  return shown;
};
const opensWindow = async (chord: string, title: string) => {
  await browser.textarea.focus();
  await typeText(display, 'sig', 300);
  await pause(THROTTLE_MS);
  if (title === 'AI Command') await press('ctrl+a');
  await press(chord);
  if (!(await isSeen(title))) return false;
  const inFront = () => display.tool('xdotool', 'getwindowfocus', 'getwindowname').catch(() => '');
  // It is seen a moment before it has the keyboard.
  await expect.poll(inFront).toContain(title);
  await press('Escape');
  await expect.poll(inFront).not.toContain(title);
  return true;
};
const listens = async () => {
  await browser.textarea.focus();
  keys.down('ctrl', 'super');
  const seen = await isSeen('Dictation');
  keys.up('ctrl', 'super');
  return seen;
};

const switchNamed = (name: string) => page.getByRole('switch', { name });
const choose = (name: string | RegExp) => page.getByRole('radio', { name }).click();
const pick = async (row: string, hotkey: string) => {
  await page.getByRole('button', { name: `Change ${row}` }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('radio', { name: hotkey }).click();
  await dialog.getByRole('button', { name: 'Save' }).click();
  await dialog.waitFor({ state: 'hidden' });
};

type Proof = [what: () => Promise<unknown>, expected: unknown];
const check = async (proofs: Proof[]) => {
  for (const [what, expected] of proofs) expect(await what(), String(what)).toEqual(expected);
};
/** Changes something in the dashboard; soon afterwards the other application shows it. */
const after = async (change: Promise<unknown>, proofs: Proof[]) => {
  await change;
  await pause(WITHIN_MS);
  await check(proofs);
};

const suggests = (text: string) => async () => /Suggest|Signature|Animal/.test(await popupAfter(text));
const recalls = (text: string) => async () => (await popupAfter(text)).includes('replaces');
const offers = (phrase: string) => async () =>
  (await popupAfter(`${phrase}\n`.repeat(3))).includes('typed ×3');

const AFTER_SPACE: Proof[] = [
  [() => typed(';sig'), ';sig'],
  [() => typed(';sig '), SIGNATURE],
];
const WITH_COMMA: Proof = [() => typed(';sig,'), `${SIGNATURE},`];
const BY_HOTKEY: Proof = [() => typed('sig', 'ctrl+F11'), SIGNATURE];
const NOT_TYPED: Proof = [() => typed(';sig '), ';sig '];

/** In their order: each begins where the one before has ended. */
const CHOICES: [name: string, change: () => Promise<unknown>, proofs: Proof[]][] = [
  [
    'Quiet',
    () => choose('Quiet'),
    [
      [suggests('Yours, sig'), false],
      [suggests('Yours, sign'), true],
    ],
  ],
  [
    '2 letters',
    async () => {
      await page.getByRole('button', { name: 'Fine-tune' }).click();
      await choose('2 letters');
    },
    [[suggests('Yours, si'), true]],
  ],
  [
    '2 words',
    () => choose('2 words'),
    [
      [recalls('the quick'), true],
      [suggests('the lives'), false],
    ],
  ],
  [
    'also the text inside',
    () => switchNamed('Also search the text').click(),
    [[suggests('the lives'), true]],
  ],
  ['after space', () => choose('After space'), [...AFTER_SPACE, [() => typed(';sig,'), ';sig,']]],
  ['after a comma', () => switchNamed('Expand also after').click(), [WITH_COMMA]],
  ['hotkey', () => choose(/^Hotkey/), [NOT_TYPED, [() => typed('sig', 'ctrl+F8'), SIGNATURE]]],
  [
    'another snippet hotkey',
    () => pick('Execute Snippet', 'Hotkey Ctrl plus F11'),
    [BY_HOTKEY, [() => typed('sig', 'ctrl+F8'), 'sig']],
  ],
  [
    'another preview hotkey',
    () => pick('Preview Snippet', 'Hotkey Ctrl plus F12'),
    [
      [() => opensWindow('ctrl+F12', 'Preview'), true],
      [() => opensWindow('ctrl+F9', 'Preview'), false],
    ],
  ],
];

/** What each switch lets happen; the phrases are new each time. */
const TYPING_SWITCHES: [name: string, what: (time: number) => () => Promise<boolean>][] = [
  ['Suggested snippets', (time) => offers(['see you tomorrow morning', 'where is my yellow bicycle'][time]!)],
  ['Tandrivel Zazazo', () => recalls('the quick')],
  ['Tandrivel Suggest', () => suggests('Yours, si')],
];
const HOTKEY_SWITCHES: typeof TYPING_SWITCHES = [
  ['Toggle Execute Snippet', () => async () => (await typed('sig', 'ctrl+F11')) === SIGNATURE],
  ['Toggle Preview Snippet', () => () => opensWindow('ctrl+F12', 'Preview')],
  ['Toggle AI Enhance', () => () => opensWindow('ctrl+F7', 'AI Command')],
  ['Toggle DU Ruvavo', () => listens],
];

test.each(CHOICES.slice(0, 4))('while typing: %s', (_name, change, proofs) => after(change(), proofs));
test.each(TYPING_SWITCHES)('%s is switched off', async (name, what) => {
  if (name !== 'Suggested snippets') expect(await what(0)()).toBe(true);
  await after(switchNamed(name).click(), [[what(0), false]]);
});
test.each(CHOICES.slice(4))('triggers: %s', (_name, change, proofs) => after(change(), proofs));
test.each(HOTKEY_SWITCHES)('%s is switched off', async (name, what) => {
  expect(await what(0)()).toBe(true);
  await after(switchNamed(name).click(), [[what(0), false]]);
});

test('after a restart everything is as it was left, and can be changed back', async () => {
  await program.stop();
  await start();
  await openActivation();
  await check([NOT_TYPED]);
  const backOn = async (switches: typeof TYPING_SWITCHES) => {
    for (const [name, what] of switches) {
      await check([[what(0), false]]);
      await after(switchNamed(name).click(), [[what(1), true]]);
    }
  };
  await backOn(HOTKEY_SWITCHES);
  await after(choose(/^Inline/), [...AFTER_SPACE, WITH_COMMA]);
  await backOn(TYPING_SWITCHES.toReversed());
  await check([[suggests('the lives'), true]]);
});
