import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { logger } from '../log.ts';
import type { ForegroundWindow, ForegroundWindowRef } from '../ports/foregroundWindow.ts';
import type { KeyGates } from '../ports/keyGates.ts';
import { type KeyHold, noKeyHold } from '../ports/keyHold.ts';
import type { KeySender } from '../ports/keySender.ts';
import type { KeyName } from '../ports/keys.ts';
import {
  asksAboutHtml,
  beginsLineBehindList,
  holdsOwnDesktop,
  pastesUnseen,
  pauseBetweenKeys,
} from './applications.ts';
import { type StepKey, steppingBackIntoList } from './behindList.ts';
import type { PasteChords } from './foregroundPasteKeys.ts';
import { createGatedSteps, NOT_IN_ONE_GO, type StepJob, type StepsDone } from './gatedSteps.ts';
import { intoCell } from './intoCell.ts';
import { MAX_WAIT_MS, MODIFIER_KEYS } from './pasteModifierGuard.ts';
import type { PrimaryMirror } from './primaryMirror.ts';
import { OwnDesktopError, TypedOnError, WindowChangedError } from './strokeErrors.ts';
import type { StrokeTarget } from './strokeTarget.ts';
import { RESTORE_MS } from './userClipboard.ts';
import type { PasteKind, WaylandInject } from './waylandInject.ts';

const log = logger('resourceExpander');

const BEFORE_KEY_MS = 80;
export const AFTER_STEP_MS = 50;
const RETRY_MS = 80;
const HELD_POLL_MS = 8;
const AWAKE_POLL_MS = 1;
/** Expansions elsewhere don't wait for ever for an application that hangs. */
const HANGS_MS = 10_000;
const LONG_MS = 100;
/** The modifiers with which the shortcuts begin that paste. */
const PASTE_MODIFIERS: readonly (string | null)[] = ['Ctrl', 'Shift'];
const SPOILING_KEYS: readonly KeyName[] = [...Object.values(MODIFIER_KEYS).flat(), 'v'];
/** While the application asks for the clipboard, and again once it has the answer. */
const WAKE_AFTER_MS = [8, 17, 35, 90];
const WAKE_EVERY_MS = 90;
/** A window that only flashes up, as other programs' do while they start, must not cost the text. */
const FLASH_MS = 500;
/** Whose keys come in between this many times in a row gets the snippet where it falls. */
const LAST_MOMENTS = 5;
/** Where the snippet replaces a trigger, it gives up instead: such as when a key repeats by itself. */
const MOST_MOMENTS = 50;

export interface PasteStrokesDeps {
  keys: KeySender;
  windows: Pick<
    ForegroundWindow,
    'captureForegroundWindow' | 'foregroundIsExactWindow' | 'whileInFront' | 'wake'
  >;
  /** Absent where keys can't overtake a paste. */
  keyHold?: KeyHold;
  /** Where several steps can wait in the system's queue. */
  keyGates?: () => KeyGates | null;
  primaryMirror: PrimaryMirror;
  pasteChords: PasteChords;
  wayland: Pick<WaylandInject, 'isActive' | 'key' | 'pasteTracked' | 'pasteOnClearTracked'>;
  waitPasteModifiersClear(): Promise<unknown>;
  /** The class of the window in front; null where there is none. */
  getForegroundLinuxClass?(): string | null;
  /** Whether an input method runs. */
  hasInputMethod?(): boolean;
  /** Whether the window in front shows pages of the web. */
  isBrowserInFront?(): boolean;
  /** The keys that delete so many typed characters in the application in front. */
  takeBack(characters: number): readonly (readonly KeyName[])[];
  /** X11: a key of the user's that would make another chord of the paste keys, by its name. */
  heldKey?(): string | null;
  heldStepKeys?(): readonly KeyName[];
}

/** The keys that an expansion presses. They throw when another window has come to the front. */
export interface PasteStrokes {
  /**
   * `lastMoment` runs right before the keys and answers how many typed characters they take back first. It runs again
   * when the user has typed meanwhile.
   */
  paste(target: StrokeTarget, terminal: boolean, lastMoment?: () => Promise<number>): Promise<void>;
  /** Asks for a sign of life, which `StrokeTarget` takes along. */
  patienceWith(window: ForegroundWindowRef | null): () => boolean;
  press(target: StrokeTarget, key: StepKey, lastMoment?: () => Promise<number>): Promise<void>;
  /** Whether even a single text goes by `inOneGo`, which leaves the application time between the keys. */
  losesQuickKeys(): boolean;
  /** The same steps as the application in front needs them. `isTyping`: they take the place of what was typed there. */
  forApplication<Step extends object>(
    steps: readonly Step[],
    isTyping: boolean,
  ): readonly (Step | { key: 'backspace' })[];
  /**
   * Several steps, between which nothing that the user types can come. Answers how many were done: the others are still
   * to do, one by one.
   */
  inOneGo(target: StrokeTarget, terminal: boolean, job: StepJob): Promise<StepsDone>;
  /** To be called before the text comes onto the clipboard of which `isTaken` shall tell. */
  expectText(): void;
  /** False once it is certain that nobody wanted the text. */
  isTaken(withinMs?: number): Promise<boolean>;
  /** What was typed on may stand in front of the text that was pasted last. */
  wasOvertaken(): boolean;
  /** The application has what was pasted last, and the user is about to press a shortcut: maybe to paste their own. */
  isClipboardWanted(): boolean;
}

export const createPasteStrokes = (deps: PasteStrokesDeps): PasteStrokes => {
  const { keys, windows, primaryMirror, pasteChords, wayland, waitPasteModifiersClear, takeBack } = deps;
  const { keyHold = noKeyHold, heldKey = () => null, heldStepKeys = () => [], keyGates } = deps;
  const { getForegroundLinuxClass = () => null, hasInputMethod = () => false } = deps;
  const { isBrowserInFront = () => false } = deps;
  let hasArrived = false;

  /**
   * The user may change windows at any moment: nothing may land in the other one. `isDue` is asked right before the
   * keys; answers whether they were pressed. With `held`, what the user types on waits behind the text.
   */
  const tap = (
    { window, replaces = 0 }: StrokeTarget,
    chord: readonly KeyName[],
    takenBack = 0,
    isDue: (isFree: boolean) => boolean = () => true,
    held = false,
  ): boolean => {
    let due = false;
    const deletes = takeBack(replaces + takenBack);
    const press = () => {
      due = isDue(!held || keyHold.aim());
      if (!due) return;
      keys.tapAll(...deletes);
      keys.tap(...chord);
      if (held) keyHold.begin();
    };
    if (!windows.whileInFront(window, press)) throw new WindowChangedError();
    return due;
  };
  /**
   * Once another window was in front, what was typed may stand there: nothing is taken back for it, and `isDue` is
   * only waited for.
   */
  const tapOnceInFront = async (
    target: StrokeTarget,
    chord: readonly KeyName[],
    takenBack: number | undefined,
    isDue: (isFree: boolean) => boolean,
    held: boolean,
  ): Promise<boolean> => {
    const startedAt = performance.now();
    for (let wasAway = false; ; await pause(HELD_POLL_MS)) {
      try {
        const pressed = tap(target, chord, takenBack, isDue, held);
        if (pressed || !wasAway) return pressed;
        if (target.replaces) throw new WindowChangedError();
      } catch (error) {
        if (takenBack || !(error instanceof WindowChangedError)) throw error;
        wasAway = true;
      }
      if (performance.now() - startedAt >= FLASH_MS) throw new WindowChangedError();
    }
  };
  const pressAtLastMoment = async (
    target: StrokeTarget,
    chord: readonly KeyName[],
    lastMoment: (() => Promise<number>) | undefined,
    held: boolean,
  ) => {
    for (let pressed = false, moments = 1; !pressed; moments += 1) {
      if (target.replaces && moments > MOST_MOMENTS) throw new TypedOnError();
      const takenBack = await lastMoment?.();
      await untilUserLetsGo();
      const isDue = (isFree: boolean) => {
        const isLast = moments >= LAST_MOMENTS;
        const falls = !target.replaces && moments >= (target.isExact ? MOST_MOMENTS : LAST_MOMENTS);
        const hasTyped = lastMoment !== undefined && target.hasUnheardKeys?.() === true;
        return (isFree || isLast) && (!hasTyped || falls);
      };
      pressed = await tapOnceInFront(target, chord, takenBack, isDue, held);
    }
  };
  /** For the helper, which presses the keys by itself. */
  const checkWindow = ({ window }: StrokeTarget) => {
    if (windows.foregroundIsExactWindow(window) === false) throw new WindowChangedError();
  };

  /** The input helper of a Wayland session pastes; false when it cannot. */
  const pasteThroughHelper = async (kind: PasteKind): Promise<boolean> => {
    if (!wayland.isActive()) return false;
    const onClear = wayland.pasteOnClearTracked(kind);
    if (onClear) {
      const result = await (kind === 'shift-insert'
        ? primaryMirror.holdPrimaryRestoreUntil(onClear)
        : onClear);
      if (result !== 'dropped') return true;
    }
    const plain = wayland.pasteTracked(kind);
    await plain;
    return plain !== undefined;
  };

  /** The user may be in the middle of a shortcut: its keys come up by themselves, or the program lets go of them. */
  const untilUserLetsGo = async () => {
    await waitPasteModifiersClear();
    keyHold.letGo();
    const held = heldKey();
    if (held === null) return;
    const startedAt = performance.now();
    const isFree = await waitUntil(() => heldKey() === null, HELD_POLL_MS, MAX_WAIT_MS);
    log.info(`paste keys waited ${Math.round(performance.now() - startedAt)}ms for a held ${held}`);
    if (!isFree) keys.release(...SPOILING_KEYS);
  };

  /** A browser that a busy computer halts overlooks what it is told, until something else comes. */
  const keepAwake = async (window: ForegroundWindowRef | null, pasted: Promise<unknown>) => {
    let isOver = false;
    const end = () => {
      isOver = true;
    };
    pasted.then(end, end);
    for (let round = 0; !isOver; round += 1) {
      await pause(WAKE_AFTER_MS[round] ?? WAKE_EVERY_MS);
      windows.wake(window);
    }
    for (const ms of WAKE_AFTER_MS) {
      await pause(ms);
      windows.wake(window);
    }
  };

  /**
   * What is typed into an application that hangs would overtake the text once it wakes up: it is taken back then, as long
   * as it is text. Other windows are left to the checks that follow.
   */
  const untilAwake = async ({ window, replaces, isAwake = keyHold.patienceWith(window) }: StrokeTarget) => {
    if (isAwake()) return;
    const startedAt = performance.now();
    const isOver = () => isAwake() || windows.foregroundIsExactWindow(window) === false;
    const isBack = await waitUntil(isOver, AWAKE_POLL_MS, HANGS_MS);
    const ms = Math.round(performance.now() - startedAt);
    if (ms >= LONG_MS) log.info(`the application ${isBack ? 'hung for' : 'still hangs after'} ${ms}ms`);
    if (!isBack && replaces) throw new TypedOnError();
  };

  const chordFor = async (
    { isMac, isPlain = false }: StrokeTarget,
    terminal: boolean,
  ): Promise<readonly KeyName[]> => {
    if (holdsOwnDesktop(getForegroundLinuxClass())) throw new OwnDesktopError();
    if (isMac) return ['leftCommand', 'v'];
    // The PRIMARY selection has the text already.
    if (terminal) return pasteChords.foregroundPasteKeys(true, { primary: false });
    // Ctrl+V is a command in the terminals of some pages, and Shift makes some editors drop the formatting.
    const isLetter = keys.hasKey('v') && !(isPlain && isBrowserInFront());
    return isLetter ? ['leftControl', 'v'] : ['leftShift', 'insert'];
  };

  const isTaken = async (withinMs: number) =>
    wayland.isActive() || pastesUnseen(getForegroundLinuxClass()) || keyHold.isTaken(withinMs);
  const untilPasted = async (
    { window, replaces }: StrokeTarget,
    chord: readonly KeyName[],
    onLate?: () => void,
  ) => {
    // With Shift held a browser doesn't look first, and only who replaces a trigger is sure to be in a field.
    const byPage = !chord.includes('leftShift');
    const pasted = keyHold.untilPasted(window, { byPage, inField: Boolean(replaces), onLate });
    void keepAwake(window, pasted);
    void primaryMirror.holdPrimaryRestoreUntil(pasted.then(keyHold.untilAwake));
    hasArrived = await pasted;
    // A click with the middle button may follow at once.
    if (hasArrived) void primaryMirror.restorePrimarySelection();
  };
  const pauseMs = () =>
    wayland.isActive() ? 0 : pauseBetweenKeys(getForegroundLinuxClass(), hasInputMethod);
  /**
   * While keys wait in the server's queue, the application thinks that it has lost the keyboard. Some, such as Claws Mail,
   * paste nothing then: known once one did so, and pasted the same text right after.
   */
  const pasteOnlyAlone = new Set<string | null>();
  let suspect: string | null = null;
  const gatedSteps = createGatedSteps({
    pauseMs,
    keys,
    windows,
    keyHold,
    gates: () => (wayland.isActive() ? null : (keyGates?.() ?? null)),
    untilUserLetsGo,
    heldStepKeys,
    takeBack,
  });

  return {
    losesQuickKeys: () => pauseMs() > 0,
    forApplication(steps, isTyping) {
      const application = wayland.isActive() ? null : getForegroundLinuxClass();
      if (beginsLineBehindList(application)) return steppingBackIntoList(steps);
      return asksAboutHtml(application) ? intoCell(steps, isTyping) : steps;
    },
    expectText: keyHold.expectText,
    patienceWith: (window) => (wayland.isActive() ? () => true : keyHold.patienceWith(window)),
    isTaken: (withinMs = RESTORE_MS) => isTaken(withinMs),
    wasOvertaken: keyHold.wasOvertaken,
    isClipboardWanted: () => hasArrived && keyHold.isAtRest() && PASTE_MODIFIERS.includes(heldKey()),
    async paste(target, terminal, lastMoment) {
      hasArrived = false;
      if (wayland.isActive()) checkWindow(target);
      if (await pasteThroughHelper(terminal ? 'shift-insert' : 'ctrl-v')) return;
      const chord = await chordFor(target, terminal);
      await untilAwake(target);
      await keyHold.untilLossHeard(target.window);
      try {
        await pressAtLastMoment(target, chord, lastMoment, true);
      } catch (error) {
        if (error instanceof WindowChangedError) throw error;
        const what = terminal ? 'terminal paste' : 'paste shortcut';
        log.warn(`${what} failed once, retrying after 80ms:`, error);
        await pause(RETRY_MS);
        tap(target, chord);
      }
      await untilPasted(target, chord);
      if (suspect && hasArrived) pasteOnlyAlone.add(suspect);
      suspect = null;
    },
    async inOneGo(target, terminal, job) {
      const application = getForegroundLinuxClass();
      if (pasteOnlyAlone.has(application)) return NOT_IN_ONE_GO;
      hasArrived = false;
      if (!wayland.isActive()) await untilAwake(target);
      const chord = await chordFor(target, terminal);
      const untilTaken = async (onLate: () => void) => {
        await untilPasted(target, chord, onLate);
        return isTaken(0);
      };
      const result = await gatedSteps(target, chord, { ...job, untilTaken });
      // Whoever hangs will still paste, others get the text once more.
      if (result.isTaken || keyHold.untilAwake()) return result;
      suspect = application;
      return { ...result, isTaken: true };
    },
    async press(target, key, lastMoment) {
      // By itself it might take away what was typed meanwhile.
      if (key === 'backspace') return;
      await pause(BEFORE_KEY_MS);
      checkWindow(target);
      if (!(wayland.isActive() && wayland.key(key))) {
        await pressAtLastMoment(target, [key], lastMoment, false);
      }
      await pause(AFTER_STEP_MS);
    },
  };
};
