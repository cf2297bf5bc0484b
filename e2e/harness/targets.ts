/** Real applications to type into. Each answers the exact text that arrived in it. */
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtemp, readFile, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { waitUntil } from '#shared/waitUntil.ts';
import type { Display } from './display.ts';
import { removeFolder } from './removeFolder.ts';
import { SPARING } from './sparingBrowser.ts';

export interface Target {
  /** Empties the field and gives it the keyboard. */
  focus(): Promise<void>;
  text(): Promise<string>;
  /** As a user does who changes windows. */
  bringToFront(): Promise<void>;
  stop(): Promise<void>;
}

const OPENS_WITHIN_MS = 60_000;

const end = async (child: ChildProcess) => {
  if (child.exitCode !== null || child.signalCode !== null) return;
  const exit = new Promise((resolve) => child.once('exit', resolve));
  child.kill();
  await exit;
};

/** The X11 id of a window by what `xdotool search` knows it, once it is there. */
const findWindow = async (display: Display, ...by: string[]): Promise<string> => {
  let id = '';
  await waitUntil(
    async () => {
      const found = await display.tool('xdotool', 'search', '--onlyvisible', ...by).catch(() => '');
      id = found.trim().split('\n').at(-1) ?? '';
      return id !== '';
    },
    50,
    OPENS_WITHIN_MS,
  );
  return id;
};

const activate = (display: Display, window: string) => async () => {
  const isActive = async () =>
    (await display.tool('xdotool', 'getactivewindow').catch(() => '')).trim() === window;
  // Another window may come to the front in the same moment; xdotool's own "--sync" would wait for 15 s then.
  const takesFront = async () => {
    await display.tool('xdotool', 'windowactivate', window);
    return waitUntil(isActive, 5, 300);
  };
  if (!(await waitUntil(takesFront, 0, 10_000))) throw new Error('The window does not come to the front');
};

const folderFor = async (name: string) => {
  const path = await mkdtemp(join(tmpdir(), `tandrivel-${name}-`));
  return { path, remove: () => removeFolder(path) };
};

/** A terminal whose program takes every byte as it comes; Backspace takes the last character back. */
export const openTerminal = async (display: Display): Promise<Target> => {
  const folder = await folderFor('xterm');
  const file = join(folder.path, 'typed');
  await writeFile(file, '');
  const child = spawn('xterm', ['-e', 'sh', '-c', 'stty raw -echo; exec cat >> "$0"', file], {
    env: display.env,
    stdio: 'ignore',
  });
  const bringToFront = activate(display, await findWindow(display, '--pid', String(child.pid)));
  return {
    bringToFront,
    async focus() {
      await writeFile(file, '');
      await bringToFront();
    },
    async text() {
      const typed = (await readFile(file, 'utf8')).replaceAll('\r', '\n');
      const kept: string[] = [];
      for (const character of typed) {
        if (character === '\x7f' || character === '\b') kept.pop();
        else kept.push(character);
      }
      return kept.join('');
    },
    async stop() {
      await end(child);
      await folder.remove();
    },
  };
};

interface Started {
  /** "HOME" in them stands for the folder that is the program's own. */
  command: readonly [string, ...string[]];
  env?: NodeJS.ProcessEnv;
  /** Writes what it needs into that folder. */
  prepare?(home: string): Promise<void>;
}

/** An application whose window is known by a part of its title. */
export const openWindow = async (display: Display, title: string, { command, env, prepare }: Started) => {
  const [program, ...options] = command;
  const { path: home, remove } = await folderFor(program);
  await prepare?.(home);
  const words = options.map((it) => it.replace('HOME', home));
  const child = spawn(program, words, { env: { ...display.env, HOME: home, ...env }, stdio: 'ignore' });
  const id = await findWindow(display, '--name', title);
  return {
    id,
    home,
    bringToFront: activate(display, id),
    async stop() {
      await end(child);
      await remove();
    },
  };
};

interface FileEditor extends Started {
  /** The file's ending, and what stands in it before. */
  ending?: string;
  content?: string;
  /** The keys that lead to an empty place, and those that end the typing there. */
  clears?: readonly string[];
  finishes?: readonly string[];
  /** The typed text in the file. */
  read?(saved: string): string;
}

/** Two windows of one program have titles of their own. */
let files = 0;

/** An editor whose text is read from the file that it saves. */
export const openFileEditor = async (display: Display, editor: FileEditor): Promise<Target> => {
  const { ending = 'txt', content = '', clears = ['ctrl+a', 'Delete'], finishes = [] } = editor;
  files += 1;
  const name = `typed-in-${editor.command[0]}-${files}.${ending}`;
  const window = await openWindow(display, name, {
    ...editor,
    command: [...editor.command, `HOME/${name}`],
    async prepare(home) {
      await editor.prepare?.(home);
      await writeFile(join(home, name), content);
    },
  });
  const file = join(window.home, name);
  const press = (...keys: string[]) => display.tool('xdotool', 'key', '--delay', '20', ...keys);
  return {
    bringToFront: window.bringToFront,
    async focus() {
      await window.bringToFront();
      await press(...clears);
    },
    async text() {
      const savedAt = async () => (await stat(file)).mtimeMs;
      const before = await savedAt();
      await press(...finishes, 'ctrl+s');
      await waitUntil(async () => (await savedAt()) !== before, 10, 3000);
      const saved = await readFile(file, 'utf8');
      return editor.read?.(saved) ?? saved;
    },
    stop: window.stop,
  };
};

const GTK = { GSETTINGS_BACKEND: 'memory' };

/** An accessible one tells where its caret stands. */
export const openEditor = (display: Display, { accessible = false } = {}): Promise<Target> =>
  openFileEditor(display, {
    command: ['mousepad', '--disable-server'],
    env: { ...GTK, ...(!accessible && { NO_AT_BRIDGE: '1' }) },
  });

export interface BrowserPage {
  page: Page;
  textarea: Target;
  /** A block that takes formatted text. */
  editable: Target & { html(): Promise<string> };
  /** A block of a mail, in which spaces and line ends stay as they are typed. */
  letter: Target;
  form: Target & { fields(): Promise<{ name: string; mail: string; sent: string | undefined }> };
  stop(): Promise<void>;
}

const PAGE = `<!doctype html><meta charset="utf-8"><title>Form</title>
<textarea id="area" rows="10" cols="60"></textarea><div id="rich" contenteditable>x</div>
<form id="form" onsubmit="this.dataset.sent = 'yes'; return false">
<input id="name"><input id="mail"><input type="submit"></form>`;

/**
 * With a real click: the page cannot take the keyboard from the address bar by itself. The window may still be on its
 * way to its place.
 */
export const clickInto = async (display: Display, page: Page, selector: string): Promise<void> => {
  await page.bringToFront();
  // Else nothing tells when the click has arrived, and it would move the caret in what is typed next.
  await page.evaluate(() => (document.activeElement as HTMLElement | null)?.blur());
  const click = async () => {
    const at = await page.$eval(selector, (element) => {
      const { x, y } = element.getBoundingClientRect();
      return [x + 5 + screenX, y + 5 + screenY + outerHeight - innerHeight].map(String);
    });
    await display.tool('xdotool', 'mousemove', ...at, 'click', '1');
    const focused = (field: string) => document.hasFocus() && Boolean(document.activeElement?.closest(field));
    return page.waitForFunction(focused, selector, { timeout: 500 }).then(
      () => true,
      () => false,
    );
  };
  if (!(await waitUntil(click, 100, 20_000))) throw new Error(`${selector} does not take the keyboard`);
};

/** A form in Chromium. */
export const openBrowserPage = async (display: Display): Promise<BrowserPage> => {
  const folder = await folderFor('chromium');
  const browser = await chromium.launchPersistentContext(folder.path, {
    executablePath: '/usr/bin/chromium',
    headless: false,
    viewport: null,
    env: display.env as Record<string, string>,
    chromiumSandbox: process.getuid?.() !== 0,
    args: SPARING,
  });
  const page = browser.pages()[0] ?? (await browser.newPage());
  await page.setContent(PAGE);

  const stop = async () => {
    await browser.close();
    await folder.remove();
  };
  const field = (selector: string): Target => ({
    bringToFront: () => page.bringToFront(),
    async focus() {
      await page.bringToFront();
      await page.$eval(selector, (element: HTMLElement) => {
        if ('value' in element) element.value = '';
        else element.innerHTML = '';
      });
      await clickInto(display, page, selector);
    },
    text: () =>
      page.$eval(selector, (element) =>
        'value' in element ? String(element.value) : (element.textContent ?? ''),
      ),
    stop,
  });
  return {
    page,
    textarea: field('#area'),
    letter: {
      ...field('#rich'),
      async focus() {
        await page.$eval('#rich', (element: HTMLElement) => {
          element.style.whiteSpace = 'pre-wrap';
        });
        await field('#rich').focus();
      },
      // biome-ignore lint/performance/useDomNodeTextContent: line ends count here
      text: () => page.$eval('#rich', (element: HTMLElement) => element.innerText.replaceAll('\u00a0', ' ')),
    },
    editable: { ...field('#rich'), html: () => page.$eval('#rich', (element) => element.innerHTML) },
    form: {
      ...field('#name'),
      fields: () =>
        page.$eval('#form', (form: HTMLFormElement) => {
          const [name, mail] = [...form.querySelectorAll('input')].map((input) => input.value);
          return { name: name!, mail: mail!, sent: form.dataset.sent };
        }),
    },
    stop,
  };
};
