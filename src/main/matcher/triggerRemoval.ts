import { logger } from '#main/log.ts';
import { TypedOnError, WindowChangedError } from '#main/output/strokeErrors.ts';
import type { ForegroundWindowRef } from '#main/ports/foregroundWindow.ts';
import { pause } from '#shared/pause.ts';
import { codePoints, countBackspaces } from '#shared/text.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { createDeletionCheck, survivingCharacters } from './deletionCheck.ts';
import type { InjectionProbe } from './injectionProbe.ts';
import type { MatcherDeps } from './matcherDeps.ts';

const log = logger('inlineMatcher');

/** Some X11 applications lose keys that come faster. */
const BACKSPACE_PACE_MS = 15;
const AFTER_KEYS_MS = 60;
const AFTER_HELPER_MS = 30;
const READS_WITHIN_MS = 500;
const CONFIRM_SURVIVORS_MS = 90;

/** What to take away, and the window in which it was typed. */
export interface TypedTrigger {
  characters: number;
  typed: string;
  window: ForegroundWindowRef | null;
  /** Where a window of ours comes next. Without one, what is typed meanwhile goes back in behind the snippet. */
  beforeWindow?: {
    /** Right before the keys: nothing stands behind the trigger, so that they take only that. */
    isLast(): boolean;
    /** Whether the window is still coming: what the user types behind the keys waits for it. */
    isOpening(): boolean;
  };
}

export interface TriggerRemoval {
  /** Deletes what was typed; `fast` sends all keys at once and waits for nothing. Answers whether the helper did it. */
  clearTypedTrigger(trigger: TypedTrigger, fast: boolean): Promise<boolean>;
}

/**
 * Takes the typed trigger out of the application in front, by keys. Never by selecting it: which arrow key leads back
 * to its start depends on the direction of the field, and the wrong one selects what stands behind the caret.
 */
export const createTriggerRemoval = (
  { platform, keys, output, textBeforeCaret, foreground }: MatcherDeps,
  probe: InjectionProbe,
): TriggerRemoval => {
  const { waylandInject } = output;
  const onLinux = platform === 'linux';
  const check = createDeletionCheck(textBeforeCaret);
  const pressBeforeWindow = (
    window: TypedTrigger['window'],
    times: number,
    { isLast, isOpening }: NonNullable<TypedTrigger['beforeWindow']>,
  ) => {
    let isDue = false;
    const deletes = output.takeBack(times);
    const press = () => {
      isDue = isLast();
      if (isDue) keys.tapAll(...deletes);
    };
    if (!output.pressThenHold(window, press, () => !isDue || !isOpening())) throw new WindowChangedError();
    if (!isDue) throw new TypedOnError();
  };

  /** The user may change windows between two presses: none may delete anything in the other one. */
  const pressBackspace = async ({ window, beforeWindow }: TypedTrigger, times: number, fast: boolean) => {
    const press = (count: number) => {
      const deletes = output.takeBack(count);
      const inFront = foreground.whileInFront(window, () => keys.tapAll(...deletes));
      if (!inFront) throw new WindowChangedError();
    };
    if (beforeWindow) return pressBeforeWindow(window, times, beforeWindow);
    if (fast || !onLinux) return press(times);
    for (let done = 0; done < times; done += 1) {
      if (done > 0) await pause(BACKSPACE_PACE_MS);
      press(1);
    }
  };

  const isInFront = ({ window }: TypedTrigger) => foreground.foregroundIsExactWindow(window) !== false;
  const prepareKeys = async (trigger: TypedTrigger) => {
    await output.waitPasteModifiersClear();
    if (!isInFront(trigger)) throw new WindowChangedError();
  };

  /** An application that was busy may have lost some of the keys: what is left goes once more. */
  const correct = async (trigger: TypedTrigger, before: string) => {
    const { typed } = trigger;
    const remnant = async () => {
      const after = isInFront(trigger) ? await check.read(typed) : null;
      return after === null ? null : survivingCharacters(typed, before, after);
    };
    const first = await remnant();
    if (!first) return;
    await pause(CONFIRM_SURVIVORS_MS);
    if ((await remnant()) !== first) return;
    log.warn(`deletion verify: ${first} trigger characters survived — correcting once`);
    await prepareKeys(trigger);
    const survivors = countBackspaces(codePoints(typed).slice(0, first).join(''));
    probe.arm(survivors + 1);
    await pressBackspace(trigger, survivors, false);
    await pause(AFTER_KEYS_MS);
    log.info(`deletion verify: after correction remaining=${(await remnant()) ?? 'unobservable'}`);
  };

  return {
    async clearTypedTrigger(trigger, fast) {
      const { characters, typed } = trigger;
      const startedAt = Date.now();
      const verified = onLinux && !fast && !waylandInject.isActive();
      const before = verified ? await check.read(typed) : null;

      const byHelper = waylandInject.isActive() ? waylandInject.backspaceTracked(characters) : undefined;
      if (byHelper) {
        await byHelper;
        await pause(AFTER_HELPER_MS);
      } else {
        if (!fast) await prepareKeys(trigger);
        await pressBackspace(trigger, characters, fast);
        const hasRead = trigger.beforeWindow && output.patienceWith(trigger.window);
        if (!fast) await pause(AFTER_KEYS_MS);
        // Keys that it has yet to read would go to the window that comes.
        if (hasRead) await waitUntil(hasRead, 5, READS_WITHIN_MS);
      }
      if (onLinux) {
        const how = byHelper ? 'helper' : 'keys';
        log.debug(`deleted ${characters} by ${how}${fast ? ' (fast)' : ''} in ${Date.now() - startedAt}ms`);
      }
      if (before !== null) await correct(trigger, before);
      return byHelper !== undefined;
    },
  };
};
