import { pause } from '#shared/pause.ts';
import {
  appendExpansionPunctuation,
  normalizeExpansionPunctuation,
} from '#shared/snippet/expansionPunctuation.ts';
import { countBackspaces } from '#shared/text.ts';
import { logger } from '../log.ts';
import { broadcast } from '../pages.ts';
import type { ClipboardPort } from '../ports/clipboard.ts';
import type { ForegroundWindow, ForegroundWindowRef } from '../ports/foregroundWindow.ts';
import { clipboardHtmlFor, isPlainHtml } from './clipboardHtml.ts';
import { waitClipboardReadback } from './clipboardReadback.ts';
import { NOT_IN_ONE_GO } from './gatedSteps.ts';
import { AFTER_STEP_MS, type PasteStrokes } from './pasteStrokes.ts';
import { buildTandrivelPlaceholderFillValues, getSnippetTandrivelProfileCache } from './placeholders.ts';
import {
  prepareSegments,
  type Segment,
  type TextSegment,
  type TrailingKey,
  withTypedAfter,
  withTypedAtEnd,
} from './prepareSegments.ts';
import type { PrimaryMirror } from './primaryMirror.ts';
import { TypedOnError } from './strokeErrors.ts';
import type { StrokeTarget } from './strokeTarget.ts';
import type { ClipboardLoan, UserClipboard } from './userClipboard.ts';

const log = logger('resourceExpander');

const FIRST_READ_AFTER_MS = { mac: 60, others: 30 };

/** A round takes a few milliseconds; nobody types that fast for long. */
const CATCH_UP_ROUNDS = 5;

export interface ExpandOptions {
  /** The snippet's type; "terminal" pastes the value as it is, into a terminal. */
  type?: string;
  /** Where the trigger was typed; without it the window in front as the call begins. */
  target?: ForegroundWindowRef | null;
  isMac?: boolean;
  expansionPunctuation?: string | null;
  allowOwnWindow?: boolean;
  /** Nothing waits behind the last paste. */
  fast?: boolean;
  /** The length of the typed trigger, if the snippet is to take its place with the first keys. */
  replaces?: number;
  trailingKey?: TrailingKey;
  /**
   * What the user has typed since the firing began. It is taken back and follows the snippet. Null when it was more than
   * text: a trigger that still stands stays then.
   */
  typedMeanwhile?: () => string | null | Promise<string | null>;
  /** Whether the user has pressed keys of which `typedMeanwhile` can't know yet. */
  hasUnheardKeys?: () => boolean;
  skipClipboardRestore?: boolean;
}

/**
 * "not_taken": the keys were pressed, but nobody asked for the text. "typed_on": the caret has left the trigger, which
 * stays.
 */
export type ExpandFailure =
  'typed_on' | 'empty_value' | 'zq_window_focused' | 'not_taken' | 'paste_error' | 'no_segment_pasted';
export type ExpandResult = { pasted: true } | { pasted: false; reason: ExpandFailure };

export interface SnippetExpanderDeps {
  platform: NodeJS.Platform;
  windows: Pick<ForegroundWindow, 'captureForegroundWindow'>;
  strokes: PasteStrokes;
  primaryMirror: PrimaryMirror;
  /** The input helper of a Wayland session presses the keys. */
  onWayland(): boolean;
  clipboard: ClipboardPort;
  userClipboard: UserClipboard;
  isForegroundTerminal(): boolean;
  /** One of the program's own windows has the keyboard. */
  ourWindowHasFocus(): boolean;
}

const withoutCr = (text: string) => text.replaceAll('\r\n', '\n');

/** Only formatted text is kept as HTML; code that begins with "<" is code. */
const isHtmlValue = (value: string, type: string | undefined) =>
  (!type || type === 'text') && value.trimStart().startsWith('<');

const soundCue = () => {
  try {
    broadcast('expandSoundCue');
  } catch {
    // The window that plays the sound is going away.
  }
};

/** What the steps of one call share. */
interface Run {
  options: ExpandOptions;
  loan: ClipboardLoan;
  target: StrokeTarget;
  inTerminal: boolean;
}

/** Turns a snippet's value into input for the application in front, by way of the clipboard. */
export const createSnippetExpander = (deps: SnippetExpanderDeps) => {
  const { platform, clipboard, userClipboard, primaryMirror, strokes } = deps;

  const readBack = async (text: string, { isMac }: StrokeTarget) => {
    await pause(isMac ? FIRST_READ_AFTER_MS.mac : FIRST_READ_AFTER_MS.others);
    await waitClipboardReadback(clipboard, text);
  };

  const write = ({ text: written, html }: TextSegment, { loan }: Run) => {
    const text = withoutCr(written);
    strokes.expectText();
    return loan.write({ text, html: clipboardHtmlFor(text, html) });
  };

  const putOnClipboard = async (segment: TextSegment, run: Run) => {
    await write(segment, run);
    // The X server has confirmed it by now; others show it a little later.
    if (platform === 'linux' && !deps.onWayland()) return;
    await readBack(segment.text, run.target);
  };

  /** Some go on typing at once: what came before the first keys would stand in front of the snippet. */
  const takeBackTyped = ({ options }: Run, putAfter: (typed: string) => unknown) => {
    let taken = '';
    // Right before the keys it is asked whether more has come: then this runs again.
    const isAskedAgain = Boolean(options.replaces && options.hasUnheardKeys);
    return async (): Promise<number> => {
      for (let round = 0; round < CATCH_UP_ROUNDS; round += 1) {
        const typed = (await options.typedMeanwhile?.()) ?? (options.replaces ? null : '');
        if (typed === null) throw new TypedOnError();
        if (typed === taken) return countBackspaces(taken);
        taken = typed;
        await putAfter(typed);
        if (isAskedAgain) return countBackspaces(taken);
      }
      // Taking back by guess would delete something else.
      if (options.replaces) throw new TypedOnError();
      taken = '';
      await putAfter('');
      return 0;
    };
  };
  const writeAnew = async (segment: TextSegment, run: Run, terminal: boolean) => {
    await write(segment, run);
    if (terminal) await primaryMirror.mirrorClipboardToPrimaryForForeground();
  };

  const returnClipboard = ({ options, loan }: Run, logSuffix: string) => {
    if (options.skipClipboardRestore) void loan.keep().catch(() => {});
    else loan.returnLater(logSuffix, strokes.isClipboardWanted);
  };

  const failed = (run: Run, error: unknown, logSuffix: string): ExpandResult => {
    returnClipboard(run, logSuffix);
    if (error instanceof TypedOnError) return { pasted: false, reason: 'typed_on' };
    log.error('expansion error:', error);
    return { pasted: false, reason: 'paste_error' };
  };

  const ourWindowIsInTheWay = ({ options }: Run) => {
    if (options.allowOwnWindow) return false;
    try {
      return deps.ourWindowHasFocus();
    } catch {
      return false;
    }
  };

  const expandTerminal = async (value: string, run: Run): Promise<ExpandResult> => {
    const { expansionPunctuation, trailingKey } = run.options;
    try {
      const text = appendExpansionPunctuation(value, normalizeExpansionPunctuation(expansionPunctuation));
      const segment = withTypedAfter({ text: withoutCr(text), html: '' }, trailingKey);
      await putOnClipboard(segment, run);
      if (ourWindowIsInTheWay(run)) {
        log.warn(
          'ZQ window focused at terminal paste time — aborting paste to avoid corrupting our own editor',
        );
        returnClipboard(run, ' (terminal, zq focused)');
        return { pasted: false, reason: 'zq_window_focused' };
      }
      await primaryMirror.mirrorClipboardToPrimaryForForeground();
      await strokes.paste(
        run.target,
        true,
        takeBackTyped(run, (typed) =>
          writeAnew(withTypedAfter(segment, { kind: 'char', text: typed }), run, true),
        ),
      );
      const isTaken = await strokes.isTaken(0);
      if (isTaken) soundCue();
      returnClipboard(run, ' (terminal)');
      return isTaken ? { pasted: true } : { pasted: false, reason: 'not_taken' };
    } catch (error) {
      return failed(run, error, ' (terminal, after error)');
    }
  };

  const segmentsOf = (value: string, { options, loan }: Run): Segment[] => {
    const isHtml = isHtmlValue(value, options.type);
    const fillValues = () =>
      buildTandrivelPlaceholderFillValues(getSnippetTandrivelProfileCache(), new Date(), {
        clipboardText: loan.userText,
      });
    return prepareSegments(value, {
      isHtml,
      // Dates in every form take a moment: only snippets with placeholders wait for them.
      fillValues: isHtml && value.includes('data-placeholder') ? fillValues() : {},
      copiedText: loan.userText,
      punctuation: normalizeExpansionPunctuation(options.expansionPunctuation),
      trailingKey: options.trailingKey,
    });
  };

  const inOneGo = (steps: () => Segment[], run: Run, lastMoment: () => Promise<number>) =>
    strokes.inOneGo(run.target, run.inTerminal, {
      steps,
      lastMoment,
      async offer(at) {
        const step = steps()[at];
        if (step && 'text' in step) await writeAnew(step, run, run.inTerminal);
      },
      hasBegun: soundCue,
    });

  const expandSegments = async (value: string, run: Run): Promise<ExpandResult> => {
    const { options, inTerminal } = run;
    let done = false;
    try {
      const prepared = [...strokes.forApplication(segmentsOf(value, run), true)];
      run.target.isPlain = prepared.every((segment) => 'key' in segment || isPlainHtml(segment.html));
      let segments = prepared;
      const takeBack = takeBackTyped(run, async (typed) => {
        segments = withTypedAtEnd(prepared, typed);
        const [first] = segments;
        if (prepared.length === 1 && first && 'text' in first) await writeAnew(first, run, inTerminal);
      });
      const goesInOneGo = (prepared.length > 1 || strokes.losesQuickKeys()) && !ourWindowIsInTheWay(run);
      const start = goesInOneGo ? await inOneGo(() => segments, run, takeBack) : NOT_IN_ONE_GO;
      if (!start.isTaken) {
        returnClipboard(run, ' (not taken)');
        return { pasted: false, reason: 'not_taken' };
      }
      done = start.done > 0;
      for (let index = start.done; index < segments.length; index += 1) {
        const segment = segments[index]!;
        const isFirst = index === 0 && !start.hasPressed;
        const target = isFirst ? run.target : { ...run.target, replaces: 0 };
        const lastMoment = isFirst ? takeBack : undefined;
        if ('key' in segment) {
          await strokes.press(target, segment.key, lastMoment);
          done = true;
          continue;
        }
        await putOnClipboard(segment, run);
        if (ourWindowIsInTheWay(run)) {
          log.warn(
            `ZQ window focused at paste time (segment ${index}) — aborting remainder to avoid corrupting our own editor`,
          );
          break;
        }
        if (inTerminal) await primaryMirror.mirrorClipboardToPrimaryForForeground();
        await strokes.paste(target, inTerminal, lastMoment);
        if (!(await strokes.isTaken(0))) {
          returnClipboard(run, ' (not taken)');
          return { pasted: false, reason: 'not_taken' };
        }
        if (!done) soundCue();
        done = true;
        const isLast = index === segments.length - 1;
        if (!isLast || !options.fast) await pause(AFTER_STEP_MS);
      }
    } catch (error) {
      return failed(run, error, ' (after error)');
    }
    returnClipboard(run, '');
    return done ? { pasted: true } : { pasted: false, reason: 'no_segment_pasted' };
  };

  /** Pastes a snippet. Failures are answers, never exceptions. */
  return async (value: string | null | undefined, options: ExpandOptions = {}): Promise<ExpandResult> => {
    if (!value) return { pasted: false, reason: 'empty_value' };
    const { type, replaces = 0, isMac = platform === 'darwin' } = options;
    const window = options.target === undefined ? deps.windows.captureForegroundWindow() : options.target;
    const borrowed = userClipboard.borrow();
    const run: Run = {
      options,
      target: {
        window,
        isMac,
        replaces,
        isAwake: strokes.patienceWith(window),
        hasUnheardKeys: options.hasUnheardKeys,
      },
      inTerminal: deps.isForegroundTerminal(),
      loan: await borrowed,
    };
    return type === 'terminal' ? expandTerminal(value, run) : expandSegments(value, run);
  };
};
