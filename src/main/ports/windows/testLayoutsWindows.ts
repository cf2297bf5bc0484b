/** Loads and activates keyboard layouts of Windows; only the self-test needs that. */
import { logger } from '../../log.ts';
import { foreignFunctions } from '../foreignFunctions.ts';

const log = logger('layoutDecoder');

export interface WindowsTestLayouts {
  /** The handle of the layout with this id; null when Windows has put another one in its place. */
  load(klid: string): bigint | null;
  /** Asks the window in front to change to it. */
  activate(klid: string): boolean;
  /** Of the window in front, as far as Windows tells: the last four digits are its language. */
  currentKlid(): string | null;
  /** Unloads the layouts that were loaded here. */
  unload(): void;
  foregroundTitle(): string | null;
  /** Presses the left button at a place in physical pixels, if the window there belongs to this process. */
  click(x: number, y: number): Promise<string | null>;
}

const SUBSTITUTE_OK_AND_TELL_NOBODY = 0x82;
const WM_INPUTLANGCHANGEREQUEST = 0x50;
const TITLE_UNITS = 256;
const LEFT_DOWN = 2;
const LEFT_UP = 4;

const pauseMs = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

const bind = (): WindowsTestLayouts => {
  const user32 = foreignFunctions().load('user32.dll');
  const loadLayout = user32.func('uint64_t __stdcall LoadKeyboardLayoutW(void *name, uint32_t flags)');
  const unloadLayout = user32.func('int __stdcall UnloadKeyboardLayout(uint64_t layout)');
  const foreground = user32.func('uint64_t __stdcall GetForegroundWindow()');
  const threadOf = user32.func('uint32_t __stdcall GetWindowThreadProcessId(uint64_t window, void *pid)');
  const layoutOf = user32.func('uint64_t __stdcall GetKeyboardLayout(uint32_t thread)');
  const post = user32.func(
    'int __stdcall PostMessageW(uint64_t window, uint32_t message, uintptr_t what, uint64_t value)',
  );
  const title = user32.func('int __stdcall GetWindowTextW(uint64_t window, void *text, int size)');
  const windowAt = user32.func('uint64_t __stdcall WindowFromPoint(int64_t point)');
  const moveCursor = user32.func('int __stdcall SetCursorPos(int x, int y)');
  const mouse = user32.func(
    'void __stdcall mouse_event(uint32_t flags, uint32_t x, uint32_t y, uint32_t data, uintptr_t extra)',
  );

  const loaded = new Map<bigint, string>();

  const load = (klid: string): bigint | null => {
    const handle = BigInt(loadLayout(Buffer.from(`${klid}\0`, 'utf16le'), SUBSTITUTE_OK_AND_TELL_NOBODY));
    const language = Number(handle & 0xffffn);
    if (!handle || language !== Number.parseInt(klid.slice(-4), 16)) {
      log.warn(`layout ${klid} is not installed: Windows answers 0x${language.toString(16)}`);
      return null;
    }
    loaded.set(handle, klid);
    return handle;
  };

  return {
    load,
    activate(klid) {
      const handle = load(klid);
      const window = foreground();
      if (handle === null) return false;
      if (window) post(window, WM_INPUTLANGCHANGEREQUEST, 0, handle);
      return true;
    },
    currentKlid() {
      const handle = BigInt(layoutOf(threadOf(foreground(), null)));
      return loaded.get(handle) ?? (handle & 0xffffn).toString(16).padStart(8, '0');
    },
    unload() {
      for (const handle of loaded.keys()) unloadLayout(handle);
      loaded.clear();
    },
    foregroundTitle() {
      const window = foreground();
      const text = Buffer.alloc(TITLE_UNITS * 2);
      const length = window ? title(window, text, TITLE_UNITS) : 0;
      return length > 0 ? text.toString('utf16le', 0, length * 2) : null;
    },
    async click(x, y) {
      const window = windowAt((BigInt(y) << 32n) | (BigInt(x) & 0xffffffffn));
      if (!window) return 'no window under the point';
      const owner = Buffer.alloc(4);
      threadOf(window, owner);
      const pid = owner.readUInt32LE();
      if (pid !== process.pid) return `window under the point is not ours (pid ${pid})`;
      moveCursor(x, y);
      await pauseMs(60);
      mouse(LEFT_DOWN, 0, 0, 0, 0);
      await pauseMs(40);
      mouse(LEFT_UP, 0, 0, 0, 0);
      return null;
    },
  };
};

export const openWindowsTestLayouts = (): WindowsTestLayouts | null => {
  try {
    return bind();
  } catch (error) {
    log.warn('layouts can not be changed:', error);
    return null;
  }
};
