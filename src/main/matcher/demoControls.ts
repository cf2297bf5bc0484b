import type { TriggerIndex } from '#main/triggers/triggerIndex.ts';
import type { DemoArmAnswer, DemoArmRequest } from '#shared/records.ts';
import type { DemoSlot } from './demoSlot.ts';

/** What others may do with the tutorial's live trigger. */
export interface DemoControls {
  arm(request: Partial<DemoArmRequest>): DemoArmAnswer;
  disarm(): DemoArmAnswer;
  isArmed(): boolean;
  /** Sets whether the word alone fires the demo too. */
  setBareTwin(on: boolean): { armed: boolean; literals: string[] };
  /** Sets whether the word alone is reported. */
  setBareWatch(on: boolean): { armed: boolean; watching: boolean };
  /** The demo's reports carry this number from now on. */
  setAttempt(attempt: number | null): { attempt: number | null };
  attempt(): number | null;
  /** Whether the demo that went through a window reached the application. */
  windowPasted(pasted: boolean): void;
}

interface Parts {
  demo: DemoSlot;
  index: TriggerIndex;
  rebuildIndex(): void;
  windowPasted(pasted: boolean): void;
}

export const createDemoControls = ({ demo, index, rebuildIndex, windowPasted }: Parts): DemoControls => {
  const isArmed = () => demo.literal() !== null;
  const answer = () => ({ armed: isArmed(), literal: demo.literal(), indexSize: index.size });
  return {
    arm(request) {
      demo.arm(request);
      rebuildIndex();
      return answer();
    },
    disarm() {
      demo.disarm();
      rebuildIndex();
      return answer();
    },
    isArmed,
    setBareTwin(on) {
      demo.setBareTwin(on);
      rebuildIndex();
      return { armed: isArmed(), literals: demo.literals() };
    },
    setBareWatch(on) {
      demo.setBareWatch(on);
      return { armed: isArmed(), watching: demo.isWatching() };
    },
    setAttempt(attempt) {
      demo.setAttempt(attempt);
      return { attempt: demo.attempt() };
    },
    attempt: demo.attempt,
    windowPasted,
  };
};
