/**
 * Lets the keys of several steps wait in the system's queue, each behind a gate, and what the user types on behind all of
 * them. A gate is a key that no keyboard has: the system stops there until it is told to go on.
 */
export interface KeyGates {
  /** Answers null where nothing would stop, such as while another program has the keyboard to itself. */
  prepare(gates: number): KeyRun | null;
  /** Whether the key does what it should; `press` presses it. */
  works(press: () => void): Promise<boolean>;
}

export interface KeyRun {
  /** To be called right before the keys. From here on everything goes on by itself after a while. */
  arm(): void;
  /** The keys were not pressed after all. */
  cancel(): void;
  /** The gates are numbered from 0. Answers false when the time was over. */
  open(gate: number): boolean;
  /** Whatever still waits in front of the last gate reaches nobody. Answers false when the time was over. */
  drop(): boolean;
  /** That while is nearly over. */
  isLate(): boolean;
  /** The first gate has been reached. */
  isShut(): boolean;
}
