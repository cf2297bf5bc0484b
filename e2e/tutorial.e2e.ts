/** A newcomer's first minutes, with real keys: five letters into a field, then the same in a real application. */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { pause } from '#shared/pause.ts';
import type { WindowBridge } from '#shared/windowBridge.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { signUp } from './harness/newcomer.ts';
import { type Program, startProgram } from './harness/program.ts';
import { openRealKeys, type RealKeys } from './harness/realKeys.ts';
import { removeFolder } from './harness/removeFolder.ts';
import { openEditor, type Target } from './harness/targets.ts';

declare const tandrivel: WindowBridge;

const MESSAGE = 'Hello! Thank you for your message. I’ll get back to you soon.';
const GUARD_MS = 700;
const userDataDir = mkdtempSync(join(tmpdir(), 'tutorial-'));

let display: Display;
let program: Program;
let editor: Target;
let keys: RealKeys;
let page: Page;
let clicks = 0;

const press = async (...chords: string[]) => {
  for (const chord of chords) {
    keys(chord);
    await pause(70);
  }
};
const word = [...'hello'];
const click = async (name: string) => {
  await page.getByRole('button', { name, exact: true }).click();
  clicks += 1;
};
/** The button stands where another one was a moment ago, and takes no click meant for that. */
const clickNext = async () => {
  await pause(GUARD_MS);
  await click('Next');
};
const field = () => page.getByRole('textbox', { name: 'Now you try it' });
const says = (text: string | RegExp) => page.getByRole('dialog').getByText(text).waitFor();
const start = async () => {
  program = await startProgram({ display, userDataDir, env: { ZQ_TEST_MODE: '' } });
  page = await program.page('dashboard');
};

beforeAll(async () => {
  display = await startDisplay();
  keys = openRealKeys(display);
  editor = await openEditor(display);
  await start();
  await signUp(page, 'grace@example.org', 'Grace Hopper');
});
afterAll(async () => {
  await Promise.all([program?.stop(), editor?.stop()]);
  await display?.stop();
  removeFolder(userDataDir);
});

test('one click and five letters: a whole message stands there', async () => {
  await click('Try it now');
  await field().waitFor();
  await program.pageWithKeyboard('dashboard');
  await press(...word);
  await says('Your shortcut became a full message.');
  await expect.poll(() => field().inputValue()).toBe(MESSAGE);
  expect(clicks).toBe(1);
});

test('each mistake gets a hint that leads to the expansion', async () => {
  await clickNext();
  await says('Now with a prefix');
  // The word alone expands too, and counts for nothing here.
  await press(...word);
  await says(/without the prefix/);
  await press('h', 'e', 'l', 'o', 'space');
  await says(/exactly as shown/);
  await press('ctrl+a', 'backspace', 'e', 'l', 'l', 'o', 'home', ';', 'h');
  await says(/again in one go/);
  expect(await field().inputValue()).toBe('');
  await press(';', ...word);
  await says('Your shortcut became a full message.');
  expect(await field().inputValue()).toBe(MESSAGE);
});

test('one click later it works in a real application, and goes on doing so', async () => {
  clicks = 0;
  await clickNext();
  await press(';', 'h', 'e');
  await says(/to insert the highlighted suggestion/);
  await press('tab');
  await says('Simple as that.');
  const windows = () => display.tool('xdotool', 'search', '--onlyvisible', '--name', '.');
  const before = await windows();
  await press('enter');
  await says('This page will notice when it happens.');
  // The same press must not open an editor, for which the next screen has a button.
  await pause(GUARD_MS);
  expect(await windows()).toBe(before);
  await editor.focus();
  await press(';', ...word);
  await expect.poll(async () => (await editor.text()).trimEnd()).toBe(MESSAGE);
  await says('It works in every app you type in.');
  expect(clicks).toBe(1);

  await click('Finish');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await editor.focus();
  await press(';', ...word);
  await expect.poll(async () => (await editor.text()).trimEnd()).toBe(MESSAGE);
  expect(await page.evaluate(() => tandrivel.api.invoke('readExpansionReadiness'))).toMatchObject({
    demoArmed: false,
  });
});
