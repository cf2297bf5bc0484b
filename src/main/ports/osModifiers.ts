import { logger } from '../log.ts';
import { foreignFunctions } from './foreignFunctions.ts';

const log = logger('staleModifiers');

/** The modifiers whose keys are down, as the operating system itself has it. */
export interface ModifierState {
  shiftKey: boolean;
  ctrlKey: boolean;
  altKey: boolean;
  metaKey: boolean;
}

/** A reader that binds its function on first use, and for good answers null when that or a call fails. */
const modifierReader = <F>(library: string, bind: () => F, read: (call: F) => ModifierState) => {
  let bound: { call: F } | null | undefined;
  return (): ModifierState | null => {
    if (bound === undefined) {
      try {
        bound = { call: bind() };
      } catch (error) {
        bound = null;
        log.info(`${library} binding unavailable — stale-modifier check off:`, error);
      }
    }
    try {
      return bound && read(bound.call);
    } catch {
      return null;
    }
  };
};

export const modifiersFromMacFlags = (flags: number): ModifierState => ({
  shiftKey: (flags & 0x20000) !== 0,
  ctrlKey: (flags & 0x40000) !== 0,
  altKey: (flags & 0x80000) !== 0,
  metaKey: (flags & 0x100000) !== 0,
});

const WINDOWS_KEYS = { shift: 0x10, control: 0x11, menu: 0x12, leftWindows: 0x5b, rightWindows: 0x5c };

export const modifiersFromWindowsKeys = (stateOf: (virtualKey: number) => number): ModifierState => {
  const isHeld = (virtualKey: number) => (stateOf(virtualKey) & 0x8000) !== 0;
  return {
    shiftKey: isHeld(WINDOWS_KEYS.shift),
    ctrlKey: isHeld(WINDOWS_KEYS.control),
    altKey: isHeld(WINDOWS_KEYS.menu),
    metaKey: isHeld(WINDOWS_KEYS.leftWindows) || isHeld(WINDOWS_KEYS.rightWindows),
  };
};

const MAC_STATES = { session: 0, hardware: 1 };

const readMacModifiers = modifierReader(
  'CoreGraphics',
  () =>
    foreignFunctions()
      .load('/System/Library/Frameworks/CoreGraphics.framework/CoreGraphics')
      .func('uint64_t CGEventSourceFlagsState(int32_t state)'),
  (flagsState) =>
    modifiersFromMacFlags(Number(flagsState(MAC_STATES.session)) | Number(flagsState(MAC_STATES.hardware))),
);

const readWindowsModifiers = modifierReader(
  'user32',
  () => foreignFunctions().load('user32.dll').func('int16_t __stdcall GetAsyncKeyState(int virtualKey)'),
  modifiersFromWindowsKeys,
);

export const readOsModifiers = (): ModifierState | null => {
  if (process.platform === 'darwin') return readMacModifiers();
  return process.platform === 'win32' ? readWindowsModifiers() : null;
};
