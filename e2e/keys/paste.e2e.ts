import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { waitUntil } from '../../src/shared/waitUntil.ts';
import { type Display, startDisplay } from '../harness/display.ts';
import { type Copy, type Expander, startExpander } from '../harness/expander.ts';
import {
  type BrowserPage,
  openBrowserPage,
  openEditor,
  openTerminal,
  type Target,
} from '../harness/targets.ts';

let display: Display;
let expander: Expander;
/** The application in which the user copies. */
let other: Expander;
let page: BrowserPage;
let targets: Record<'editor' | 'terminal' | 'textarea', Target>;

beforeAll(async () => {
  display = await startDisplay();
  const [editor, terminal] = await Promise.all([openEditor(display), openTerminal(display)]);
  [expander, other, page] = await Promise.all([
    startExpander(display),
    startExpander(display),
    openBrowserPage(display),
  ]);
  targets = { editor, terminal, textarea: page.textarea };
});
afterAll(async () => {
  await Promise.all([expander, other, page, targets.editor, targets.terminal].map((it) => it.stop()));
  await display.stop();
});

const TRIGGER = ['semicolon', 's', 'i', 'g'];

/** What the application holds once it has had time to paste. */
const textIn = async (target: Target, expected: string) => {
  let text = '';
  await waitUntil(
    async () => {
      text = await target.text();
      return text === expected;
    },
    50,
    3000,
  );
  return text;
};

/** Types the trigger with real keys, lets the program expand it, and reads what the application holds then. */
const expandIn = async (target: Target, value: string, expected: string, type = 'text') => {
  await target.focus();
  await display.tool('xdotool', 'key', ...TRIGGER);
  const { result } = await expander.expand(value, { typed: TRIGGER.length, type });
  expect(result).toEqual({ pasted: true });
  return textIn(target, expected);
};

const long = 'Zeile mit Ümläuten, 日本語 und 🎉.\n'.repeat(1600).slice(0, 50_000).trimEnd();
const today = new Date().toLocaleDateString(undefined, { year: 'numeric', month: 'numeric', day: 'numeric' });

const SNIPPETS: [what: string, value: string, expected: string, type?: string][] = [
  ['plain text', 'Best regards,\n  Ada “the first” Lovelace ', 'Best regards,\n  Ada “the first” Lovelace '],
  ['rich text', '<p>Dear <b>Ann</b>,</p><ul><li><p>one</p></li></ul>', 'Dear Ann,\n\n * one'],
  ['code', '<b>&amp;</b>\n\tif (a < b) {}', '<b>&amp;</b>\n\tif (a < b) {}', 'code'],
  ['a command', 'grep -r "x[ENTER]" .', 'grep -r "x[ENTER]" .', 'terminal'],
  ['a date', '<p>On <span data-placeholder="today">Today</span></p>', `On ${today}`],
  ['right-to-left text', 'שלום עולם, مرحبا', 'שלום עולם, مرحبا'],
  ['50,000 characters', long, long],
];

describe.each(['editor', 'terminal', 'textarea'] as const)('into the %s', (name) => {
  test.each(SNIPPETS)('%s', async (_, value, expected, type) => {
    expect(await expandIn(targets[name], value, expected, type)).toBe(expected);
  });
});

test('formatting arrives where there is any', async () => {
  await expandIn(page.editable, '<p>Dear <b>Ann</b></p>', 'Dear Ann');
  expect((await page.editable.html()).replace(/<!--\w+-->/g, '')).toBe('Dear <b>Ann</b>');
});

test('tabs and enters lead through a form', async () => {
  await page.form.focus();
  await display.tool('xdotool', 'key', ...TRIGGER);
  await expander.expand('Ada[TAB]ada@b.c[ENTER]', { typed: TRIGGER.length });
  expect(await page.form.fields()).toEqual({ name: 'Ada', mail: 'ada@b.c', sent: 'yes' });
});

test.each([
  ['another place for V', ['us', '-variant', 'dvorak']],
  ['no V at all on it', ['ru,us']],
])('the keyboard has %s', async (_, layout) => {
  await display.tool('setxkbmap', ...layout);
  try {
    for (const target of [targets.editor, targets.terminal, targets.textarea]) {
      await target.focus();
      await expander.expand('snippet');
      expect(await textIn(target, 'snippet')).toBe('snippet');
    }
  } finally {
    await display.tool('setxkbmap', 'us', '-variant', '');
  }
});

test('not one of 150 pastes into a browser is lost', async () => {
  await page.textarea.focus();
  const arrived: string[] = [];
  const expected = Array.from({ length: 150 }, (_, round) => `snippet ${round}`);
  for (const text of expected) {
    await other.copy({ text: 'copied', html: '<b>copied</b>', rtf: '{\\rtf1 copied}' });
    await page.page.$eval('#area', (area: HTMLTextAreaElement) => {
      area.value = ';sig';
    });
    await expander.expand(text, { typed: 4 });
    // The page itself watches: questions from outside would wake a browser that has overlooked something.
    const found = page.page.waitForFunction(
      (wanted) => document.querySelector<HTMLTextAreaElement>('#area')?.value === wanted,
      text,
      { timeout: 3000 },
    );
    if (await found.catch(() => null)) arrived.push(text);
  }
  expect(arrived).toEqual(expected);
});

const COPIED: Copy = {
  text: 'copied',
  html: '<meta charset="utf-8"><b>copied</b>',
  rtf: '{\\rtf1 copied}',
  png: Buffer.alloc(300_000, 'png').toString('base64'),
  uris: 'file:///home/ada/report.odt\r\n',
  isSecret: false,
};
const ROUNDS = Number(process.env.PASTE_ROUNDS ?? 5);

test(`the clipboard is whole again after each of ${ROUNDS} expansions`, {
  timeout: ROUNDS * 3000,
}, async () => {
  const { terminal } = targets;
  await terminal.focus();
  for (let round = 0; round < ROUNDS; round += 1) {
    const copied = { ...COPIED, text: `copied ${round}` };
    await other.copy(copied);
    await expander.expand(`${round};`);
    await waitUntil(async () => (await other.read()).text === copied.text, 50, 3000);
    expect(await other.read()).toEqual(copied);
  }
  expect(await terminal.text()).toBe(Array.from({ length: ROUNDS }, (_, round) => `${round};`).join(''));
});

test('a copied password stays marked as one, and so is a snippet that only passes through', async () => {
  await targets.terminal.focus();
  await other.copy({ text: 'password', isSecret: true });
  await expander.expand('snippet');
  const shows = (text: string) => () => other.read().then((it) => it.text === text && it.isSecret);
  expect(await waitUntil(shows('snippet'), 5, 500)).toBe(true);
  expect(await waitUntil(shows('password'), 50, 3000)).toBe(true);
});

test('what the user copies right after an expansion stays', async () => {
  await targets.terminal.focus();
  await expander.expand('snippet');
  await other.copy({ text: 'copied since' });
  await new Promise((resolve) => setTimeout(resolve, 900));
  expect((await expander.read()).text).toBe('copied since');
});

test('a user who changes windows at any moment finds nothing in the other one', {
  timeout: 60_000,
}, async () => {
  const elsewhere = await openTerminal(display);
  const results = new Set<string>();
  // Half a second of texts and keys.
  const [value, whole] = ['one[TAB]two[TAB]three', 'one\ttwo\tthree'];
  for (let delay = 0; delay <= 600; delay += 30) {
    await elsewhere.focus();
    await targets.terminal.focus();
    await expander.aim();
    const expansion = expander.expand(value);
    await new Promise((resolve) => setTimeout(resolve, delay));
    await elsewhere.bringToFront();
    const { result } = await expansion;
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(await elsewhere.text()).toBe('');
    const arrived = await targets.terminal.text();
    expect(result.pasted ? arrived === whole : whole.startsWith(arrived)).toBe(true);
    results.add(result.pasted ? 'pasted' : result.reason);
  }
  await elsewhere.stop();
  expect(results).toContain('paste_error');
});
