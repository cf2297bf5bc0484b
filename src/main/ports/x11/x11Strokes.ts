import { openX11Display, type X11Display } from './x11Display.ts';

/**
 * The connection for simulated keys and what must happen in one go with them. While the user's keys are held the X
 * server reads nothing from it, so whoever asks for it ends the hold first.
 */
let strokes: X11Display | null | undefined;
let endHold: (() => void) | null = null;

export const x11Strokes = (): X11Display | null => {
  endHold?.();
  if (strokes === undefined) strokes = openX11Display();
  return strokes;
};

let alone = false;

/** The display answers nobody else while this is so: a question on another connection would wait for ever. */
export const isAlone = (): boolean => alone;

export const whileAlone = <T>(act: () => T): T => {
  alone = true;
  try {
    return act();
  } finally {
    alone = false;
  }
};

export const isHeld = (): boolean => endHold !== null;

/** Answers how to say that the hold is over. */
export const noteHold = (end: () => void): (() => void) => {
  const once = () => {
    if (endHold !== once) return;
    endHold = null;
    end();
  };
  endHold = once;
  return once;
};
