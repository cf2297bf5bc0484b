/** Starts the built program as a user would, and attaches to its windows. */
import { spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { waitUntil } from '#shared/waitUntil.ts';
import type { Display } from './display.ts';
import { removeFolder } from './removeFolder.ts';

const ROOT = join(import.meta.dirname, '..', '..');
/** The machine may be busy with other programs. */
const PAGE_WITHIN_MS = 40_000;
/** A folder that gets the log of each program, to find out why a test has failed. */
const { LOGS_TO } = process.env;
const PAGE_TEXT_LENGTH = 2500;

interface Start {
  display: Display;
  /** A folder that is there already keeps what it holds; else the program gets one of its own, for this run. */
  userDataDir?: string;
  /** An installed program; else the one of these sources runs. */
  file?: string;
  args?: string[];
  env?: NodeJS.ProcessEnv;
}

export interface Program {
  /** The process of the start script; the program is its child. */
  pid: number;
  userDataDir: string;
  /** Everything that the program has printed. */
  log(): string;
  /** The page in src/renderer/NAME, such as "dashboard", once its window is there. */
  page(name: string): Promise<Page>;
  /** The same, once its window has the keyboard. The page can't tell: with a test attached it always believes so. */
  pageWithKeyboard(name: string): Promise<Page>;
  /** Leaves the windows alone, until the next of them is asked for: who watches a page also fills its memory. */
  detach(): Promise<void>;
  /** What a screen reader would find in each window. */
  describePages(): Promise<string>;
  /** Sends a signal and answers the exit code. */
  stop(signal?: NodeJS.Signals): Promise<number | null>;
  /** The exit code, when the program ends by itself. */
  ended: Promise<number | null>;
}

/** Windows are named in the program's language, their pages in English. */
const titlesOf = async (page: Page): Promise<string[]> => {
  const title = await page.title();
  const language = await page.evaluate(() => document.documentElement.lang);
  const names = (code: string): Record<string, string> =>
    JSON.parse(readFileSync(join(ROOT, 'src', 'shared', 'locales', `${code}.json`), 'utf8')).mainProcess;
  const key = Object.entries(names('en')).find(([, text]) => text === title)?.[0];
  return [title, ...(key ? [names(language)[key] ?? title] : [])];
};

export const running = new Set<Program>();
/** Tests hang in here what they want to know of a program while it still runs. */
export const stopping: { tell?: (program: Program) => Promise<void> } = {};

export const startProgram = async ({
  display,
  userDataDir,
  file,
  args = [],
  env,
}: Start): Promise<Program> => {
  const folder = userDataDir ?? mkdtempSync(join(tmpdir(), 'program-'));
  // Where the browser says on which port it listens. One chosen for it may be taken until it starts.
  const portFile = join(folder, 'browser', 'DevToolsActivePort');
  const startedAt = Date.now();
  const script = file ? [] : [join(ROOT, 'scripts', 'start.mjs')];
  const child = spawn(
    file ?? process.execPath,
    [...script, `--user-data-dir=${folder}`, '--remote-debugging-port=0', ...args],
    { env: { ...display.env, ZQ_TEST_MODE: '1', ...env }, stdio: ['ignore', 'pipe', 'pipe'] },
  );
  let log = '';
  for (const stream of [child.stdout, child.stderr]) {
    stream.setEncoding('utf8').on('data', (text: string) => {
      log += text;
    });
  }
  const ended = new Promise<number | null>((resolve) => child.once('exit', resolve));
  const isRunning = () => child.exitCode === null && child.signalCode === null;

  let browser: Browser | undefined;
  const attach = async () => {
    let port = '';
    const listens = () => {
      try {
        // A run before this one has left its own file.
        if (statSync(portFile).mtimeMs >= startedAt) port = readFileSync(portFile, 'utf8').split('\n')[0]!;
      } catch {
        // Not yet.
      }
      return port !== '' || !isRunning();
    };
    let opened: Browser | undefined;
    const connects = async () => {
      if (!listens()) return false;
      // The file of a browser that has just ended, or of one that doesn't listen yet.
      opened = await chromium.connectOverCDP(`http://127.0.0.1:${port}`).catch(() => undefined);
      return opened !== undefined || !isRunning();
    };
    await waitUntil(connects, 50, PAGE_WITHIN_MS);
    if (!opened) throw new Error(`The program has no windows:\n${log}`);
    return opened;
  };

  const openPage = async (name: string) => {
    browser ??= await attach();
    const pages = browser.contexts()[0]!;
    const find = () => pages.pages().find((page) => page.url().includes(`/${name}/index.html`));
    await waitUntil(() => find() !== undefined, 20, PAGE_WITHIN_MS);
    const page = find();
    if (!page) throw new Error(`The program shows no ${name}:\n${log}`);
    // Without a listener playwright lets a window close that the program wants to keep.
    page.on('dialog', () => {});
    await page.waitForLoadState();
    return page;
  };

  const program: Program = {
    pid: child.pid!,
    userDataDir: folder,
    log: () => log,
    ended,
    page: openPage,
    async pageWithKeyboard(name) {
      let page = await openPage(name);
      const hasKeyboard = async () => {
        const focused = await display.tool('xdotool', 'getwindowfocus', 'getwindowname').catch(() => '');
        // The program may just have put a fresh window in the place of an emptied one.
        if (page.isClosed()) page = await openPage(name);
        const titles = await titlesOf(page).catch(() => ['']);
        return focused.trim() !== '' && titles.includes(focused.trim());
      };
      if (!(await waitUntil(hasKeyboard, 20, 8000))) throw new Error(`"${name}" does not get the keyboard`);
      return page;
    },
    async detach() {
      await browser?.close();
      browser = undefined;
    },
    async describePages() {
      const texts: string[] = [];
      // One after the other: they share a process, which may be busy.
      for (const page of browser?.contexts()[0]?.pages() ?? []) {
        const content = await page
          .locator('body')
          .ariaSnapshot({ timeout: 5000 })
          .catch((error: unknown) => String(error));
        texts.push(`${page.url()}\n${content.slice(0, PAGE_TEXT_LENGTH)}`);
      }
      return texts.join('\n\n');
    },
    async stop(signal = 'SIGTERM') {
      await stopping.tell?.(program);
      running.delete(program);
      if (isRunning()) child.kill(signal);
      const code = await ended;
      if (LOGS_TO) writeFileSync(join(LOGS_TO, `${new Date().toISOString()}-${child.pid}.log`), log);
      await browser?.close().catch(() => {});
      // The browser's last process may still be writing.
      if (!userDataDir) removeFolder(folder);
      return code;
    },
  };
  running.add(program);
  return program;
};
