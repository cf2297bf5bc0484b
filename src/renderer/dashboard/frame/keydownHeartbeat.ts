/** Tells the main process that keys reach this window: proof that it doesn't hear them if it reads none. */
import { tell } from '../../foundation/bridge.ts';

const EVERY_MS = 500;

/** Keys that write nothing, and those that an input method swallows. */
const SILENT_KEYS = new Set([
  'Control',
  'Shift',
  'Alt',
  'AltGraph',
  'Meta',
  'OS',
  'Super',
  'Hyper',
  'CapsLock',
  'NumLock',
  'ScrollLock',
  'Fn',
  'Dead',
  'Process',
  'Unidentified',
]);

/** Answers how to end it. */
export const startKeydownHeartbeat = (): (() => void) => {
  let sentAt = Number.NEGATIVE_INFINITY;
  const beat = ({ key, repeat, isComposing }: KeyboardEvent) => {
    if (repeat || isComposing || SILENT_KEYS.has(key) || performance.now() - sentAt < EVERY_MS) return;
    sentAt = performance.now();
    tell('sendKeydownHeartbeat');
  };
  window.addEventListener('keydown', beat, true);
  return () => window.removeEventListener('keydown', beat, true);
};
