/** Which application was in front before a window of the program came up: there its paste belongs. */
import type { ForegroundWindow, ForegroundWindowRef } from '#main/ports/foregroundWindow.ts';
import type { PasteOrigin } from '#shared/records.ts';

/** What the shell tells of the program's own windows. */
export interface OwnWindows {
  /** The X11 ids of those that can have the keyboard; empty on other systems. */
  x11Ids(): number[];
  /** The native handle of the main window. */
  mainHandle(): Buffer | null;
  /** One of our windows is on the screen and has the keyboard. */
  hasFocus(): boolean;
}

export type PasteCaptureDecision = 'keep' | 'capture' | 'clear';

/** Null stands for an answer that cannot be told. */
export const decidePasteFocusCapture = (situation: {
  ours: boolean | null;
  ownMainInFront: boolean | null;
  /** An application is remembered from before. */
  held: boolean;
  chain: boolean;
}): PasteCaptureDecision => {
  const { ours, ownMainInFront, held, chain } = situation;
  // However long the user has looked around in the window that asks.
  if (held && chain) return 'keep';
  if (ours !== true || (ownMainInFront === true && !chain)) return 'capture';
  return 'clear';
};

interface PasteTargetSlot {
  target: ForegroundWindowRef | null;
}

export interface PasteTargets {
  /** Remembers what is in front. `chained`: for a window that another one of the program's asked for. */
  note(origin: PasteOrigin, chained: boolean): void;
  pasteTargetSlotFor(origin: PasteOrigin): Readonly<PasteTargetSlot>;
  /** Answers the target and forgets it. */
  takePasteTarget(origin: PasteOrigin): ForegroundWindowRef | null;
  isOwnMainWindowTarget(target: ForegroundWindowRef | null): boolean;
}

export const createPasteTargets = (windows: ForegroundWindow, own: OwnWindows): PasteTargets => {
  const empty = (): PasteTargetSlot => ({ target: null });
  const slots = { window: empty(), ai_command: empty() };
  const nameOf = (origin: PasteOrigin) => (origin === 'ai_command' ? origin : 'window');

  const isOwnMainWindowTarget = (target: ForegroundWindowRef | null) => {
    const handle = target === null ? null : own.mainHandle();
    const address = handle && windows.nativeHandleAddress(handle);
    return Boolean(address) && address === windows.targetWindowAddress(target);
  };

  return {
    note(origin, chained) {
      const slot = nameOf(origin);
      const { target: earlier } = slots[slot];
      try {
        const target = windows.captureForegroundWindow();
        const ours = windows.foregroundIsOurProcess(own.x11Ids());
        const decision = decidePasteFocusCapture({
          ours,
          ownMainInFront: ours && target !== null ? isOwnMainWindowTarget(target) : null,
          held: earlier !== null,
          chain: chained,
        });
        if (decision === 'keep') return;
        slots[slot] = decision === 'capture' && target !== null ? { target } : empty();
      } catch {
        slots[slot] = empty();
      }
    },
    pasteTargetSlotFor: (origin) => slots[nameOf(origin)],
    takePasteTarget(origin) {
      const { target } = slots[nameOf(origin)];
      slots[nameOf(origin)] = empty();
      return target;
    },
    isOwnMainWindowTarget,
  };
};
