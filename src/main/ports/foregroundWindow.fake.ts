import { type ForegroundWindow, unknownForegroundWindow } from './foregroundWindow.ts';

export interface FakeForegroundWindow extends ForegroundWindow {
  /** The X11 id of the window in front; set it to play a user who changes windows. Null: cannot be told. */
  front: number | null;
}

export const fakeForegroundWindow = (front: number | null = 1): FakeForegroundWindow => {
  const isFront: ForegroundWindow['foregroundIsExactWindow'] = (target) =>
    fake.front === null || typeof target !== 'object' || !target ? null : fake.front === target.x11;
  const fake: FakeForegroundWindow = {
    ...unknownForegroundWindow,
    front,
    captureForegroundWindow: () => (fake.front === null ? null : { x11: fake.front }),
    restoreForegroundWindow(target) {
      if (typeof target === 'object' && target) fake.front = target.x11;
    },
    foregroundIsOurProcess: (own = []) => (fake.front === null ? null : own.includes(fake.front)),
    foregroundIsExactWindow: isFront,
    whileInFront(target, act) {
      if (isFront(target) === false) return false;
      act();
      return true;
    },
  };
  return fake;
};
