import type { LibraryHandle } from 'koffi';
import { logger } from '../../log.ts';
import { foreignFunctions } from '../foreignFunctions.ts';

const log = logger('layoutDecoder');

/** The calls to Windows about keyboard layouts, with plain answers. Layouts go by their handles. */
export interface WindowsKeyboard {
  /** The layout with which the application in front receives its keys. */
  foregroundLayout(): bigint;
  installedLayouts(): bigint[];
  /** 0 where the layout has no such key. */
  virtualKeyOf(scanCode: number, layout: bigint): number;
  /** What the key types while others are held: how many characters, -1 for a dead key, and the characters. */
  translate(
    key: { virtualKey: number; scanCode: number },
    heldKeys: readonly number[],
    layout: bigint,
  ): { count: number; text: string };
  capsLock(): boolean;
  /** Eight hexadecimal digits; empty when Windows does not say. */
  layoutName(): string;
  /** Asks the input method of the window in front; null without one, and when it does not answer. */
  askInputMethod(question: 'isOpen' | 'conversionMode'): number | null;
}

const MOST_LAYOUTS = 32;
const SCAN_CODE_TO_VIRTUAL_KEY = 1;
/** Translating must not swallow a dead key that the user has just pressed. */
const LEAVE_KEYBOARD_STATE = 4;
const CAPS_LOCK = 0x14;
const INPUT_METHOD = { message: 0x283, isOpen: 5, conversionMode: 1, abortIfHung: 2, timeoutMs: 50 };

const bindInputMethod = (user32: LibraryHandle) => {
  const windowOf = foreignFunctions()
    .load('imm32.dll')
    .func('void * __stdcall ImmGetDefaultIMEWnd(void *window)');
  const send = user32.func(
    'intptr_t __stdcall SendMessageTimeoutW(void *window, uint32_t message, uintptr_t what, intptr_t value, uint32_t flags, uint32_t timeout, void *result)',
  );
  return { windowOf, send };
};

const bind = (): WindowsKeyboard => {
  const user32 = foreignFunctions().load('user32.dll');
  const foregroundWindow = user32.func('void * __stdcall GetForegroundWindow()');
  const threadOf = user32.func('uint32_t __stdcall GetWindowThreadProcessId(void *window, void *pid)');
  const layoutOf = user32.func('uint64_t __stdcall GetKeyboardLayout(uint32_t thread)');
  const layoutList = user32.func('int __stdcall GetKeyboardLayoutList(int size, void *layouts)');
  const layoutName = user32.func('int __stdcall GetKeyboardLayoutNameW(void *name)');
  const mapKey = user32.func(
    'uint32_t __stdcall MapVirtualKeyExW(uint32_t code, uint32_t type, uint64_t layout)',
  );
  const toUnicode = user32.func(
    'int __stdcall ToUnicodeEx(uint32_t virtualKey, uint32_t scanCode, void *keys, void *text, int size, uint32_t flags, uint64_t layout)',
  );
  const keyState = user32.func('int16_t __stdcall GetKeyState(int virtualKey)');
  const inputMethod = bindInputMethod(user32);

  const name = Buffer.alloc(18);
  const list = Buffer.alloc(MOST_LAYOUTS * 8);
  const keys = Buffer.alloc(256);
  const text = Buffer.alloc(32);

  return {
    foregroundLayout() {
      const window = foregroundWindow();
      // A console's own thread keeps its first layout; that of its input method changes with the user's.
      const thread = threadOf(inputMethod.windowOf(window) ?? window, null);
      return BigInt(layoutOf(thread));
    },
    installedLayouts() {
      const count = Math.min(layoutList(MOST_LAYOUTS, list), MOST_LAYOUTS);
      return Array.from({ length: count }, (_, index) => list.readBigUInt64LE(index * 8));
    },
    virtualKeyOf: (scanCode, layout) => mapKey(scanCode, SCAN_CODE_TO_VIRTUAL_KEY, layout),
    translate({ virtualKey, scanCode }, heldKeys, layout) {
      keys.fill(0);
      for (const held of heldKeys) keys[held] = 0x80;
      const count = toUnicode(virtualKey, scanCode, keys, text, 16, LEAVE_KEYBOARD_STATE, layout);
      return { count, text: text.toString('utf16le', 0, Math.abs(count) * 2) };
    },
    capsLock: () => (keyState(CAPS_LOCK) & 1) !== 0,
    layoutName: () => (layoutName(name) ? name.toString('utf16le').split('\0')[0]!.trim() : ''),
    askInputMethod(question) {
      const window = inputMethod.windowOf(foregroundWindow());
      if (!window) return null;
      const result = Buffer.alloc(8);
      const { message, abortIfHung, timeoutMs } = INPUT_METHOD;
      const sent = inputMethod.send(
        window,
        message,
        INPUT_METHOD[question],
        0,
        abortIfHung,
        timeoutMs,
        result,
      );
      return sent ? Number(result.readBigUInt64LE()) : null;
    },
  };
};

export const openWindowsKeyboard = (): WindowsKeyboard | null => {
  try {
    return bind();
  } catch (error) {
    log.warn('the keyboard layout is out of reach:', error);
    return null;
  }
};
