/** For a start of the whole program: it gets as far as its windows, which are there but show no page. */
import { EventEmitter } from 'node:events';
import { join } from 'node:path';
import { BrowserWindow as FieldWindow } from './electron.ts';

export { ClipboardItem, clipboard, globalShortcut, Notification } from './electron.ts';

const nothing = () => undefined;

/** Answers nothing to whatever it isn't made for. */
const silent = <Known extends object>(known: Known): Known =>
  new Proxy(known, {
    get: (target, name) =>
      name in target || typeof name === 'symbol' || name === 'then' ? Reflect.get(target, name) : nothing,
  });

const events = () => new EventEmitter();
const userData = process.argv.find((word) => word.startsWith('--user-data-dir='))?.split('=')[1];

export const app = silent(
  Object.assign(events(), {
    isPackaged: false,
    commandLine: silent({}),
    getPath: (name: string) => (name === 'userData' ? userData! : join(userData!, name)),
    getAppPath: () => process.argv[1]!,
    getVersion: () => '0.0.0',
    getSystemLocale: () => 'en-US',
    requestSingleInstanceLock: () => true,
    hasSingleInstanceLock: () => true,
    whenReady: () => new Promise<void>((resolve) => setTimeout(resolve, 10)),
    quit: () => process.exit(),
    exit: (code: number) => process.exit(code),
  }),
);

const area = { x: 0, y: 0, width: 1280, height: 800 };
const display = { id: 1, bounds: area, workArea: area, workAreaSize: area, size: area, scaleFactor: 1 };
export const screen = silent(
  Object.assign(events(), {
    getPrimaryDisplay: () => display,
    getAllDisplays: () => [display],
    getDisplayNearestPoint: () => display,
    getDisplayMatching: () => display,
    getCursorScreenPoint: () => ({ x: 0, y: 0 }),
  }),
);

export class BrowserWindow {
  static getAllWindows = () => [];
  static getFocusedWindow = () => null;
  constructor({ title = '', show = true }: { title?: string; show?: boolean }) {
    const window = new FieldWindow(title);
    if (show) window.show();
    if (window.isVisible()) console.log(`A window is there: ${title}`);
    const webContents = silent(Object.assign(events(), { session: silent(events()) }));
    // biome-ignore lint/correctness/noConstructorReturn: it stands for a class with a hundred methods
    return silent(
      Object.assign(events(), { isDestroyed: () => false, webContents, show: () => window.show() }),
    ) as never;
  }
}

const picture = silent({ isEmpty: () => true, getSize: () => ({ width: 0, height: 0 }) });
export const nativeImage = silent({ createEmpty: () => picture, createFromPath: () => picture });
export class Tray {
  constructor() {
    // biome-ignore lint/correctness/noConstructorReturn: as above
    return silent(events()) as never;
  }
}
export const Menu = silent({ buildFromTemplate: () => silent({ items: [] }) });
export const nativeTheme = silent(events());
export const powerMonitor = silent(Object.assign(events(), { getSystemIdleTime: () => 0 }));
export const ipcMain = silent(events());
export const dialog = silent({});
export const shell = silent({});
export const safeStorage = silent({ isEncryptionAvailable: () => false });
export const systemPreferences = silent(events());

// The program itself keeps quiet about what fails before its first window.
process.on('unhandledRejection', (error) => console.error('unhandled:', error));
