/** The browser that draws the program's windows: one process for all of them. */
import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, readlinkSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { delimiter, join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { pathToFileURL } from 'node:url';
import { catchWindows } from '../x11/catchWindows.ts';
import { xDisplay } from '../x11/xDisplay.ts';
import { connectDevtools, type Devtools } from './devtools.ts';
import { endLeftover } from './endLeftover.ts';
import type { PageOfWindow } from './pageLink.ts';
import { prepareProfile } from './preferences.ts';

const PROGRAMS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

const SWITCHES = [
  '--remote-debugging-pipe',
  '--no-startup-window',
  '--no-first-run',
  '--no-default-browser-check',
  '--hide-crash-restore-bubble',
  '--disable-extensions',
  '--disable-component-extensions-with-background-pages',
  '--disable-sync',
  '--disable-background-networking',
  // Known ("very low"), it need not be measured for AI models that no page uses, in a process that may stay.
  '--optimization-guide-performance-class=2',
  // Pages are files that load their parts from beside them.
  '--allow-file-access-from-files',
  // On a busy machine a new window is on the screen for a moment before it is taken off: nobody shall see it. Some
  // desktops move it to where it can be seen.
  '--window-position=-20000,-20000',
  '--window-size=20,20',
  '--password-store=basic',
  // No process for a page that may come: all windows share one. And no reading of scripts ahead: the second window
  // finds the first one's ready.
  '--disable-features=SpareRendererForSitePerProcess,ScriptStreaming',
];

/** Every window begins here, so that it is known by its name before it shows anything. */
const FIRST_PAGE = 'window.html';
/** It takes its title from its address. Questions and menus are written into it, which no menu may reload. */
const FIRST_CONTENT =
  '<!doctype html><script>document.title = decodeURIComponent(location.hash.slice(1)); ' +
  'oncontextmenu = () => false</script>';

export interface Browser {
  devtools: Devtools;
  /**
   * Opens a window that is not on the screen yet and answers its X11 id. `prepare` runs while its page still
   * waits to load.
   */
  openWindow(title: string, prepare: (page: PageOfWindow) => void): Promise<number>;
  close(): Promise<void>;
  ended: Promise<void>;
}

interface Attached {
  sessionId: string;
  targetInfo: { targetId: string; url: string };
}

const findProgram = () => {
  const folders = (process.env.PATH ?? '').split(delimiter);
  const found = PROGRAMS.flatMap((name) => folders.map((folder) => join(folder, name))).find(existsSync);
  if (!found) throw new Error(`None of these is installed: ${PROGRAMS.join(', ')}`);
  return found;
};

/** The browser takes the arguments of a second start over its socket; a whole process for them is slow. */
const startAgain = (profile: string, args: string[]) =>
  new Promise<void>((resolve, reject) => {
    const socket = connect(readlinkSync(join(profile, 'SingletonSocket')));
    socket.once('connect', () => socket.write(['START', process.cwd(), 'chromium', ...args].join('\0')));
    socket.once('data', () => {
      socket.end();
      resolve();
    });
    socket.once('error', reject);
  });

export const startBrowser = async (profile: string, switches: string[]): Promise<Browser> => {
  mkdirSync(profile, { recursive: true });
  await endLeftover(profile);
  prepareProfile(profile);
  const firstPage = join(profile, FIRST_PAGE);
  writeFileSync(firstPage, FIRST_CONTENT);
  const firstAddress = pathToFileURL(firstPage).href;

  // Chromium's sandbox refuses root; for everybody else it stays.
  const asRoot = process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : [];
  const profileArg = `--user-data-dir=${profile}`;
  const child = spawn(findProgram(), [profileArg, ...SWITCHES, ...asRoot, ...switches], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
  });
  const ended = new Promise<void>((resolve) => child.once('exit', () => resolve()));
  const devtools = connectDevtools(child.stdio[3] as Writable, child.stdio[4] as Readable);

  const [display, { processInfo }] = await Promise.all([
    xDisplay(),
    devtools.call<{ processInfo: { type: string; id: number }[] }>('SystemInfo.getProcessInfo'),
    devtools.call('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: 'page' }],
    }),
  ]);
  const windows = catchWindows(display, processInfo.find(({ type }) => type === 'browser')!.id);

  let expected: ((attached: Attached) => void) | undefined;
  devtools.on('Target.attachedToTarget', (params) => {
    const attached = params as unknown as Attached;
    const { targetId, url } = attached.targetInfo;
    if (expected && url.startsWith(firstAddress)) {
      expected(attached);
      expected = undefined;
      return;
    }
    // A page has opened a window, or the user has with one of the browser's shortcuts.
    devtools.call('Target.closeTarget', { targetId }).catch(() => {});
    // As long as it waits to load, all pages of its process stand still.
    devtools.call('Runtime.runIfWaitingForDebugger', {}, attached.sessionId).catch(() => {});
  });

  let previous: Promise<unknown> = Promise.resolve();

  return {
    devtools,
    ended,
    // One after the other: only so is it certain which window belongs to which page.
    openWindow(title, prepare) {
      const open = async () => {
        const id = windows.next(FIRST_PAGE);
        const attached = new Promise<Attached>((resolve) => {
          expected = resolve;
        });
        await startAgain(profile, [
          profileArg,
          ...asRoot,
          `--app=${firstAddress}#${encodeURIComponent(title)}`,
        ]);
        const { sessionId: session, targetInfo } = await attached;
        prepare({ session, target: targetInfo.targetId, blank: firstAddress });
        void devtools.call('Runtime.runIfWaitingForDebugger', {}, session);
        return id;
      };
      const opened = previous.then(open);
      previous = opened.catch(() => {});
      return opened;
    },
    async close() {
      devtools.call('Browser.close').catch(() => {});
      await ended;
    },
  };
};
