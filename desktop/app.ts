import { spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import type { App, RelaunchOptions } from 'electron';
import { BrowserWindow } from './browserWindow.ts';
import { cancellable } from './cancellable.ts';
import { clipboard } from './clipboard.ts';
import { getPath, manifest, setPath } from './folders.ts';
import { readKeyboard } from './globalShortcut.ts';
import { instanceLock } from './instanceLock.ts';
import { commandLine, isPackaged } from './programSwitches.ts';
import { sayOnce } from './sayOnce.ts';
import { readScreens } from './screen.ts';
import { closeBrowser, startBrowserSoon, whenBrowserIsLost } from './sharedBrowser.ts';
import { findTray } from './tray.ts';
import { xDisplay } from './x11/xDisplay.ts';

const events = new EventEmitter();
let ready: Promise<void> | undefined;
let isReady = false;
let quitting = false;
let relaunch: RelaunchOptions | undefined;

const lock = instanceLock(getPath('userData'), ({ argv, workingDirectory, additionalData }) => {
  events.emit('second-instance', cancellable(), argv, workingDirectory, additionalData);
});

/** Each of the formatters knows it; this one loads in a moment. */
const systemLocale = () => new Intl.PluralRules().resolvedOptions().locale;

const becomeReady = async () => {
  const display = await xDisplay();
  await Promise.all([readScreens(display), readKeyboard(display), findTray(), clipboard.prepare()]);
  // Nobody can see the program any more when its screen is gone.
  display.x.stream.once('close', () => app.exit(0));
  isReady = true;
  events.emit('ready', cancellable(), {});
};

/** Closes the windows one after the other; each may refuse. */
const closeWindows = () => {
  for (const window of BrowserWindow.getAllWindows()) {
    window.close();
    if (!window.isDestroyed()) return false;
  }
  return true;
};

const startAnew = ({ execPath = process.execPath, args = process.argv.slice(1) }: RelaunchOptions) =>
  spawn(execPath, [...process.execArgv, ...args], { detached: true, stdio: 'inherit' }).unref();

const exit = (code = 0): never => {
  lock.release();
  if (relaunch) startAnew(relaunch);
  process.exit(code);
};

/** Whatever still hangs then ends by itself once this process is gone. */
const LEAVES_WITHIN_MS = 1000;

const leave = async () => {
  // A second start is there for this alone.
  await lock.handedOver();
  setTimeout(exit, LEAVES_WITHIN_MS);
  await clipboard.handOver().catch(() => {});
  await closeBrowser();
  exit();
};

export const app = Object.assign(events, {
  commandLine,
  dock: undefined,
  name: manifest.productName,
  isPackaged,
  setName(name: string) {
    app.name = name;
  },
  getVersion: () => manifest.version,
  getAppPath: () => manifest.folder,
  getPath,
  setPath,
  getSystemLocale: systemLocale,
  getPreferredSystemLanguages: () => [systemLocale()],

  /** Only macOS hides whole programs. */
  hide() {},

  isReady: () => isReady,
  whenReady: () => {
    ready ??= becomeReady();
    return ready;
  },

  requestSingleInstanceLock(additionalData?: Record<string, unknown>) {
    const held = lock.take(additionalData);
    // The windows will need it, and it takes longest to start.
    if (held) startBrowserSoon();
    return held;
  },
  hasSingleInstanceLock: () => lock.isHeld(),
  releaseSingleInstanceLock: () => lock.release(),

  async quit() {
    if (quitting) return;
    quitting = true;
    const event = cancellable();
    events.emit('before-quit', event);
    if (event.defaultPrevented || !closeWindows()) {
      quitting = false;
      return;
    }
    const last = cancellable();
    events.emit('will-quit', last);
    quitting = !last.defaultPrevented;
    if (!quitting) return;
    events.emit('quit', cancellable(), 0);
    await leave();
  },
  exit,
  relaunch(options: RelaunchOptions = {}) {
    relaunch = options;
  },
  focus() {},

  /** On Linux the program writes the entry itself. */
  setLoginItemSettings() {},

  setAsDefaultProtocolClient(protocol: string) {
    sayOnce(`links that begin with ${protocol}: open the program only where Electron runs it`);
    return false;
  },
  removeAsDefaultProtocolClient: () => false,
  isDefaultProtocolClient: () => false,
  setAppUserModelId() {},
  isInApplicationsFolder: () => true,
  moveToApplicationsFolder: () => false,
} satisfies Partial<Record<keyof App, unknown>>);

whenBrowserIsLost(() => {
  for (const window of BrowserWindow.getAllWindows()) window.destroy();
});
