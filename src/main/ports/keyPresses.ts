import type { ForegroundWindowRef } from './foregroundWindow.ts';
import type { KeyName } from './keys.ts';

/**
 * Knows of each key press as soon as the system has handled it. The keyboard hook reports it a moment later, on a
 * busy computer many milliseconds.
 */
export interface KeyPresses {
  /** Presses count from here on, until `stop`. Somebody must ask for the latest one now and then. */
  listen(): void;
  stop(): void;
  /** The time of the latest one, on the clock of the hook's events; 0 as long as there was none. */
  latest(): number;
}

export interface CountedKeyPresses {
  /**
   * Presses count from here on, until `stop`, while that window has the keyboard; for null they count anywhere. Modifiers
   * don't, nor does the hotkey with these keys.
   */
  countIn(target: ForegroundWindowRef | null, hotkey?: readonly KeyName[]): void;
  stop(): void;
  /** How many presses there were, those by the program itself included; 0 where there is no telling. */
  count(): number;
}
