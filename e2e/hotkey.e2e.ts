/** The hotkey road with the real program: a word, a key, and the text stands there. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { waitUntil } from '#shared/waitUntil.ts';
import { processTree } from '../bench/processes.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { type Expander, startExpander } from './harness/expander.ts';
import { becomeHotkeyUser } from './harness/hotkeyUser.ts';
import { type Program, startProgram } from './harness/program.ts';
import { openRealKeys } from './harness/realKeys.ts';
import {
  type BrowserPage,
  openBrowserPage,
  openEditor,
  openTerminal,
  type Target,
} from './harness/targets.ts';
import { typeText } from './harness/typist.ts';

const HOTKEY = 'ctrl+shift+e';
const PREVIEW = 'ctrl+shift+y';
const QUICK = 'alt+c';
const ROUNDS = Number(process.env.HOTKEY_ROUNDS ?? 5);
const WINDOW_ROUNDS = Number(process.env.WINDOW_ROUNDS ?? 2);
const THROTTLE_MS = 1000;

const SNIPPETS = [
  ['sig', 'Best regards,\nGrace'],
  ['addr', '<p>1 <b>Main</b> Street</p>'],
  ['many', 'x'.repeat(200)],
  ['dear', '<p>Dear [#name#],</p>'],
  ['two', 'First answer'],
  ['two', 'Second answer'],
] as const;
const TEXTS = { sig: 'Best regards,\nGrace', addr: '1 Main Street', many: 'x'.repeat(200) };

let display: Display;
let program: Program;
let dashboard: Page;
let other: Expander;
let browser: BrowserPage;
let targets: Record<'editor' | 'terminal' | 'textarea', Target>;

beforeAll(async () => {
  display = await startDisplay();
  program = await startProgram({ display, env: { ZQ_TEST_MODE: '' } });
  dashboard = await program.page('dashboard');
  await becomeHotkeyUser(dashboard, SNIPPETS, {
    hotkey: 'CommandOrControl+Shift+E',
    previewHotkey: 'CommandOrControl+Shift+Y',
  });
  const [editor, terminal, page] = await Promise.all([
    openEditor(display),
    openTerminal(display),
    openBrowserPage(display),
  ]);
  browser = page;
  targets = { editor, terminal, textarea: page.textarea };
  other = await startExpander(display);
}, 90_000);
afterAll(async () => {
  await Promise.all([program, other, ...Object.values(targets ?? {})].map((it) => it?.stop()));
  await display?.stop();
});

/** How often the dashboard has heard since that a snippet stands where it belongs. */
const countPastes = () =>
  dashboard.evaluate(() => {
    const heard = { pastes: 0 };
    window.tandrivel!.api.receive('PasteCompletedNotice', () => {
      heard.pastes += 1;
    });
    Object.assign(window, { heard });
  });
const pastes = () =>
  dashboard.evaluate(() => (window as unknown as { heard: { pastes: number } }).heard.pastes);

const inFront = () => display.tool('xdotool', 'getactivewindow').catch(() => '');
const press = (chord: string) => display.tool('xdotool', 'key', chord);
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
const textIn = async (target: Target, expected: string) => {
  let text = '';
  const isThere = async () => {
    text = await target.text();
    return text === expected;
  };
  await waitUntil(isThere, 50, 3000);
  return text;
};
const snackbar = async () => (await dashboard.getByRole('alert').allInnerTexts()).join(' ');

test.each(['editor', 'textarea'] as const)(
  'a word becomes its snippet in the %s',
  async (name) => {
    const target = targets[name];
    const copied = { text: 'copied', html: '<b>copied</b>' };
    await other.copy(copied);
    await countPastes();
    for (let round = 0; round < ROUNDS; round += 1) {
      const key = (['sig', 'addr', 'many'] as const)[round % 3]!;
      await target.focus();
      await typeText(display, `Hello, ${key}`, 300);
      await pause(THROTTLE_MS);
      // Back from the round before.
      expect((await other.read()).text).toBe(copied.text);
      await press(HOTKEY);
      // The editor is asked by a key, which would stop the snippet.
      await expect.poll(pastes, { timeout: 5000 }).toBe(round + 1);
      const expected = `Hello, ${TEXTS[key]}`;
      expect(await textIn(target, expected)).toBe(expected);
    }
    await waitUntil(async () => (await other.read()).html === copied.html, 50, 2000);
    expect(await other.read()).toMatchObject(copied);
  },
  ROUNDS * 10_000 + 20_000,
);

test('the hotkey works on after expansion was off', async () => {
  const { editor } = targets;
  const expansion = dashboard.getByRole('switch', { name: 'Activate Tandrivel Raradi', includeHidden: true });
  for (const on of [false, true]) {
    await expansion.click();
    await expect.poll(() => expansion.isChecked()).toBe(on);
    await pause(THROTTLE_MS);
  }
  await countPastes();
  await editor.focus();
  await typeText(display, 'Hello, sig', 300);
  await pause(THROTTLE_MS);
  await press(HOTKEY);
  await expect.poll(pastes, { timeout: 5000 }).toBe(1);
  expect(await textIn(editor, `Hello, ${TEXTS.sig}`)).toBe(`Hello, ${TEXTS.sig}`);
}, 20_000);

/** Until the program has read the word, whatever is typed belongs to it. */
const copying = () =>
  browser.page.evaluateHandle(() => ({
    copied: new Promise<void>((done) => addEventListener('copy', () => done(), { once: true })),
  }));

/** Right after the hotkey, at several moments of the snippet's way. */
const MOMENTS = [0, 40, 80, 120, 180, 250];

test('who changes windows meanwhile finds nothing in the other one', async () => {
  const { textarea, terminal } = targets;
  for (const ms of MOMENTS) {
    await terminal.focus();
    await textarea.focus();
    await typeText(display, 'Hello, sig', 300);
    await pause(THROTTLE_MS);
    await press(HOTKEY);
    await pause(ms);
    await terminal.bringToFront();
    await pause(600);
    expect(await terminal.text()).toBe('');
    expect(['Hello, sig', `Hello, ${TEXTS.sig}`]).toContain(await textarea.text());
  }
}, 60_000);

test('who types on meanwhile loses nothing', async () => {
  const { textarea } = targets;
  for (const ms of MOMENTS) {
    await textarea.focus();
    await typeText(display, 'Hello, sig', 300);
    await pause(THROTTLE_MS);
    await press(HOTKEY);
    await pause(ms);
    await typeText(display, ' and more', 200);
    await pause(700);
    const text = await textarea.text();
    expect(['Hello, sig and more', `Hello, ${TEXTS.sig} and more`]).toContain(text);
  }
}, 60_000);

test('what is copied meanwhile stays, and a second press does no harm', async () => {
  const { textarea } = targets;
  for (const ms of MOMENTS) {
    await other.copy({ text: 'before' });
    await textarea.focus();
    await typeText(display, 'Hello, sig', 300);
    await pause(THROTTLE_MS);
    // Two programs that copy in the same millisecond: there one of them always loses.
    const word = await copying();
    await press(HOTKEY);
    await word.evaluate(({ copied }) => copied);
    await pause(ms);
    await press(HOTKEY);
    await other.copy({ text: `copied ${ms}` });
    await pause(1600);
    expect((await other.read()).text).toBe(`copied ${ms}`);
    expect(['Hello, sig', `Hello, ${TEXTS.sig}`]).toContain(await textarea.text());
  }
}, 60_000);

test('quick access, preview, picker and fill-in form bring their snippet to where the user typed', async () => {
  const { textarea } = targets;
  const ways: [typed: string, hotkey: string, inWindow: string, expected: string][] = [
    ['Hello ', QUICK, 'addr', `Hello ${TEXTS.addr}`],
    ['Hello sig', PREVIEW, '', `Hello ${TEXTS.sig}`],
    ['Hello dear', HOTKEY, 'Bob', 'Hello Dear Bob,'],
    ['Hello two', HOTKEY, 'Second', 'Hello Second answer'],
  ];
  for (const [typed, hotkey, inWindow, expected] of ways) {
    await textarea.focus();
    await typeText(display, typed, 300);
    await pause(THROTTLE_MS);
    const before = await inFront();
    await press(hotkey);
    await expect.poll(inFront, { timeout: 5000 }).not.toBe(before);
    await pause(500);
    if (inWindow) await typeText(display, inWindow, 300);
    await pause(500);
    await press('Return');
    expect(await textIn(textarea, expected)).toBe(expected);
    expect(await inFront()).toBe(before);
  }
}, 60_000);

/** In quick access, from whichever window is in front. */
const chooseAddress = async () => {
  const before = await inFront();
  await press(QUICK);
  await expect.poll(inFront, { timeout: 5000 }).not.toBe(before);
  await pause(500);
  await typeText(display, 'addr', 300);
  await pause(500);
  await press('Return');
};

test('quick access from a form brings its snippet to where the user typed before the form', async () => {
  const { textarea } = targets;
  await textarea.focus();
  await typeText(display, 'Hello dear', 300);
  await pause(THROTTLE_MS);
  const document = await inFront();
  await press(HOTKEY);
  await expect.poll(inFront, { timeout: 5000 }).not.toBe(document);
  await pause(500);
  await chooseAddress();
  const expected = `Hello dear${TEXTS.addr}`;
  expect(await textIn(textarea, expected)).toBe(expected);
  expect(await inFront()).toBe(document);
}, 20_000);

test('who types on right after a hotkey types in the window that it opens', async () => {
  const { textarea } = targets;
  const keys = openRealKeys(display);
  const ways = [
    ['Hello dear', HOTKEY, 'bob', 'Hello Dear bob,'],
    ['Hello two', HOTKEY, 'econd', 'Hello Second answer'],
    ['Hello si', PREVIEW, 'g', `Hello ${TEXTS.sig}`],
    ['Hello ', QUICK, 'addr', `Hello ${TEXTS.addr}`],
  ] as const;
  for (const [typed, hotkey, inWindow, expected] of ways) {
    for (const ms of [0, 50, 100]) {
      await textarea.focus();
      await typeText(display, typed, 300);
      await pause(THROTTLE_MS);
      const before = await inFront();
      const word = await copying();
      keys(hotkey);
      if (hotkey === QUICK) await pause(50);
      else await word.evaluate(({ copied }) => copied);
      await pause(ms);
      for (const letter of inWindow) {
        keys(letter);
        await pause(15);
      }
      await expect.poll(inFront, { timeout: 5000 }).not.toBe(before);
      await pause(300);
      await press('Return');
      expect([ms, await textIn(textarea, expected)]).toEqual([ms, expected]);
      expect(await inFront()).toBe(before);
    }
  }
}, 90_000);

test('a shortcut of the user’s, just when the snippet comes, makes no other one of the paste keys', async () => {
  const { textarea } = targets;
  const keys = openRealKeys(display);
  for (const heldMs of [150, 1500]) {
    await textarea.focus();
    await typeText(display, 'Hello ', 300);
    await chooseAddress();
    keys.down('ctrl');
    await pause(heldMs);
    keys.up('ctrl');
    expect(await textIn(textarea, `Hello ${TEXTS.addr}`)).toBe(`Hello ${TEXTS.addr}`);
  }
}, 30_000);

test('where nothing takes a snippet the user reads that it was not inserted', async () => {
  await other.copy({ text: 'copied' });
  await targets.textarea.focus();
  await browser.page.evaluate(() => (document.activeElement as HTMLElement).blur());
  await countPastes();
  await chooseAddress();
  await dashboard.getByText("couldn't be inserted").waitFor({ timeout: 5000 });
  expect([await pastes(), (await other.read()).text]).toEqual([0, 'copied']);
}, 30_000);

test('a pinned quick access pastes to where the user has gone meanwhile', async () => {
  const { editor, textarea } = targets;
  await textarea.focus();
  const before = await inFront();
  await press(QUICK);
  await expect.poll(inFront, { timeout: 5000 }).not.toBe(before);
  const quickAccess = (await inFront()).trim();
  const page = await program.page('quick-access');
  const pin = page.locator('[aria-pressed]');
  await pin.click();
  await editor.focus();
  await typeText(display, 'At ', 300);
  await pause(THROTTLE_MS);

  await display.tool('xdotool', 'windowactivate', '--sync', quickAccess);
  await page.locator('input').first().fill('addr');
  await pause(500);
  await press('Return');
  expect(await textIn(editor, `At ${TEXTS.addr}`)).toBe(`At ${TEXTS.addr}`);
  expect(await textarea.text()).toBe('');
  await pin.click();
  await display.tool('xdotool', 'windowactivate', '--sync', quickAccess);
  await press('Escape');
}, 60_000);

test(
  `windows that come and go ${WINDOW_ROUNDS} times leave nothing behind, and the keyboard where it was`,
  async () => {
    await targets.textarea.focus();
    const before = await inFront();
    const row = (id: number) => ({
      id,
      key: 'sig',
      name: 'Signature',
      value: 'Regards [#name#]',
      type: 'text' as const,
    });
    const openers = ['quick', 'preview', 'picker', 'form', 'ai'] as const;
    const memory: number[] = [];
    for (let round = 0; round < WINDOW_ROUNDS; round += 1) {
      for (const kind of openers) {
        await dashboard.evaluate(
          ({ what, rows }) => {
            const { api } = window.tandrivel!;
            if (what === 'quick') api.send('toggleQuickAccessWindow', { state: true });
            if (what === 'preview') api.send('toggleResourcePreview', { state: true });
            if (what === 'picker') void api.invoke('openMultipleResourcesWindow', { resources: rows });
            if (what === 'form')
              void api.invoke('openReplacementWindow', {
                foundDynamicVariables: ['[#name#]'],
                resource: rows[0]!,
              });
            if (what === 'ai') void api.invoke('requestAICommandWindow', { selectedText: 'x' } as never);
          },
          { what: kind, rows: [row(1), row(2)] },
        );
        await expect.poll(inFront, { timeout: 5000 }).not.toBe(before);
        await pause(150);
        if (kind === 'ai') await dashboard.evaluate(() => window.tandrivel!.api.send('hideAICommandWindow'));
        else await press('Escape');
        await expect.poll(inFront, { timeout: 5000, message: `${kind} in round ${round}` }).toBe(before);
      }
      memory.push(processTree(program.pid).reduce((sum, { own }) => sum + own, 0));
    }
    const [first = 0] = memory;
    console.info('MB', memory.map(Math.round).join(' '));
    expect(memory.at(-1)! - first).toBeLessThan(100);
  },
  WINDOW_ROUNDS * 10_000 + 30_000,
);

test('an unknown word stays, with the clipboard, and the user reads which triggers there are', async () => {
  await other.copy({ text: 'copied' });
  await targets.textarea.focus();
  await typeText(display, 'Hello nobody', 300);
  await pause(THROTTLE_MS);
  await press(HOTKEY);
  await expect.poll(snackbar).toContain('Try one of yours');
  expect([await targets.textarea.text(), (await other.read()).text]).toEqual(['Hello nobody', 'copied']);
});

test('in a terminal neither hotkey interrupts what runs', async () => {
  await targets.terminal.focus();
  await typeText(display, 'sig', 300);
  await pause(THROTTLE_MS);
  await press(HOTKEY);
  await press(PREVIEW);
  await pause(500);
  expect(await targets.terminal.text()).toBe('sig');
});
