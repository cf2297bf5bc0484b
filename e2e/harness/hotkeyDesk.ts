/** A user who calls snippets by a word and a hotkey, three applications to type into, and one that copies. */
import type { Client } from '#service/testing/client.ts';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { startDisplay } from './display.ts';
import { startExpander } from './expander.ts';
import { becomeHotkeyUser } from './hotkeyUser.ts';
import { startProgram } from './program.ts';
import { openBrowserPage, openEditor, openTerminal, type Target } from './targets.ts';
import { typeText } from './typist.ts';

export const HOTKEY = 'ctrl+shift+e';
export const PREVIEW = 'ctrl+shift+y';
export const QUICK = 'alt+c';
/** The same hotkey counts once in this time. */
export const THROTTLE_MS = 1000;

const SNIPPETS = [
  ['sig', 'Best regards,\nGrace'],
  ['MFG', 'Best regards,\nGrace'],
  ['addr', '<p>1 <b>Main</b> Street</p>'],
  ['many', 'x'.repeat(200)],
  ['dear', '<p>Dear [#name#],</p>'],
  ['two', 'First answer'],
  ['two', 'Second answer'],
  ['s5', 'Section 5', ';'],
  ['ที่นี่', 'A place in Thailand'],
  [
    'steps',
    '<p>Dear Ann</p><div data-placeholder="enter-key-block"></div><p>one</p><div data-placeholder="enter-key-block"></div><p>Bye</p>',
  ],
  ['nbsp', '<p>&nbsp;</p>'],
  ['eq', 'with a comma', ','],
  ['eq', 'with a semicolon', ';'],
] as const;
export const TEXTS = {
  sig: 'Best regards,\nGrace',
  addr: '1 Main Street',
  many: 'x'.repeat(200),
  steps: 'Dear Ann\none\nBye',
};

/** A page that has overlooked the paste keys gets them once more after 5 s. */
const ARRIVES_WITHIN_MS = 8000;

/** Answers once the text is the expected one, or has not become that. */
export const textIn = async (
  target: Target,
  expected: string,
  withinMs = ARRIVES_WITHIN_MS,
): Promise<string> => {
  let text = '';
  const isThere = async () => {
    text = await target.text();
    return text === expected;
  };
  await waitUntil(isThere, 50, withinMs);
  return text;
};

interface Start {
  /** For the program. */
  env?: Record<string, string>;
  /** What the account has besides. */
  prepare?(client: Client): Promise<void>;
}

export const startHotkeyDesk = async ({ env, prepare }: Start = {}) => {
  const display = await startDisplay();
  const program = await startProgram({ display, env: { ZQ_TEST_MODE: '', ...env } });
  const dashboard = await program.page('dashboard');
  const hotkeys = { hotkey: 'CommandOrControl+Shift+E', previewHotkey: 'CommandOrControl+Shift+Y' };
  await becomeHotkeyUser(dashboard, SNIPPETS, hotkeys, prepare);
  const [editor, terminal, browser] = await Promise.all([
    openEditor(display),
    openTerminal(display),
    openBrowserPage(display),
  ]);
  const targets: Record<'editor' | 'terminal' | 'textarea', Target> = {
    editor,
    terminal,
    textarea: browser.textarea,
  };
  const other = await startExpander(display);

  const inFront = () => display.tool('xdotool', 'getactivewindow').catch(() => '');
  const press = (chord: string) => display.tool('xdotool', 'key', chord);

  /** Until the program has read the word, whatever is typed belongs to it. */
  const copying = () =>
    browser.page.evaluateHandle(() => ({
      copied: new Promise<void>((done) => addEventListener('copy', () => done(), { once: true })),
    }));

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

  /** In quick access, from whichever window is in front. */
  const chooseAddress = async () => {
    const before = await inFront();
    await press(QUICK);
    if (!(await waitUntil(async () => (await inFront()) !== before, 50, 5000)))
      throw new Error('Quick access does not open');
    await pause(500);
    await typeText(display, 'addr', 300);
    await pause(500);
    await press('Return');
  };

  return {
    display,
    program,
    dashboard,
    browser,
    targets,
    other,
    inFront,
    press,
    copying,
    countPastes,
    pastes,
    chooseAddress,
    async stop() {
      await Promise.all([program, other, ...Object.values(targets)].map((it) => it.stop()));
      await display.stop();
    },
  };
};
