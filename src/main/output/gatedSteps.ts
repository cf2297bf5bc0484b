import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { logger } from '../log.ts';
import type { ForegroundWindow } from '../ports/foregroundWindow.ts';
import type { KeyGates } from '../ports/keyGates.ts';
import type { KeyHold } from '../ports/keyHold.ts';
import type { KeySender } from '../ports/keySender.ts';
import type { KeyName } from '../ports/keys.ts';
import type { StepKey } from './behindList.ts';
import { TypedOnError, WindowChangedError } from './strokeErrors.ts';
import type { StrokeTarget } from './strokeTarget.ts';

const log = logger('resourceExpander');

/** Pages and dialogs answer to a key a little later, such as with the next field. */
const AFTER_KEY_MS = 50;
const WATCHED_MS = 60_000;
const LOOK_EVERY_MS = 8;
const GRABBED_MS = 500;
/** A modifier that is pressed anew each time doesn't hold the steps up for ever, nor does a key that repeats by itself. */
const FREE_MOMENTS = 5;
const MOST_MOMENTS = 100;

/** What is to be typed, and what happens beside it. */
export interface StepJob {
  /** Keys, and texts of whatever kind. Asked again right before the keys, since the last moment may add to them. */
  steps(): readonly ({ key: StepKey } | object)[];
  /** Brings the text with this number onto the clipboard. */
  offer(step: number): Promise<void>;
  /** The first step was a text, and it has arrived. */
  hasBegun?(): void;
  /** How many characters typed on are taken back first. */
  lastMoment?(): Promise<number>;
}

export interface StepsDone {
  done: number;
  /** Keys were pressed: what gives way to the first step is gone. */
  hasPressed: boolean;
  /** False once it is certain that nobody wanted the text of the next one. */
  isTaken: boolean;
}

export const NOT_IN_ONE_GO: StepsDone = { done: 0, hasPressed: false, isTaken: true };

interface GatedStepsParts {
  keys: KeySender;
  windows: Pick<ForegroundWindow, 'foregroundIsExactWindow' | 'whileInFront'>;
  keyHold: KeyHold;
  gates(): KeyGates | null;
  untilUserLetsGo(): Promise<void>;
  /** Enter and Tab, while the user holds them. */
  heldStepKeys(): readonly KeyName[];
  takeBack(characters: number): readonly (readonly KeyName[])[];
  /** How long the application in front needs between keys. */
  pauseMs(): number;
}

/**
 * Presses all steps at once, so that nobody can type in between: each waits in the system's queue until the one before has
 * had its effect. Answers how many were; the others reached nobody.
 */
export const createGatedSteps = (parts: GatedStepsParts) => {
  const { keys, windows, keyHold, untilUserLetsGo } = parts;
  let works: Promise<boolean> | undefined;

  const isInFront = ({ window }: StrokeTarget) => windows.foregroundIsExactWindow(window) !== false;

  const press = async (target: StrokeTarget, chord: readonly KeyName[], job: StepJob, gates: KeyGates) => {
    const began = performance.now();
    const pauseMs = parts.pauseMs();
    for (let moments = 0; moments < MOST_MOMENTS; moments += 1) {
      const takenBack = (await job.lastMoment?.()) ?? 0;
      await untilUserLetsGo();
      const steps = job.steps();
      const deletes = parts.takeBack((target.replaces ?? 0) + takenBack);
      const apart = pauseMs > 0 ? deletes.length : 0;
      const run = gates.prepare(apart + steps.length);
      if (!run) {
        // The hotkey that called for the snippet may be down still.
        if (performance.now() - began >= GRABBED_MS) return null;
        await pause(LOOK_EVERY_MS);
        continue;
      }
      let isPressed = false;
      const held = steps.some((step) => 'key' in step) ? parts.heldStepKeys() : [];
      const wasInFront = windows.whileInFront(target.window, () => {
        const isFree = keyHold.aim() || moments >= FREE_MOMENTS;
        if (!isFree || (job.lastMoment && target.hasUnheardKeys?.())) return;
        isPressed = true;
        run.arm();
        keyHold.begin(false);
        // By themselves they would split the strokes.
        if (held.length > 0) keys.release(...held);
        keys.tapAll(
          ...deletes.flatMap((chord) => (apart > 0 ? [chord, ['gate'] as const] : [chord])),
          ...steps.flatMap((step) => ['key' in step ? [step.key] : chord, ['gate'] as const]),
        );
      });
      if (isPressed) return { run, steps, apart, pauseMs };
      run.cancel();
      if (!wasInFront) throw new WindowChangedError();
    }
    throw new TypedOnError();
  };

  return async (
    target: StrokeTarget,
    chord: readonly KeyName[],
    job: StepJob & { untilTaken(onLate: () => void): Promise<boolean> },
  ): Promise<StepsDone> => {
    const gates = parts.gates();
    works ??= gates?.works(() => keys.tap('gate')) ?? Promise.resolve(false);
    if (!gates || !(await works)) return NOT_IN_ONE_GO;
    const [first] = job.steps();
    if (first && !('key' in first)) await job.offer(0);
    await keyHold.untilLossHeard(target.window);
    const pressed = await press(target, chord, job, gates);
    if (!pressed) return NOT_IN_ONE_GO;

    const { run, steps, apart, pauseMs } = pressed;
    let dropped: 'late' | 'elsewhere' | null = null;
    let isOver = false;
    const drop = (why: 'late' | 'elsewhere') => {
      if (dropped || isOver) return;
      dropped = run.drop() ? why : 'elsewhere';
      log.info(`the other steps are taken back: ${why}`);
    };
    // Whoever changes windows has the keyboard there at once.
    void waitUntil(
      () => {
        if (!isInFront(target)) drop('elsewhere');
        else if (run.isLate()) drop('late');
        return isOver || dropped !== null;
      },
      LOOK_EVERY_MS,
      WATCHED_MS,
    );
    const openGate = (gate: number) => {
      let isOpen = false;
      const open = () => {
        isOpen = run.open(gate);
      };
      if (!windows.whileInFront(target.window, open)) drop('elsewhere');
      if (!isOpen) throw new WindowChangedError();
    };
    try {
      for (let gate = 0; gate < apart; gate += 1) {
        await pause(pauseMs);
        openGate(gate);
      }
      for (const [at, step] of steps.entries()) {
        const next = steps[at + 1];
        if (!('key' in step)) {
          if (!(await job.untilTaken(() => drop('late'))))
            return { done: at, hasPressed: true, isTaken: false };
          if (at === 0) job.hasBegun?.();
        } else if (next) await pause(AFTER_KEY_MS);
        if (next && !('key' in next) && !dropped) await job.offer(at + 1);
        if (dropped === 'elsewhere') throw new WindowChangedError();
        if (dropped) return { done: at + 1, hasPressed: true, isTaken: true };
        keyHold.begin(false);
        openGate(apart + at);
      }
      isOver = true;
      return { done: steps.length, hasPressed: true, isTaken: true };
    } finally {
      drop('late');
      isOver = true;
    }
  };
};
