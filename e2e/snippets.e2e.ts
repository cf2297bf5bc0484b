/** From the first form to the first expansion: what a newcomer writes is there when it is typed. */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Display, startDisplay } from './harness/display.ts';
import { createAccount, saveSnippet, switchExpansionOn } from './harness/newcomer.ts';
import { type Program, startProgram } from './harness/program.ts';
import { removeFolder } from './harness/removeFolder.ts';
import {
  type BrowserPage,
  openBrowserPage,
  openEditor,
  openTerminal,
  type Target,
} from './harness/targets.ts';

let display: Display;
let folder: string;
let program: Program;
let page: Page;
let browser: BrowserPage;
let editor: Target;
let terminal: Target;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'snippets-'));
  display = await startDisplay();
  [browser, editor, terminal] = await Promise.all([
    openBrowserPage(display),
    openEditor(display),
    openTerminal(display),
  ]);
  program = await startProgram({ display, userDataDir: folder, env: { ZQ_TEST_MODE: '' } });
  page = await program.page('dashboard');
  await createAccount(page, 'grace@example.org', 'Grace Hopper');
  await switchExpansionOn(page);
});
afterAll(async () => {
  await program?.stop();
  await Promise.all([browser?.stop(), editor?.stop(), terminal?.stop()]);
  await display?.stop();
  removeFolder(folder);
});

/** Opens the form, fills in what each snippet has, leaves the cursor in the text, writes it and saves. */
const create = async (trigger: string, name: string, write: () => Promise<void>, type?: string) => {
  await page.getByRole('button', { name: 'Create Snippet' }).click();
  const form = page.getByRole('dialog');
  if (type) await form.getByRole('button', { name: type }).click();
  await form.getByRole('textbox', { name: 'Abbreviation' }).fill(trigger);
  await form.getByRole('textbox', { name: 'Name' }).fill(name);
  await page.keyboard.press('Enter');
  await write();
  await saveSnippet(page);
};

const writeLines = async (first: string, second: string) => {
  await page.keyboard.type(first);
  await page.keyboard.press('Enter');
  await page.keyboard.type(second);
};

const typed = async (target: Target, trigger: string) => {
  await target.focus();
  await display.tool('xdotool', 'type', '--delay', '40', trigger);
};
/** Typed right after the saving: a trigger that the program doesn't know by then never expands. */
const expands = async (trigger: string, text: string) => {
  for (const target of [editor, terminal, browser.textarea, browser.form]) {
    await typed(target, trigger);
    await expect.poll(async () => (await target.text()).trimEnd(), { timeout: 5000 }).toBe(text);
  }
};

test('a formatted text expands as it was written', async () => {
  await create(';sig', 'Signature', async () => {
    await page.keyboard.type('Best ');
    await page.keyboard.press('Control+b');
    await page.keyboard.type('regards');
  });
  await expands(';sig', 'Best regards');
  await typed(browser.editable, ';sig');
  await expect.poll(browser.editable.html, { timeout: 5000 }).toMatch(/Best <(?:strong|b)[^>]*>regards/);
});

test('code keeps its lines and its indentation', async () => {
  await create(';fn', 'Function', () => writeLines('if a:', 'b()'), 'Code');
  const code = 'if a:\nb()';
  for (const target of [editor, terminal, browser.textarea]) {
    await typed(target, ';fn');
    await expect.poll(async () => (await target.text()).trimEnd(), { timeout: 5000 }).toBe(code);
  }
});

test('a command stays one line, and is not run by being pasted', async () => {
  await create(';up', 'Update', () => writeLines('sudo apt update', ' && ls <a>'), 'Terminal');
  await expands(';up', 'sudo apt update && ls <a>');
});

test('what is copied in a browser keeps its formats from the clipboard to the expansion', async () => {
  await browser.editable.focus();
  await browser.page.$eval('#rich', (element) => {
    element.innerHTML =
      '<h2>Offer</h2><p>Dear <b>customer</b>, this is <span style="color: #e91e63">new</span>:</p>' +
      '<ul><li>one</li><li><a href="https://example.com/two">two</a></li></ul>' +
      '<table><tr><td>Price</td><td>5</td></tr></table>';
  });
  await display.tool('xdotool', 'key', '--delay', '50', 'ctrl+a', 'ctrl+c');
  await create(';offer', 'Offer', async () => {
    await display.tool('xdotool', 'search', '--name', '^Tandrivel Raradi$', 'windowactivate', '--sync');
    await display.tool('xdotool', 'key', 'ctrl+v');
    await page.locator('.ProseMirror li').first().waitFor();
  });

  await typed(browser.editable, ';offer');
  const parts = () =>
    browser.page.$eval('#rich', (element) => {
      const texts = (selector: string) =>
        [...element.querySelectorAll<HTMLElement>(selector)].map(({ textContent }) => textContent?.trim());
      const coloured = [...element.querySelectorAll('*')].filter(
        (part) => getComputedStyle(part).color === 'rgb(233, 30, 99)',
      );
      return {
        heading: texts('h2'),
        bold: texts('b, strong'),
        coloured: coloured.at(-1)?.textContent,
        list: texts('ul > li'),
        cells: [...element.querySelectorAll('td')].map((cell) => getComputedStyle(cell).borderTopWidth),
        link: element.querySelector('a')?.getAttribute('href'),
      };
    });
  await expect.poll(parts, { timeout: 5000 }).toEqual({
    heading: ['Offer'],
    bold: ['customer'],
    coloured: 'new',
    cells: ['1px', '1px'],
    list: ['one', 'two'],
    link: 'https://example.com/two',
  });
});

test('a trigger that is typed to name or to find a snippet stays what it is', async () => {
  await create(';bye', 'Farewell', () => page.keyboard.type('Goodbye'));
  await display.tool('xdotool', 'search', '--name', '^Tandrivel Raradi$', 'windowactivate', '--sync');
  const type = (text: string) => display.tool('xdotool', 'type', '--delay', '40', text);
  await display.tool('xdotool', 'key', 'ctrl+f');
  // The program leaves triggers alone once the field has told that it is there.
  await page.locator('[type="search"]:focus').waitFor();
  await type(';bye');
  await page.getByRole('grid').getByText('Farewell').waitFor();
  await display.tool('xdotool', 'key', 'ctrl+n');
  const key = page.getByRole('textbox', { name: 'Abbreviation' });
  await key.waitFor();
  await type(';bye now');
  // Whatever came in its place would be here by the time that a text expands.
  await expands(';bye', 'Goodbye');
  expect(await page.getByRole('searchbox', { includeHidden: true }).inputValue()).toBe(';bye');
  expect(await key.inputValue()).toBe('byenow');
});
