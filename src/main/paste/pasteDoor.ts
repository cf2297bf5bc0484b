/**
 * The one door through which text that a window, a hotkey or an answer brings goes into the application in front.
 * Typed triggers have a way of their own (`output/`) and share the clipboard's loans and the paste keys with it.
 */

import { logger } from '#main/log.ts';
import type { StepKey } from '#main/output/behindList.ts';
import { waitClipboardReadback } from '#main/output/clipboardReadback.ts';
import { NOT_IN_ONE_GO, type StepsDone } from '#main/output/gatedSteps.ts';
import type { Output } from '#main/output/output.ts';
import { OwnDesktopError, TypedOnError, WindowChangedError } from '#main/output/strokeErrors.ts';
import type { StrokeTarget } from '#main/output/strokeTarget.ts';
import type { ClipboardLoan } from '#main/output/userClipboard.ts';
import type { ClipboardPort } from '#main/ports/clipboard.ts';
import type { ForegroundWindow, ForegroundWindowRef } from '#main/ports/foregroundWindow.ts';
import type { KeySender } from '#main/ports/keySender.ts';
import { pause } from '#shared/pause.ts';
import type { PasteOrigin } from '#shared/records.ts';
import { countBackspaces, countGraphemes } from '#shared/text.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { isWordIn, type WordInPlace } from './capturedWords.ts';
import { createExpectedPaste, type TypedForPaste } from './expectedPaste.ts';
import { type FocusHandBack, PasteCancelledError, type PasteFocusCheck } from './focusHandBack.ts';
import { createKeepSelected, type KeptSelection } from './keepSelected.ts';
import type { MacHandBack } from './macHandBack.ts';
import { mainConfig } from './mainConfig.ts';
import { acquirePasteLock, isPasteLocked, releasePasteLock } from './pasteLock.ts';
import type { PasteTargets } from './pasteTargets.ts';
import { typedBehind } from './typedBehind.ts';
import { type TypedOnWatch, typedWhole } from './typedOn.ts';

const log = logger('paste');

const LOCK = { baseMs: 15_000, pieceMs: 250, mostMs: 60_000 };
const REWRITE_AFTER_MS = 80;
const BEFORE_CHORD_MS = 50;
const AFTER_CHORD_MS = 100;
const LEAVES_WITHIN_MS = 400;
const POLL_MS = 25;

export interface PasteContent {
  text: string;
  html?: string;
  rtf?: string;
}
export type PastePiece = PasteContent | { key: StepKey };

export interface PasteRequest {
  /** What the application gets, in order. */
  pieces: readonly PastePiece[];
  /** The window of ours that asks; "window" when none does. */
  origin?: PasteOrigin;
  /** Only without a window of ours: where the paste belongs. By default the window in front as the call begins. */
  target?: ForegroundWindowRef | null;
  /** The snippet's type; "terminal" asks for a terminal's paste keys. */
  type?: string;
  /** Moves the window that asks out of the way. */
  hideWindow?(): void | Promise<void>;
  /** Runs right before the first keys, such as to let go of those that the user still holds. */
  clearWay?(target: ForegroundWindowRef | null): void | Promise<void>;
  /** The typed trigger that gives way to the first piece. */
  replaces?: WordInPlace;
  /** Something is selected there, and is to be replaced. */
  held?: boolean;
  /** What is selected there stays, and the text, which is the only piece, comes behind it. */
  keeps?: KeptSelection;
  /** Another paste is on its way: by default this one is dropped. */
  whenBusy?: 'drop' | 'wait';
  /** This paste is not dropped: it begins now. */
  started?(): void;
  /** Stops whatever has not been pressed yet. */
  signal?: AbortSignal;
  /** Leaves the last text on the clipboard when it could not be pasted, for the user to paste. */
  keepWhenRefused?: boolean;
}

/**
 * "refused": another window has the keyboard, so nothing (more) was pressed. "typed_on": the trigger no longer stands
 * right before the caret. "not_taken": the keys were pressed, but nobody asked for the text, such as where there is no
 * field.
 */
export type PasteFailure = 'busy' | 'cancelled' | 'refused' | 'typed_on' | 'not_taken' | 'paste_error';
export type PasteResult = { pasted: true } | { pasted: false; reason: PasteFailure; error?: unknown };

/** A window of the program, in which the user is about to choose or write what is to be pasted. */
export interface ComingWindow {
  origin?: PasteOrigin;
  /** Another one of them asked for it. */
  chained?: boolean;
  /** It is on the screen already. */
  isOpen?: boolean;
  /** That has just asked for it. */
  hotkey?: string;
}

export interface PasteDoor {
  /** To be called right before the window shows: the application in front gets what it pastes. */
  capturePasteTarget(window?: ComingWindow): void;
  /**
   * The user has chosen what a window of ours is to paste: whatever they type from now on belongs behind it. To be called
   * at once, where something has to be done before the paste; without the word that gives way, if there is one.
   */
  expectPaste(origin: PasteOrigin, replaces?: WordInPlace): void;
  /** The same for a window that pastes by itself, and brings along what was typed in it so far. */
  expectAnswer(origin: PasteOrigin): void;
  /** Pastes, and gives the user's clipboard back a moment later. Failures are answers, never exceptions. */
  paste(request: PasteRequest): Promise<PasteResult>;
}

export interface PasteDoorNeeds {
  platform: NodeJS.Platform;
  isWayland: boolean;
  output: Pick<
    Output,
    | 'borrow'
    | 'flushPendingClipboardRestore'
    | 'holdKeysUntil'
    | 'strokes'
    | 'primaryMirror'
    | 'waylandInject'
  >;
  keys: KeySender;
  clipboard: ClipboardPort;
  windows: ForegroundWindow;
  isForegroundTerminal(): boolean;
  arrowsLeaveCell?(): boolean;
  targets: PasteTargets;
  focus: FocusHandBack;
  /** X11 only: elsewhere the program can't tell which keys were typed on. */
  typing?: Pick<TypedOnWatch, 'since' | 'rest' | 'afterChoice' | 'textArrived'> | undefined;
  mac?: MacHandBack | undefined;
}

class NotTakenError extends Error {
  override message = 'the application asked for nothing';
}

/** One paste on its way. */
interface Run extends TypedForPaste {
  request: PasteRequest;
  loan: ClipboardLoan;
  target: ForegroundWindowRef | null;
  check: PasteFocusCheck | null;
  /** Something is selected, until the first keys replace it. */
  held: boolean;
  /** How many steps the caret has gone back to the word. */
  steps: number;
  /** What was taken back, to follow the last text. */
  behind: string;
}

export const createPasteDoor = (needs: PasteDoorNeeds) => {
  const { platform, output, clipboard, keys, windows, targets, focus } = needs;
  const { strokes, primaryMirror } = output;
  const { kernel } = mainConfig;
  const onX11 = platform === 'linux' && !needs.isWayland;

  const expected = createExpectedPaste(needs);
  const expectPaste = (origin: PasteOrigin, replaces?: WordInPlace, whenBusy?: PasteRequest['whenBusy']) => {
    // It will be dropped.
    if (isPasteLocked() && whenBusy !== 'wait') return;
    expected.expect(origin, replaces);
  };

  const takeLock = async ({ pieces, whenBusy }: PasteRequest) => {
    const limitMs = Math.min(LOCK.mostMs, LOCK.baseMs + LOCK.pieceMs * pieces.length);
    const isFree = () => !isPasteLocked();
    if (whenBusy === 'wait' && !(await waitUntil(isFree, POLL_MS, LOCK.mostMs))) return 0;
    return acquirePasteLock(limitMs);
  };

  /** Another program may have it open just now. */
  const untilWritten = async (write: () => Promise<void>) => {
    try {
      await write();
    } catch {
      await pause(REWRITE_AFTER_MS);
      await write();
    }
  };

  const write = async (loan: ClipboardLoan, content: PasteContent) => {
    strokes.expectText();
    await untilWritten(() => loan.write(content));
    // An X server shows at once what was put there.
    if (content.text && !onX11) await waitClipboardReadback(clipboard, content.text);
  };

  const strokeTarget = (run: Run, hasUnheardKeys?: () => boolean): StrokeTarget => ({
    window: run.target,
    isMac: platform === 'darwin',
    hasUnheardKeys,
  });

  const pressThere = ({ target }: Run, press: () => void) => {
    if (!windows.whileInFront(target, press)) throw new WindowChangedError();
  };

  const takesBack = ({ typedOn }: Run) => typedOn !== null && !output.waylandInject.isActive();

  /** What stands between the word and the caret: blanks, and what was typed on. Null for more than text. */
  const typedBehindWord = ({ typedOn, request: { replaces } }: Run): string | null | undefined => {
    const typed = typedOn ? typedOn() : null;
    if (typeof typed !== 'string') return typed;
    return (replaces?.blanksAfter ?? '') + typed;
  };

  /** In the order in which it was typed. */
  const behindText = ({ missed, early, request: { replaces }, ...run }: Run, behind = run.behind) => {
    const blanks = (behind && replaces?.blanksAfter) || '';
    return blanks + missed + behind.slice(blanks.length + early.length);
  };

  const checkWord = ({ steps }: Run, word: WordInPlace) => {
    if (word.typedOn(steps) === null) throw new TypedOnError();
  };

  /** Before a key, such as the Tab with which some snippets begin. */
  const deleteWord = (run: Run, word: WordInPlace) => {
    checkWord(run, word);
    const blanks = countGraphemes(word.blanksAfter);
    if (output.waylandInject.isActive()) {
      for (let steps = 0; steps < blanks; steps += 1) output.waylandInject.key('left');
      output.waylandInject.backspace(word.length);
      return;
    }
    let isText = true;
    pressThere(run, () => {
      const behind = takesBack(run) ? typedBehindWord(run) : '';
      isText = typeof behind === 'string';
      if (typeof behind !== 'string') return;
      run.behind = behind;
      if (behind) keys.repeat('backspace', countBackspaces(behind));
      else keys.repeat('left', blanks);
      keys.repeat('backspace', word.length);
    });
    if (!isText) throw new TypedOnError();
  };

  /** The word goes with the same keys that paste, so that nobody can type in between. */
  const withPaste = (run: Run, word: WordInPlace) => async () => {
    checkWord(run, word);
    const steps = countGraphemes(word.blanksAfter) - run.steps;
    if (steps > 0) pressThere(run, () => keys.repeat('left', steps));
    run.steps = countGraphemes(word.blanksAfter);
    return word.length;
  };

  /** The same for what was typed on, which then follows the last text. */
  const takingBack = (run: Run, content: PasteContent, held: boolean) => async () => {
    // What is held arrives now, since keys that are pressed would come after it.
    windows.whileInFront(run.target, () => {});
    const typed = await typedWhole(() => typedBehindWord(run));
    if (typed === null && run.request.replaces) throw new TypedOnError();
    const behind = typed ?? '';
    // There is no word to spoil: the text comes where the caret stands.
    if (typed === null) run.typedOn = () => '';
    if (run.request.pieces.length === 1 && (behind !== run.behind || run.missed)) {
      await write(run.loan, typedBehind(content, behindText(run, behind)));
      await fillPrimary(held);
    }
    run.behind = behind;
    return countBackspaces(behind);
  };

  /** Many terminals serve their paste keys from PRIMARY. Elsewhere a text that is selected would lose its selection. */
  const fillPrimary = async (held: boolean) => {
    if (held && !needs.isForegroundTerminal()) return;
    await primaryMirror.mirrorClipboardToPrimaryForForeground();
  };

  /** With whatever gives way to the text. */
  const pasteFirst = (run: Run, content: PasteContent, terminal: boolean, held: boolean) => {
    const { replaces: word } = run.request;
    if (takesBack(run)) {
      const hasTypedMore = () => typedBehindWord(run) !== run.behind;
      const target = { ...strokeTarget(run, hasTypedMore), replaces: word?.length ?? 0, isExact: true };
      return strokes.paste(target, terminal, takingBack(run, content, held));
    }
    if (word && !output.waylandInject.isActive()) {
      const hasTypedOn = () => word.typedOn(run.steps) === null;
      return strokes.paste(strokeTarget(run, hasTypedOn), terminal, withPaste(run, word));
    }
    if (word) deleteWord(run, word);
    return strokes.paste(strokeTarget(run), terminal);
  };

  const pasteText = async (run: Run, content: PasteContent, isFirst: boolean) => {
    const { request, loan, check, held } = run;
    await write(loan, content);
    if (!onX11) await pause(BEFORE_CHORD_MS);
    await check?.(isFirst);
    request.signal?.throwIfAborted();
    if (isFirst) await request.clearWay?.(run.target);
    run.held = false;
    // On Linux the same keys paste everywhere.
    const terminal = platform === 'linux' || request.type === 'terminal' || needs.isForegroundTerminal();
    if (platform === 'linux') await fillPrimary(held);
    const again = () => strokes.paste(strokeTarget(run), terminal);
    const wasKept = await loan.whilePasting(isFirst ? pasteFirst(run, content, terminal, held) : again());
    // Who finds another clipboard halfway gives up, and the word is gone already.
    if (!wasKept && !(await strokes.isTaken(0))) await loan.whilePasting(again());
    if (!(await strokes.isTaken())) throw new NotTakenError();
  };

  const pressKey = async (run: Run, key: StepKey, isFirst: boolean) => {
    await run.check?.(isFirst);
    run.request.signal?.throwIfAborted();
    if (isFirst) await run.request.clearWay?.(run.target);
    if (isFirst && run.request.replaces) deleteWord(run, run.request.replaces);
    run.held = false;
    await strokes.press(strokeTarget(run), key);
    await pause(kernel.segmentsDelay);
  };

  /** The window that asked goes, the application in front before it comes back. */
  const goBack = async ({ request, target }: Run) => {
    const { origin = 'window', hideWindow } = request;
    await focus.handBackPasteFocus(target, origin);
    await hideWindow?.();
    await needs.mac?.handBack(origin);
    await focus.waitForegroundLeavesApp(0, LEAVES_WITHIN_MS);
    if (windows.foregroundIsExactWindow(target) === null) await pause(kernel.executeDelay);
  };

  const keepSelected = createKeepSelected({ ...needs, wayland: output.waylandInject });
  const goBehind = async (run: Run, keeps: KeptSelection) => {
    await run.check?.(true);
    await run.request.clearWay?.(run.target);
    const isBehind = await keepSelected(keeps, {
      loan: run.loan,
      whileThere: (press) => pressThere(run, press),
      isTypedOver: () => takesBack(run) && typedBehindWord(run) !== '',
    });
    run.held = !isBehind;
    const [piece] = run.request.pieces;
    if (isBehind || !piece || 'key' in piece) return;
    run.request = { ...run.request, pieces: [typedBehind(keeps.selected, piece.text)] };
  };

  /** With what was typed on behind the last one. A single text gets it in its last moment. */
  const stepsOf = (run: Run, isLastMomentOver = false): readonly PastePiece[] => {
    const { pieces } = run.request;
    const behind = behindText(run);
    const last = pieces.at(-1);
    if (!behind || !last) return pieces;
    if ('key' in last) return [...pieces, { text: behind }];
    return pieces.length === 1 && !isLastMomentOver
      ? pieces
      : [...pieces.slice(0, -1), typedBehind(last, behind)];
  };

  /** Several pieces between which nothing can be typed, where the system can do that. */
  const pasteInOneGo = async (run: Run): Promise<StepsDone> => {
    const { request, check, loan, held } = run;
    const word = request.replaces;
    const [first] = request.pieces;
    const isQuick = request.pieces.length < 2 && !strokes.losesQuickKeys();
    if (!onX11 || !first || isQuick || (word && !takesBack(run))) return NOT_IN_ONE_GO;
    await check?.(true);
    request.signal?.throwIfAborted();
    await request.clearWay?.(run.target);
    const hasTypedMore = () => typedBehindWord(run) !== run.behind;
    const target = { ...strokeTarget(run, hasTypedMore), replaces: word?.length ?? 0 };
    const result = await strokes.inOneGo(target, true, {
      steps: () => stepsOf(run),
      async offer(at) {
        const piece = stepsOf(run)[at];
        if (!piece || 'key' in piece) return;
        await write(loan, piece);
        await fillPrimary(held && at === 0);
      },
      ...(takesBack(run) && { lastMoment: takingBack(run, 'text' in first ? first : { text: '' }, held) }),
    });
    if (!result.isTaken) throw new NotTakenError();
    if (result.hasPressed) run.held = false;
    return result;
  };

  const pasteAll = async (run: Run) => {
    const { signal } = run.request;
    signal?.throwIfAborted();
    if (run.check) await goBack(run);
    if (run.request.keeps) await goBehind(run, run.request.keeps);
    // What follows is decided by the application that gets the text, which may be slow to come to the front.
    if (windows.foregroundIsExactWindow(run.target) === false) await run.check?.(true);
    const isTyping = run.request.replaces !== undefined;
    run.request = { ...run.request, pieces: strokes.forApplication(run.request.pieces, isTyping) };
    const { done, hasPressed } = await pasteInOneGo(run);
    const steps = () => stepsOf(run, hasPressed);
    for (let index = done; index < steps().length; index += 1) {
      const piece = steps()[index]!;
      const isFirst = index === 0 && !hasPressed;
      if ('key' in piece) await pressKey(run, piece.key, isFirst);
      else await pasteText(run, piece, isFirst);
      if (index < steps().length - 1) await pause(AFTER_CHORD_MS);
    }
  };

  const failureOf = (error: unknown, { request }: Run): PasteResult => {
    if (request.signal?.aborted) return { pasted: false, reason: 'cancelled' };
    if (error instanceof TypedOnError) return { pasted: false, reason: 'typed_on', error };
    if (error instanceof NotTakenError || error instanceof OwnDesktopError)
      return { pasted: false, reason: 'not_taken', error };
    const refused = error instanceof PasteCancelledError || error instanceof WindowChangedError;
    return { pasted: false, reason: refused ? 'refused' : 'paste_error', error };
  };

  const leaveClipboard = async (run: Run, result: PasteResult) => {
    const { request, loan } = run;
    const last = request.pieces.findLast((piece) => 'text' in piece);
    if (!result.pasted && result.reason !== 'cancelled' && request.keepWhenRefused && last) {
      await untilWritten(() => loan.keep(last)).catch((error) =>
        log.warn('the text could not be left on the clipboard:', error),
      );
      return;
    }
    loan.returnLater('', strokes.isClipboardWanted);
    // Nobody is going to ask for the text.
    if (!result.pasted) await output.flushPendingClipboardRestore();
  };

  const pasteWithLock = async (request: PasteRequest): Promise<PasteResult> => {
    const { origin = 'window' } = request;
    const fromWindow = origin !== 'window';
    const slot = targets.takePasteTarget(origin);
    const inFront = request.target === undefined ? windows.captureForegroundWindow() : request.target;
    const target = fromWindow ? slot : inFront;
    const { replaces, ...rest } = request;
    const isWordThere = isWordIn(windows, target, replaces);
    const typed = expected.take();
    const run: Run = {
      request: isWordThere ? request : rest,
      target,
      check: fromWindow ? focus.createPasteFocusVerifier(target, origin) : null,
      held: request.held ?? false,
      steps: 0,
      ...typed,
      ...(isWordThere && { typedOn: needs.typing ? replaces.typedOn : null }),
      behind: '',
      loan: await output.borrow(),
    };
    const result = await pasteAll(run).then(
      (): PasteResult => ({ pasted: true }),
      (error) => failureOf(error, run),
    );
    if (result.pasted && !fromWindow && run.typedOn) needs.typing?.textArrived();
    needs.typing?.rest();
    await leaveClipboard(run, result);
    return result;
  };

  return {
    expectPaste,
    noteTypedEarly: expected.noteTypedEarly,
    expectAnswer: (origin: PasteOrigin) => expected.expect(origin, undefined, () => ''),
    async paste(request: PasteRequest): Promise<PasteResult> {
      expectPaste(request.origin ?? 'window', request.replaces, request.whenBusy);
      const ticket = await takeLock(request);
      if (!ticket) {
        expected.take();
        return { pasted: false, reason: 'busy' };
      }
      try {
        request.started?.();
        const result = await pasteWithLock(request);
        // The next paste would take the clipboard away from the application that is still about to read it.
        if (result.pasted) setTimeout(() => releasePasteLock(ticket), kernel.executeDelay);
        else releasePasteLock(ticket);
        return result;
      } catch (error) {
        releasePasteLock(ticket);
        return { pasted: false, reason: 'paste_error', error };
      }
    },
  };
};
