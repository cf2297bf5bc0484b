import type { ForegroundWindowRef } from '../ports/foregroundWindow.ts';

/** Where the keys of one expansion go, and what they wait for. */
export interface StrokeTarget {
  window: ForegroundWindowRef | null;
  isMac: boolean;
  /** Nothing would be lost if the application took only the text. */
  isPlain?: boolean;
  /** Whether the application has answered since the paste was wished for. One that hangs gets no keys until then. */
  isAwake?: () => boolean;
  /** The length of the typed trigger. It goes with the same keys that paste, so that nobody can type in between. */
  replaces?: number;
  /** What was typed on is known to the letter: it is worth more tries to take back all of it. */
  isExact?: boolean;
  hasUnheardKeys: (() => boolean) | undefined;
}
