/** The input devices of a Linux machine, as the kernel lists them in /proc/bus/input/devices. */

/** The keyboard that the program's own helper types on. */
export const OWN_UINPUT_DEVICE_NAME = 'Tandrivel Raradi Virtual Keyboard';

const EV_KEY = 1;
const KEY_A = 30;
const KEY_Z = 44;
const KEY_SPACE = 57;
const BTN_LEFT = 272;

export type WordWidth = 32 | 64;

export interface ProcInputDevice {
  name: string;
  handlers: string[];
  /** Such as "event3"; null when programs can't read it. */
  eventNode: string | null;
  isOwnUinput: boolean;
  isKeyboard: boolean;
  isPointer: boolean;
}

/** The words are hexadecimal, the last one holding the lowest bits. */
export const bitmapHasBit = (words: readonly string[], bit: number, width: WordWidth): boolean => {
  const word = words[words.length - 1 - Math.floor(bit / width)];
  if (!word || !/^[0-9a-f]+$/i.test(word)) return false;
  return ((BigInt(`0x${word}`) >> BigInt(bit % width)) & 1n) === 1n;
};

const wordsOf = (text: string | undefined) => text?.trim().split(/\s+/).filter(Boolean) ?? [];

const parseBlock = (block: string, width: WordWidth): ProcInputDevice => {
  const line = (start: string) =>
    block
      .split('\n')
      .find((text) => text.startsWith(start))
      ?.slice(start.length);
  const name = /"(.*)"/.exec(line('N: Name=') ?? '')?.[1] ?? '';
  const handlers = wordsOf(line('H: Handlers='));
  const keys = wordsOf(line('B: KEY='));
  const isOwnUinput = name === OWN_UINPUT_DEVICE_NAME;
  const has = (...bits: number[]) => bits.every((bit) => bitmapHasBit(keys, bit, width));
  return {
    name,
    handlers,
    eventNode: handlers.find((handler) => /^event\d+$/.test(handler)) ?? null,
    isOwnUinput,
    isKeyboard:
      !isOwnUinput && bitmapHasBit(wordsOf(line('B: EV=')), EV_KEY, width) && has(KEY_A, KEY_Z, KEY_SPACE),
    isPointer: !isOwnUinput && has(BTN_LEFT),
  };
};

export const parseProcBusInputDevices = (text: string, width: WordWidth): ProcInputDevice[] =>
  text
    .split(/\n\s*\n/)
    .filter((block) => block.trim())
    .map((block) => parseBlock(block, width));

/** The kernel prints words as long as the processor's. */
export const wordWidth = (arch: string = process.arch): WordWidth =>
  arch === 'ia32' || arch === 'arm' ? 32 : 64;
