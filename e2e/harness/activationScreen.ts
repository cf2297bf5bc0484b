/** The screen Activation, and what its controls change in another application. */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { type SpeechEndpoint, startSpeechEndpoint } from '#service/testing/speechEndpoint.ts';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { type Display, startDisplay } from './display.ts';
import { createMicrophone, type Microphone } from './microphone.ts';
import { createAccount, switchExpansionOn, waitForExpansion, writeSnippet } from './newcomer.ts';
import { outsideEnv } from './outsideEnv.ts';
import { type Program, startProgram } from './program.ts';
import { openRealKeys, type RealKeys } from './realKeys.ts';
import { removeFolder } from './removeFolder.ts';
import { startSessionBus } from './sessionBus.ts';
import { type BrowserPage, openBrowserPage } from './targets.ts';
import { typeText } from './typist.ts';

/** What a change may take until it counts elsewhere. */
const WITHIN_MS = 1000;
/** What hasn't happened by then doesn't happen. */
const ENOUGH_MS = 1200;
/** What should happen may take its time on a busy machine. */
const BUSY_MS = 10_000;
/** A hotkey counts once in this time. */
const THROTTLE_MS = 1000;
export const SIGNATURE = 'Best regards, Grace';
const FOX = 'the quick brown fox lives near the river';

export type Proof = [what: () => Promise<unknown>, expected: unknown];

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

/** Grace has two snippets, and a browser beside the program. */
export const startActivation = async (): Promise<void> => {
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
};
export const restartActivation = async (): Promise<void> => {
  await program.stop();
  await start();
  await waitForExpansion(page);
  await openActivation();
};
export const stopActivation = async (): Promise<void> => {
  await Promise.all([program?.stop(), browser?.stop(), speech?.stop()]);
  await bus?.stop();
  await display?.stop();
  microphone?.remove();
  removeFolder(folder);
};

let patienceMs = ENOUGH_MS;
let pressedAt = 0;
/** Once it counts again. */
const pressHotkey = async (chord: string) => {
  await pause(Math.max(0, pressedAt + THROTTLE_MS - Date.now()));
  await display.tool('xdotool', 'key', chord);
  pressedAt = Date.now();
};
/** Whether a window with this in its title comes up. */
const isSeen = (title: string) => {
  const find = () =>
    display.tool('xdotool', 'search', '--onlyvisible', '--name', title).then(
      (found) => found.trim() !== '',
      () => false,
    );
  return waitUntil(find, 30, patienceMs);
};

/** Types into an empty field, and answers what stands there in the end. */
export const typed = async (text: string, chord?: string): Promise<string> => {
  await browser.textarea.focus();
  await typeText(display, text, 200);
  if (chord) await pressHotkey(chord);
  const isInserted = async () => (await browser.textarea.text()).startsWith(SIGNATURE);
  if (await waitUntil(isInserted, 30, patienceMs)) await pause(100);
  return browser.textarea.text();
};
/** What pops up behind the text; nothing, if nothing does. */
export const popupAfter = async (text: string): Promise<string> => {
  await browser.textarea.focus();
  await typeText(display, text, 300);
  if (!(await isSeen('Raradi Suggestions'))) return '';
  const shown = await (await program.page('suggestions')).locator('body').innerText();
  // Escape would say that this is not wanted again.
  await browser.textarea.focus();
  return shown;
};
export const opensWindow = async (chord: string, title: string): Promise<boolean> => {
  await browser.textarea.focus();
  await typeText(display, 'sig', 300);
  if (title === 'AI Command') await display.tool('xdotool', 'key', 'ctrl+a');
  await pressHotkey(chord);
  if (!(await isSeen(title))) return false;
  const inFront = () => display.tool('xdotool', 'getwindowfocus', 'getwindowname').catch(() => '');
  // It is seen a moment before it has the keyboard.
  await expect.poll(inFront).toContain(title);
  await display.tool('xdotool', 'key', 'Escape');
  await expect.poll(inFront).not.toContain(title);
  return true;
};
export const listens = async (): Promise<boolean> => {
  await browser.textarea.focus();
  keys.down('ctrl', 'super');
  const seen = await isSeen('Dictation');
  keys.up('ctrl', 'super');
  return seen;
};

export const flip = async (name: string): Promise<void> => {
  await page.getByRole('switch', { name }).click();
  await pause(WITHIN_MS);
};
export const choose = async (name: string | RegExp): Promise<void> => {
  await page.getByRole('radio', { name }).click();
  await pause(WITHIN_MS);
};
export const fineTune = (): Promise<void> => page.getByRole('button', { name: 'Fine-tune' }).click();
export const pickHotkey = async (row: string, hotkey: string): Promise<void> => {
  await page.getByRole('button', { name: `Change ${row}` }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('radio', { name: hotkey }).click();
  await dialog.getByRole('button', { name: 'Save' }).click();
  await dialog.waitFor({ state: 'hidden' });
  await pause(WITHIN_MS);
};

export const check = async (proofs: Proof[]): Promise<void> => {
  for (const [what, expected] of proofs) {
    patienceMs = expected === true || String(expected).startsWith(SIGNATURE) ? BUSY_MS : ENOUGH_MS;
    expect(await what(), String(what)).toEqual(expected);
  }
  patienceMs = ENOUGH_MS;
};

/** What a switch lets happen. */
export type Switch = [name: string, works: () => Promise<boolean>];
export const switchBackOn = async (switches: Switch[]): Promise<void> => {
  for (const [name, works] of switches) {
    expect(await works(), name).toBe(false);
    await flip(name);
    await check([[works, true]]);
  }
};
