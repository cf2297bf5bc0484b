import { foreignFunctions } from './foreignFunctions.ts';
import type { KeyDriver, KeyStroke } from './keySender.ts';
import { KEYS, type KeyName } from './keys.ts';

export const KEYEVENTF_EXTENDEDKEY = 1;
export const KEYEVENTF_KEYUP = 2;

/** Keys outside the block of a first PC keyboard; without the flag Windows takes them for the numeric keypad's. */
const EXTENDED = new Set<KeyName>([
  'insert',
  'delete',
  'home',
  'end',
  'left',
  'right',
  'up',
  'down',
  'rightControl',
  'rightAlt',
  'leftCommand',
  'rightCommand',
]);

export interface KeyboardInput {
  virtualKey: number;
  flags: number;
}

export const windowsKeyboardInputs = (strokes: readonly KeyStroke[]): KeyboardInput[] =>
  strokes.map(({ key, pressed }) => ({
    virtualKey: KEYS[key].windows,
    flags: (EXTENDED.has(key) ? KEYEVENTF_EXTENDEDKEY : 0) | (pressed ? 0 : KEYEVENTF_KEYUP),
  }));

/** The INPUT record of 64-bit Windows, as far as a keyboard event fills it. */
const INPUT = { size: 40, type: 0, virtualKey: 8, scanCode: 10, flags: 12 };
const INPUT_KEYBOARD = 1;
const MAPVK_VK_TO_VSC = 0;

const bind = () => {
  const user32 = foreignFunctions().load('user32.dll');
  return {
    sendInput: user32.func('unsigned int __stdcall SendInput(unsigned int count, void *inputs, int size)'),
    scanCodeOf: user32.func('unsigned int __stdcall MapVirtualKeyW(unsigned int code, unsigned int mapType)'),
  };
};

export const windowsKeyDriver = (): KeyDriver => {
  let bound: ReturnType<typeof bind> | undefined;
  const library = () => {
    bound ??= bind();
    return bound;
  };
  return {
    isAvailable() {
      try {
        return Boolean(library());
      } catch {
        return false;
      }
    },
    send(strokes) {
      const { sendInput, scanCodeOf } = library();
      const inputs = windowsKeyboardInputs(strokes);
      const records = Buffer.alloc(INPUT.size * inputs.length);
      for (const [index, { virtualKey, flags }] of inputs.entries()) {
        const at = index * INPUT.size;
        records.writeUInt32LE(INPUT_KEYBOARD, at + INPUT.type);
        records.writeUInt16LE(virtualKey, at + INPUT.virtualKey);
        records.writeUInt16LE(scanCodeOf(virtualKey, MAPVK_VK_TO_VSC) & 0xffff, at + INPUT.scanCode);
        records.writeUInt32LE(flags, at + INPUT.flags);
      }
      // Windows refuses keys for a window above our integrity level by taking none of them.
      if (sendInput(inputs.length, records, INPUT.size) !== inputs.length) {
        throw new Error('Windows did not take the keys');
      }
    },
  };
};
