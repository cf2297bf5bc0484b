import { foreignFunctions } from '../foreignFunctions.ts';
import type { KeyDriver, KeyStroke } from '../keySender.ts';
import { KEYS, type KeyName } from '../keys.ts';
import {
  INPUT_SIZE,
  inputRecords,
  KEYEVENTF_EXTENDEDKEY,
  KEYEVENTF_KEYUP,
  type KeyboardInput,
} from './windowsInputs.ts';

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

export const windowsKeyboardInputs = (strokes: readonly KeyStroke[]): Omit<KeyboardInput, 'scanCode'>[] =>
  strokes.map(({ key, pressed }) => ({
    virtualKey: KEYS[key].windows,
    flags: (EXTENDED.has(key) ? KEYEVENTF_EXTENDEDKEY : 0) | (pressed ? 0 : KEYEVENTF_KEYUP),
  }));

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
      const inputs = windowsKeyboardInputs(strokes).map((input) => ({
        ...input,
        scanCode: scanCodeOf(input.virtualKey, MAPVK_VK_TO_VSC),
      }));
      // Windows refuses keys for a window above our integrity level by taking none of them.
      if (sendInput(inputs.length, inputRecords(inputs), INPUT_SIZE) !== inputs.length) {
        throw new Error('Windows did not take the keys');
      }
    },
  };
};
