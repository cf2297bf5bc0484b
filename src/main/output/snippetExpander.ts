import { pause } from '#shared/pause.ts';
import {
  appendExpansionPunctuation,
  normalizeExpansionPunctuation,
} from '#shared/snippet/expansionPunctuation.ts';
import { countGraphemes } from '#shared/text.ts';
import { logger } from '../log.ts';
import { broadcast } from '../pages.ts';
import type { ClipboardPort } from '../ports/clipboard.ts';
import type { ForegroundWindow, ForegroundWindowRef } from '../ports/foregroundWindow.ts';
import { clipboardHtmlFor } from './clipboardHtml.ts';
import { waitClipboardReadback } from './clipboardReadback.ts';
import { AFTER_STEP_MS, type PasteStrokes, type StrokeTarget } from './pasteStrokes.ts';
import { buildTandrivelPlaceholderFillValues, getSnippetTandrivelProfileCache } from './placeholders.ts';
import {
  prepareSegments,
  type Segment,
  type TextSegment,
  type TrailingKey,
  withTypedAfter,
} from './prepareSegments.ts';
import type { PrimaryMirror } from './primaryMirror.ts';
import type { ClipboardLoan, UserClipboard } from './userClipboard.ts';

const log = logger('resourceExpander');

const FIRST_READ_AFTER_MS = { mac: 60, others: 30 };

/** A round takes a millisecond or two; nobody types that fast. */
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
  /** Settles when the typed trigger has been deleted; the clipboard is prepared meanwhile. */
  triggerCleared?: Promise<unknown>;
  trailingKey?: TrailingKey;
  /** What the user has typed since the deletion began. It is taken back and follows the snippet. */
  typedMeanwhile?: () => string | Promise<string>;
  /** Whether the user has pressed keys of which `typedMeanwhile` can't know yet. */
  hasUnheardKeys?: () => boolean;
  skipClipboardRestore?: boolean;
}

/** "not_taken": the keys were pressed, but nobody asked for the text. */
export type ExpandFailure =
  'empty_value' | 'zq_window_focused' | 'not_taken' | 'paste_error' | 'no_segment_pasted';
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

  const write = ({ text, html }: TextSegment, { loan }: Run) => {
    strokes.expectText();
    return loan.write({ text, html: clipboardHtmlFor(text, html) });
  };

  const putOnClipboard = async (segment: TextSegment, run: Run) => {
    await write(segment, run);
    // The X server has confirmed it by now; others show it a little later.
    if (platform === 'linux' && !deps.onWayland()) return;
    await readBack(segment.text, run.target);
  };

  /** Some go on typing at once: what came before the paste could be prepared would stand in front of it. */
  const takeBackTyped = (segment: TextSegment, run: Run, terminal: boolean) => {
    let taken = '';
    const putAfter = async (typed: string) => {
      taken = typed;
      await write(withTypedAfter(segment, { kind: 'char', text: typed }), run);
      if (terminal) await primaryMirror.mirrorClipboardToPrimaryForForeground();
    };
    return async (): Promise<number> => {
      for (let round = 0; round < CATCH_UP_ROUNDS; round += 1) {
        const typed = (await run.options.typedMeanwhile?.()) ?? '';
        if (typed === taken) return countGraphemes(taken);
        await putAfter(typed);
      }
      // Faster than any hand: taking back by guess would delete something else.
      await putAfter('');
      return 0;
    };
  };

  const returnClipboard = ({ options, loan }: Run, logSuffix: string) => {
    if (options.skipClipboardRestore) loan.keep();
    else loan.returnLater(logSuffix, strokes.isClipboardWanted);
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
      await strokes.paste(run.target, true, takeBackTyped(segment, run, true));
      const isTaken = await strokes.isTaken(0);
      if (isTaken) soundCue();
      returnClipboard(run, ' (terminal)');
      return isTaken ? { pasted: true } : { pasted: false, reason: 'not_taken' };
    } catch (error) {
      log.error('terminal expansion error:', error);
      returnClipboard(run, ' (terminal, after error)');
      return { pasted: false, reason: 'paste_error' };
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

  const expandSegments = async (value: string, run: Run): Promise<ExpandResult> => {
    const { options, target, inTerminal } = run;
    let done = false;
    try {
      const segments = segmentsOf(value, run);
      for (const [index, segment] of segments.entries()) {
        if ('key' in segment) {
          await strokes.press(target, segment.key);
          done = true;
          continue;
        }
        const content = { ...segment, text: withoutCr(segment.text) };
        await putOnClipboard(content, run);
        if (ourWindowIsInTheWay(run)) {
          log.warn(
            `ZQ window focused at paste time (segment ${index}) — aborting remainder to avoid corrupting our own editor`,
          );
          break;
        }
        if (inTerminal) await primaryMirror.mirrorClipboardToPrimaryForForeground();
        // Between the fields of a form there is no telling where the typed characters stand.
        const lastMoment = segments.length === 1 ? takeBackTyped(content, run, inTerminal) : undefined;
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
      log.error('expansion error:', error);
      returnClipboard(run, ' (after error)');
      return { pasted: false, reason: 'paste_error' };
    }
    returnClipboard(run, '');
    return done ? { pasted: true } : { pasted: false, reason: 'no_segment_pasted' };
  };

  /** Pastes a snippet. Failures are answers, never exceptions. */
  return async (value: string | null | undefined, options: ExpandOptions = {}): Promise<ExpandResult> => {
    if (!value) return { pasted: false, reason: 'empty_value' };
    const { type, triggerCleared, isMac = platform === 'darwin' } = options;
    // Deleting the trigger may fail before anything here waits for it.
    triggerCleared?.catch(() => undefined);
    const window = options.target === undefined ? deps.windows.captureForegroundWindow() : options.target;
    const run: Run = {
      options,
      target: { window, isMac, triggerCleared, hasUnheardKeys: options.hasUnheardKeys },
      inTerminal: deps.isForegroundTerminal(),
      loan: await userClipboard.borrow(),
    };
    return type === 'terminal' ? expandTerminal(value, run) : expandSegments(value, run);
  };
};
