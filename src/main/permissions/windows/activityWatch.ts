/**
 * Windows hides the keys that go to a program with more rights. That somebody types there shows all the same: there
 * is input, and the mouse stands still.
 */
import type { InputActivity } from '#main/ports/windows/windowsIntegrity.ts';
import { timerBag } from '#shared/timerBag.ts';

const SAMPLE_MS = 100;

export interface InputActivitySample extends InputActivity {
  /** The program in front has more rights than this one. */
  above: boolean | null;
}

export const judgeActivityTick = (before: InputActivitySample | null, now: InputActivitySample): boolean => {
  if (before?.above !== true || now.above !== true) return false;
  if (before.lastInputTick === null || now.lastInputTick === null || !before.cursor || !now.cursor)
    return false;
  const standsStill = before.cursor.x === now.cursor.x && before.cursor.y === now.cursor.y;
  return before.lastInputTick !== now.lastInputTick && standsStill;
};

interface Needs {
  platform: NodeJS.Platform;
  /** Expansion is on. */
  isActive(): boolean;
  isForegroundAboveUs(): boolean | null;
  read(): InputActivity;
  onTick(): void;
}

export const createActivityWatch = (needs: Needs) => {
  const timers = timerBag();
  let last: InputActivitySample | null = null;

  const look = () => {
    if (!needs.isActive()) {
      last = null;
      return;
    }
    const sample = { above: needs.isForegroundAboveUs(), ...needs.read() };
    const typed = judgeActivityTick(last, sample);
    last = sample;
    if (typed) needs.onTick();
  };

  return {
    start(): void {
      if (needs.platform !== 'win32' || timers.has('sample')) return;
      timers.every('sample', SAMPLE_MS, () => {
        try {
          look();
        } catch {
          // A look that fails is made good by the next one.
        }
      });
    },
    stop(): void {
      timers.stopAll();
      last = null;
    },
  };
};
