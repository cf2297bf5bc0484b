/** How each system selects and copies the text before the caret. */
import type { KeyName } from '#main/ports/keys.ts';

export type Chord = readonly KeyName[];

export interface CaptureTable {
  /** The word before the caret: the chords, and the pause between them. */
  word: readonly Chord[];
  wordPauseMs: number;
  /** From the caret to the start of the line. */
  line: readonly Chord[];
  /** The same in a script that runs to the left: the first attempt, and the later ones, which go the other way. */
  lineToLeft?: readonly [Chord, Chord];
  /** The least waits before the copy, an attempt each. The first may be nothing: all keys go out at once then. */
  settleMs: readonly [number, number, number];
}

const CONTROL: Pick<CaptureTable, 'word' | 'line'> = {
  word: [
    ['leftControl', 'left'],
    ['leftShift', 'leftControl', 'right'],
  ],
  line: [['leftShift', 'home']],
};

const windows: CaptureTable = { ...CONTROL, wordPauseMs: 8, settleMs: [35, 150, 300] };
const mac: CaptureTable = {
  word: [
    ['leftAlt', 'left'],
    ['leftAlt', 'leftShift', 'right'],
  ],
  wordPauseMs: 8,
  line: [['leftCommand', 'leftShift', 'left']],
  lineToLeft: [
    ['leftCommand', 'leftShift', 'right'],
    ['leftCommand', 'leftShift', 'left'],
  ],
  settleMs: [35, 150, 300],
};
/** X11 hands the keys over in order, so what the user types on can't come between them. */
const linux: CaptureTable = { ...CONTROL, wordPauseMs: 10, settleMs: [0, 170, 320] };

export const captureTableFor = (platform: NodeJS.Platform): CaptureTable => {
  if (platform === 'win32') return windows;
  return platform === 'linux' ? linux : mac;
};
