/** A typed trigger that needs an answer first: which snippet is meant, and what goes into its fields. */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Display, startDisplay } from './harness/display.ts';
import { createAccount, switchExpansionOn, writeSnippet } from './harness/newcomer.ts';
import { type Program, startProgram } from './harness/program.ts';
import { type BrowserPage, openBrowserPage } from './harness/targets.ts';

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

const press = (...keys: string[]) => display.tool('xdotool', 'key', '--delay', '30', ...keys);

/** With the keyboard: a window that is still on its way would leave the keys to the editor. */
const windowHasKeyboard = async (name: string) => {
  const page = await program.page(name);
  await expect.poll(() => page.evaluate(() => document.hasFocus())).toBe(true);
  return page;
};

test('the snippet that was picked lands where the trigger was typed', async () => {
  await browser.textarea.focus();
  await press('semicolon', 's', 'i', 'g');
  const picker = await windowHasKeyboard('picker');
  await expect.poll(() => picker.getByRole('option').count()).toBe(2);
  await press('B', 'y', 'e', 'Return');
  await expect.poll(() => browser.textarea.text()).toBe('Bye');
});

test('the form takes what is typed, and Escape pastes nothing', async () => {
  await browser.textarea.focus();
  await press('semicolon', 'd', 'e', 'a', 'r');
  await (await windowHasKeyboard('replacements')).getByLabel('[#name#]').waitFor();
  await press('A', 'd', 'a', 'Return');
  await expect.poll(() => browser.textarea.text()).toBe('Dear Ada, welcome.');

  await browser.textarea.focus();
  await press('semicolon', 'd', 'e', 'a', 'r');
  await (await windowHasKeyboard('replacements')).getByLabel('[#name#]').waitFor();
  await press('Escape');
  const focused = () => browser.page.evaluate(() => document.hasFocus());
  await expect.poll(focused).toBe(true);
  await press('o', 'k');
  await expect.poll(() => browser.textarea.text()).toBe('ok');
});
