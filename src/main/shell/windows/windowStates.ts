/** What is remembered of each window that comes and goes: whether it may still be shown, and when it may hide. */
import type { ReadyKind } from './windowKinds.ts';

export interface WindowState {
  /** Counts every show and hide, so that whoever waits for one can tell that another came between. */
  session: number;
  /** Until this time a lost focus is the echo of our own show. */
  graceUntil: number;
  /** The user wants to keep it open. */
  pinned: boolean;
  /** A click elsewhere sends it away. */
  hidesOnBlur: boolean;
  /** macOS takes the focus away once while a window comes onto the current Space. */
  ignoresNextBlur: boolean;
}

const states = new Map<ReadyKind, WindowState>();

export const stateOf = (kind: ReadyKind): WindowState => {
  const state = states.get(kind) ?? {
    session: 0,
    graceUntil: 0,
    pinned: false,
    hidesOnBlur: false,
    ignoresNextBlur: false,
  };
  states.set(kind, state);
  return state;
};
