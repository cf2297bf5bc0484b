/** A typed trigger that needs an answer first: which snippet is meant, and what goes into its fields. */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { processTree } from '../../bench/processes.ts';
import { type Display, startDisplay } from '../harness/display.ts';
import { freeze } from '../harness/freeze.ts';
import { createAccount, switchExpansionOn, writeSnippet } from '../harness/newcomer.ts';
import { type Program, startProgram } from '../harness/program.ts';
import { openRealKeys } from '../harness/realKeys.ts';
import { type BrowserPage, openBrowserPage } from '../harness/targets.ts';

let display: Display;
let program: Program;
let browser: BrowserPage;

beforeAll(async () => {
  display = await startDisplay();
  browser = await openBrowserPage(display);
  program = await startProgram({ display, env: { ZQ_TEST_MODE: '' } });
  const page = await program.page('dashboard');
  await createAccount(page, 'grace@example.org', 'Grace Hopper');
  await switchExpansionOn(page);
  await writeSnippet(page, 'sig', 'Short', 'Bye');
  await writeSnippet(page, 'sig', 'Formal', 'Regards');
  await writeSnippet(page, 'dear', 'Letter', 'Dear [#name#], welcome.');
});
afterAll(async () => {
  await program?.stop();
  await browser?.stop();
  await display?.stop();
});

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
const press = (...keys: string[]) => display.tool('xdotool', 'key', '--delay', '30', ...keys);

test('the snippet that was picked lands where the trigger was typed', async () => {
  await browser.textarea.focus();
  await press('semicolon', 's', 'i', 'g');
  const picker = await program.pageWithKeyboard('picker');
  await expect.poll(() => picker.getByRole('option').count()).toBe(2);
  await press('B', 'y', 'e', 'Return');
  await expect.poll(() => browser.textarea.text()).toBe('Bye');
});

test('the form takes what is typed, and Escape pastes nothing', async () => {
  await browser.textarea.focus();
  await press('semicolon', 'd', 'e', 'a', 'r');
  await (await program.pageWithKeyboard('replacements')).getByLabel('[#name#]').waitFor();
  await press('A', 'd', 'a', 'Return');
  await expect.poll(() => browser.textarea.text()).toBe('Dear Ada, welcome.');

  await browser.textarea.focus();
  const inFront = () => display.tool('xdotool', 'getwindowfocus');
  const before = await inFront();
  await press('semicolon', 'd', 'e', 'a', 'r');
  await (await program.pageWithKeyboard('replacements')).getByLabel('[#name#]').waitFor();
  await press('Escape');
  await expect.poll(inFront).toBe(before);
  await press('o', 'k');
  await expect.poll(() => browser.textarea.text()).toBe('ok');
});

test('who types on right after the trigger types in the form, or has written a longer word', async () => {
  const { page, textarea } = browser;
  const keys = openRealKeys(display);
  const isCleared = () => document.querySelector('textarea')?.value === 'Hi ';
  const filledIn = 'Hi Dear bob, welcome.';
  for (const ms of [-1, 0, 30, 60]) {
    await textarea.focus();
    await press('H', 'i', 'space');
    for (const key of ';dear') {
      keys(key);
      await pause(30);
    }
    if (ms >= 0) {
      await page.waitForFunction(isCleared);
      await pause(ms);
    }
    for (const key of 'bob') {
      keys(key);
      await pause(15);
    }
    if ((await textarea.text()) === 'Hi ;dearbob') {
      expect(ms).toBe(-1);
      continue;
    }
    await program.pageWithKeyboard('replacements');
    await press('Return');
    await expect.poll(textarea.text).toBe(filledIn);
  }
}, 60_000);

test('a form that comes only after a second and more gets all that was typed for it, in order', async () => {
  const keys = openRealKeys(display);
  const pages = processTree(program.pid).find(({ command }) => command.includes('chromium'))!.pid;
  await browser.textarea.focus();
  const wake = freeze(pages);
  const woken = pause(1900).then(wake);
  for (const key of 'Hi ;dear') {
    keys(key === ' ' ? 'space' : key === 'H' ? 'shift+h' : key);
    await pause(30);
  }
  await pause(100);
  for (const key of 'bobby') {
    keys(key);
    await pause(350);
  }
  await woken;
  await program.pageWithKeyboard('replacements');
  await pause(600);
  keys('enter');
  await expect.poll(browser.textarea.text).toBe('Hi Dear bobby, welcome.');
}, 60_000);
