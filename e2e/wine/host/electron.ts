/** Takes Electron's place, which doesn't run under Wine: its clipboard, shortcuts and windows, by Windows' own means. */
import koffi from 'koffi';
import { clipboardHtml, windowsClipboardCalls } from '#main/ports/windows/windowsClipboardWriter.ts';
import { pause } from '#shared/pause.ts';
import { readText, user32, writeText } from './user32.ts';

const CF_UNICODETEXT = 13;
const OPEN_TRIES = 100;

const withOpenClipboard = async <T>(act: () => T): Promise<T> => {
  for (let tries = 1; !user32.openClipboard(null); tries += 1) {
    if (tries === OPEN_TRIES) throw new Error('the clipboard is in use');
    await pause(5);
  }
  try {
    return act();
  } finally {
    user32.closeClipboard();
  }
};

const kernel32 = koffi.load('kernel32.dll');
const lock = kernel32.func('void * __stdcall GlobalLock(void *memory)');
const unlock = kernel32.func('int __stdcall GlobalUnlock(void *memory)');
const sizeOf = kernel32.func('size_t __stdcall GlobalSize(void *memory)');

const dataOf = (format: number): Buffer | null => {
  const memory = user32.hasFormat(format) ? user32.clipboardData(format) : null;
  const place = memory && lock(memory);
  if (!place) return null;
  try {
    return Buffer.from(koffi.view(place, Number(sizeOf(memory)))).subarray();
  } finally {
    unlock(memory);
  }
};
const textOf = (data: Buffer | null) => data?.toString('utf16le').split('\0')[0] ?? '';

const fragmentOf = (data: Buffer | null) => {
  const html = data?.toString() ?? '';
  return /<!--StartFragment-->(.*)<!--EndFragment-->/s.exec(html)?.[1] ?? '';
};

type Parts = Record<string, string | Blob>;
export class ClipboardItem {
  readonly parts: Parts;
  constructor(parts: Parts) {
    this.parts = parts;
  }
  get types() {
    return Object.keys(this.parts);
  }
  async getType(type: string) {
    return new Blob([this.parts[type]!]);
  }
}

export const clipboard = {
  readText: () => withOpenClipboard(() => textOf(dataOf(CF_UNICODETEXT))),
  async read() {
    const html = await withOpenClipboard(() => fragmentOf(dataOf(user32.formatNamed('HTML Format'))));
    return [new ClipboardItem(html ? { 'text/html': html } : {})];
  },
  async write([item]: ClipboardItem[]) {
    const { put } = windowsClipboardCalls();
    const { 'text/plain': text, 'text/html': html } = item!.parts;
    await withOpenClipboard(() => {
      user32.emptyClipboard();
      if (text) put(CF_UNICODETEXT, Buffer.from(`${text}\0`, 'utf16le'));
      if (html) put('HTML Format', clipboardHtml(String(html)));
    });
  },
  clear: () => void withOpenClipboard(() => user32.emptyClipboard()),
  selection: null,
};

const MODIFIERS: Record<string, number> = { alt: 1, commandorcontrol: 2, ctrl: 2, shift: 4, super: 8 };
const presses: (() => void)[] = [];
const registered = new Map<string, number>();

/** Letters and F-keys are all that the tests need. */
const keyOf = (name: string) => (/^F\d+$/.test(name) ? 0x6f + Number(name.slice(1)) : name.charCodeAt(0));

export const globalShortcut = {
  register(accelerator: string, press: () => void) {
    const words = accelerator.split('+');
    const key = keyOf(words.pop()!.toUpperCase());
    const modifiers = words.reduce((all, word) => all | (MODIFIERS[word.toLowerCase()] ?? 0), 0);
    const id = presses.push(press);
    if (!user32.registerHotKey(null, id, modifiers, key)) return false;
    registered.set(accelerator, id);
    return true;
  },
  unregister(accelerator: string) {
    const id = registered.get(accelerator);
    if (id) user32.unregisterHotKey(null, id);
    registered.delete(accelerator);
  },
  isRegistered: (accelerator: string) => registered.has(accelerator),
};

const WM_HOTKEY = 0x312;
const message = Buffer.alloc(48);
/** Electron's own loop does this. */
setInterval(() => {
  while (user32.peekMessage(message, null, 0, 0, 1)) {
    if (message.readUInt32LE(8) === WM_HOTKEY) presses[Number(message.readBigUInt64LE(16)) - 1]?.();
    user32.translate(message);
    user32.dispatch(message);
  }
}, 2);

const OVERLAPPED = 0x00cf0000;
const HOW = { hide: 0, show: 5, inactive: 8 };
const TOP = { most: -1, not: -2, top: 0 };
const KEEP_PLACE = 0x13;

/** A window with nothing but a field in it. */
export class BrowserWindow {
  private readonly handle: unknown;
  private onTop = false;
  readonly webContents = { executeJavaScript: async () => {} };

  constructor(title: string) {
    this.handle = user32.createWindow(
      0,
      'Edit',
      title,
      OVERLAPPED,
      500,
      300,
      400,
      200,
      null,
      null,
      null,
      null,
    );
  }
  getNativeWindowHandle() {
    const handle = Buffer.alloc(8);
    handle.writeBigUInt64LE(BigInt(this.handle as bigint));
    return handle;
  }
  show() {
    user32.showWindow(this.handle, HOW.show);
  }
  showInactive() {
    user32.showWindow(this.handle, HOW.inactive);
  }
  hide() {
    user32.showWindow(this.handle, HOW.hide);
  }
  focus() {
    user32.setForeground(this.handle);
  }
  moveTop() {
    this.place(TOP.top);
  }
  private place(after: number) {
    user32.place(this.handle, after, 0, 0, 0, 0, KEEP_PLACE);
  }
  setAlwaysOnTop(onTop: boolean) {
    this.onTop = onTop;
    this.place(onTop ? TOP.most : TOP.not);
  }
  isAlwaysOnTop = () => this.onTop;
  isFocused = () => user32.foreground() === this.handle;
  isVisible = () => user32.isVisible(this.handle) !== 0;
  isDestroyed = () => false;
  getBounds = () => ({ x: 500, y: 300, width: 400, height: 200 });
  getText = () => readText(this.handle);
  setText = (text: string) => writeText(this.handle, text);
}

export const Notification = { isSupported: () => false };
export const app = { isReady: () => true, whenReady: async () => {}, getPath: () => '.' };
export const screen = {};
export const shell = {};
export const powerMonitor = {};
export const systemPreferences = {};
export const safeStorage = {};
export const nativeImage = {};
