/** What becomes of the keys that Windows shows a program before anybody else gets them. */
import { KEYEVENTF_EXTENDEDKEY, KEYEVENTF_KEYUP, type KeyboardInput } from './windowsInputs.ts';

/** What the thread that holds them is told meanwhile, by a number that Windows leaves to programs. */
export const LET_GO = 0x8001;

/** One key event, as a low-level hook hears of it. */
export interface HookedKey {
  virtualKey: number;
  scanCode: number;
  flags: number;
}

const LLKHF = { extended: 1, injected: 0x10, up: 0x80 };
const MODIFIERS = new Set([0xa0, 0xa1, 0xa2, 0xa3, 0xa4, 0xa5, 0x5b, 0x5c]);
/** AltGr brings a left Ctrl along, which the system adds by itself when AltGr is given back. */
const ALTGR_CONTROL = 0x200;

export interface HeldKeys {
  /** True: the key is held back. */
  take(key: HookedKey): boolean;
  /** All so far, in order, to be pressed again. */
  giveBack(): KeyboardInput[];
}

export const createHeldKeys = (): HeldKeys => {
  let waiting: KeyboardInput[] = [];
  /** Keys whose press was held back, so that their release must not overtake it. */
  const down = new Set<number>();

  const inputOf = ({ virtualKey, scanCode, flags }: HookedKey, isUp: boolean): KeyboardInput => ({
    virtualKey,
    scanCode,
    flags: (flags & LLKHF.extended ? KEYEVENTF_EXTENDEDKEY : 0) | (isUp ? KEYEVENTF_KEYUP : 0),
  });

  return {
    take(key) {
      const { virtualKey, flags, scanCode } = key;
      if (flags & LLKHF.injected) return false;
      const isUp = (flags & LLKHF.up) !== 0;
      if (isUp && !down.has(virtualKey)) {
        // Shift from before goes up now, or the paste keys would mean something else; the letters behind it keep theirs.
        if (MODIFIERS.has(virtualKey) && waiting.length > 0)
          waiting = [inputOf(key, false), ...waiting, inputOf(key, true)];
        return false;
      }
      if (isUp) down.delete(virtualKey);
      else down.add(virtualKey);
      if (!(scanCode & ALTGR_CONTROL)) waiting.push(inputOf(key, isUp));
      return true;
    },
    giveBack() {
      const all = waiting;
      waiting = [];
      return all;
    },
  };
};
