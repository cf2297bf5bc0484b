/** Reads the word before the caret in the application in front: the trigger that a hotkey is to replace. */

import { type CopyingKeys, copyChord } from '#main/output/copyChord.ts';
import type { Output } from '#main/output/output.ts';
import { TypedOnError, WindowChangedError } from '#main/output/strokeErrors.ts';
import { RTL_STRONG_CHAR } from '#main/output/textDirection.ts';
import type { ClipboardLoan } from '#main/output/userClipboard.ts';
import type { WaylandInject } from '#main/output/waylandInject.ts';
import type { ClipboardPort } from '#main/ports/clipboard.ts';
import type { ForegroundWindow, ForegroundWindowRef } from '#main/ports/foregroundWindow.ts';
import type { KeySender } from '#main/ports/keySender.ts';
import { isModifier } from '#main/ports/keys.ts';
import { clientOf } from '#main/ports/x11/x11SelectionNews.ts';
import { pause } from '#shared/pause.ts';
import { countGraphemes } from '#shared/text.ts';
import { type CaptureTable, type Chord, captureTableFor } from './captureTables.ts';
import { copySelection } from './copySelection.ts';
import { hotkeyKeys } from './hotkeyKeys.ts';
import { mainConfig } from './mainConfig.ts';
import type { ScriptProfile } from './scriptProfile.ts';
import { type TypedOn, typedWhole } from './typedOn.ts';
import { type CapturedWord, findCopied, findTyped, type WantedWord, withPrefixOf } from './wordBefore.ts';

/** For each attempt: shares of the time that an application takes to act on a chord, and more time to copy. */
const ATTEMPTS = [
  { settles: 0.25, copiesWithinMs: 200 },
  { settles: 0.9, copiesWithinMs: 450 },
  { settles: 1.4, copiesWithinMs: 900 },
] as const;

const WAYLAND_NAMES = new Map<string, string>([
  ['leftControl', 'ctrl'],
  ['leftShift', 'shift'],
  ['leftAlt', 'alt'],
  ['leftCommand', 'super'],
]);

export type Capture = CapturedWord | 'nothing copied' | 'no known trigger';

export interface CaptureRequest extends WantedWord {
  hotkey: string;
  profile: ScriptProfile;
  target: ForegroundWindowRef | null;
  loan: ClipboardLoan;
  /** Behind the word and its blanks. */
  typedOn?: TypedOn;
  /** What was typed right before the hotkey; less than stands there, or nothing, where nobody can tell. */
  typedBefore?: string;
  /** What the user types behind the keys waits until this is true. */
  isOver?(): boolean;
}

export interface CaptureAnswer {
  word: Capture;
  /** How many keys the program itself has pressed for it, without modifiers. */
  presses: number;
}

interface CaptureNeeds extends CopyingKeys {
  clipboard: ClipboardPort;
  keys: KeySender;
  foreground: Pick<ForegroundWindow, 'whileInFront'>;
  output: Pick<Output, 'pressThenHold' | 'patienceWith'>;
  wayland: Pick<WaylandInject, 'isActive' | 'key' | 'releaseMods'>;
  /** Some pages hold a terminal. */
  isBrowserInFront?(): boolean;
  /** An arrow key starts at the caret there, not at the end of what is selected. */
  arrowsIgnoreSelection?(): boolean;
  /** There a word that isn't known from its keys can't be read. */
  arrowsLeaveCell?(): boolean;
}

const times = (count: number, ...chord: Chord): Chord[] => Array<Chord>(count).fill(chord);

interface Selection {
  selects: readonly Chord[];
  end: readonly Chord[];
  copies?: number;
}

/** The last line of what was copied, which may begin in the one before. */
const lineOf = (copied: string) =>
  copied.slice(Math.max(copied.lastIndexOf('\n'), copied.lastIndexOf('\r')) + 1);

/** One step further something is selected for certain, and the arrow leads to its end: the old place of the caret. */
const BACK_TO_CARET: Selection = {
  selects: [['leftControl', 'leftShift', 'left']],
  end: [['leftShift', 'left'], ['right']],
};

/** Copies the character before the caret, and leads back to it anywhere but at the start of a text. */
const characterBefore = (copies: Chord): Chord[] => [['leftShift', 'left'], copies, ['right']];

const AROUND_THE_WORD: readonly Chord[] = [
  ['leftControl', 'left'],
  ['leftControl', 'right'],
];

export const captureTrigger = async (
  needs: CaptureNeeds,
  request: CaptureRequest,
): Promise<CaptureAnswer> => {
  const { platform, clipboard, keys, foreground, output, wayland } = needs;
  const { hotkey, profile, knownKeys, prefixesOf, target, loan, typedOn, typedBefore = '', isOver } = request;
  const table: CaptureTable = captureTableFor(platform);
  const arrowsIgnoreSelection = needs.arrowsIgnoreSelection?.() ?? false;
  /** The caret is led to the word past what was typed on. */
  const skipsTyped = platform === 'linux' && knownKeys.length === 0;
  /** What is selected from the caret on always leads back to it. */
  const leadsBack = skipsTyped && !arrowsIgnoreSelection;
  /**
   * Where nothing was typed the caret may be at the start of the text, from which the arrow that should lead back leads
   * past a character. One copy more tells: there it brings nothing, and when the same keys are pressed again, it does.
   */
  const mayBeAtStart = leadsBack && !wayland.isActive() && !typedBefore && loan.changes.count() !== null;

  let presses = 0;
  /** Else nothing is on its way for which keys should wait. */
  let isCopying = false;
  /** What stood behind the word when it was read. */
  let typedBehind = '';

  /**
   * All chords at once, so that nothing which the user types comes between them. `isWhole`: they begin and end at the
   * caret, so that they can be pressed right behind the word when something was typed on.
   */
  const press = (chords: readonly Chord[], { isWhole = false, isLast = false } = {}) => {
    if (wayland.isActive()) {
      for (const chord of chords) wayland.key(chord.map((key) => WAYLAND_NAMES.get(key) ?? key).join('+'));
      return;
    }
    let isDue = true;
    const tapAll = () => {
      const typed = platform === 'linux' && typedOn ? typedOn() : '';
      typedBehind = typed ?? '';
      isDue = typed === '' || (isWhole && typeof typed === 'string');
      if (!isDue) return;
      const steps = skipsTyped ? countGraphemes(typedBehind) : 0;
      const all = [...times(steps, 'left'), ...chords, ...times(steps, 'right')];
      for (const chord of all) keys.tap(...chord);
      presses += all.flat().filter((key) => !isModifier(key)).length;
    };
    const isInFront =
      isLast && isOver
        ? output.pressThenHold(target, tapAll, () => !isDue || !isCopying || isOver())
        : foreground.whileInFront(target, tapAll);
    if (!isInFront) throw new WindowChangedError();
    if (!isDue) throw new TypedOnError();
  };

  /** The keys of the hotkey are still down: with them, every chord would be another one. */
  const releaseHotkey = () => {
    if (wayland.isActive()) return wayland.releaseMods();
    const held = hotkeyKeys(hotkey, platform);
    // Windows opens the application's menu when Alt has gone down and up with no other key in between.
    if (platform === 'win32' && held.includes('leftAlt')) keys.tap('leftControl');
    keys.release(...held);
  };

  const copyKeys = (): Chord =>
    wayland.isActive() ? ['leftControl', 'c'] : copyChord(needs, needs.isBrowserInFront?.());

  /** The chords that select, and those that bring the caret back to where it was. */
  const selection = (attempt: number): Selection => {
    if (mayBeAtStart) {
      const selects = [...characterBefore(copyKeys()), ...BACK_TO_CARET.selects];
      return { ...BACK_TO_CARET, selects, copies: 2 };
    }
    if (leadsBack) return BACK_TO_CARET;
    const toLeft = profile.reselect === 'rtl-shrink';
    const turned = knownKeys.length > 0 ? table.lineToLeft?.[attempt === 0 ? 0 : 1] : undefined;
    const line = toLeft && turned ? [turned] : table.line;
    const selects = knownKeys.length > 0 ? line : table.word;
    const arrow: Chord = toLeft && !(turned && attempt > 0) ? ['left'] : ['right'];
    const end = selects === table.word && arrowsIgnoreSelection ? AROUND_THE_WORD : [arrow];
    // macOS takes the first selection back when this hotkey is let go.
    const twice = platform === 'darwin' && hotkey === 'Shift+Space';
    return { selects: twice ? [...selects, ...selects] : selects, end };
  };

  /** Such as English on a Hebrew keyboard: the key that leads back to the caret there leads away from it here. */
  const endsAtLineStart = (copied: string) =>
    platform === 'linux' &&
    knownKeys.length > 0 &&
    profile.reselect === 'rtl-shrink' &&
    !RTL_STRONG_CHAR.test(/\p{L}/u.exec(copied)?.[0] ?? '');

  /** What was held until now counts too: it arrives as soon as somebody is about to press keys. */
  const typedSince = () => {
    let typed: string | null | undefined = '';
    foreground.whileInFront(target, () => {
      if (typedOn) typed = typedOn(presses);
    });
    return typed;
  };

  const selectAndCopy = async ({ selects, end }: Selection, attempt: number) => {
    const { executeDelay } = mainConfig.kernel;
    const settles = table.settleMs[attempt]!;
    if (settles === 0 || leadsBack) {
      // Whoever types on while something is selected would replace it.
      if (settles > 0) await pause(settles);
      if (leadsBack) await typedWhole(typedSince);
      // At a second attempt there may be no word at all for which keys should wait.
      press([...selects, copyKeys(), ...end], { isWhole: true, isLast: attempt === 0 });
      return;
    }
    const pauseMs = attempt === 0 ? table.wordPauseMs : Math.max(40, 0.2 * executeDelay);
    for (const [index, chord] of selects.entries()) {
      if (index > 0) await pause(pauseMs);
      press([chord]);
    }
    await pause(Math.max(settles, ATTEMPTS[attempt]!.settles * executeDelay));
    press([copyKeys(), ...end], { isLast: true });
  };

  const copy = async (selected: Selection, attempt: number) => {
    let isAwake = () => true;
    isCopying = true;
    const copied = await copySelection(clipboard, loan, {
      async press() {
        await selectAndCopy(selected, attempt);
        isAwake = output.patienceWith(target);
        return isAwake;
      },
      limitMs: mainConfig.kernel.executeDelay + ATTEMPTS[attempt]!.copiesWithinMs,
      client: typeof target === 'object' && target ? clientOf(target.x11) : null,
      copies: selected.copies ?? 1,
    });
    isCopying = copied !== null;
    return { copied, isAwake: isAwake() };
  };

  /** Applications part a word from the symbols before it, and those of a prefix belong to the trigger. */
  const reachForPrefix = async (word: CapturedWord, tail: string): Promise<Capture> => {
    const prefixes = prefixesOf(word.trigger);
    const [longest = ''] = prefixes;
    if (!longest || (!skipsTyped && typedSince() !== '')) return word;
    const reach = countGraphemes(tail) + countGraphemes(longest);
    if (leadsBack) {
      const { copied } = await copy({ selects: times(reach, 'leftShift', 'left'), end: [['right']] }, 0);
      return copied?.endsWith(tail) ? withPrefixOf(word, copied.slice(0, -tail.length), prefixes) : word;
    }
    const selects = [...times(reach, 'left'), ...times(reach, 'leftShift', 'right')];
    const end: Chord[] = arrowsIgnoreSelection
      ? [...times(reach, 'leftShift', 'left'), ...times(reach, 'right')]
      : [['right']];
    const { copied } = await copy({ selects, end }, 0);
    if (copied === null) return word;
    if (copied.endsWith(tail)) return withPrefixOf(word, copied.slice(0, -tail.length), prefixes);
    const at = copied.indexOf(tail);
    if (at >= 0) {
      // The text begins there, so the same number of steps led too far.
      const tooFar = countGraphemes(copied.slice(at + tail.length));
      press(times(tooFar, 'left'), { isLast: true });
      return withPrefixOf(word, copied.slice(0, at), prefixes);
    }
    const again = await copy(selection(0), 0);
    return again.copied?.trimStart() === tail ? word : 'nothing copied';
  };

  /** Nothing stands before the caret where a text begins: the arrow that should lead back has led past a character. */
  const isPastStart = (copied: string, attempt: number) =>
    attempt > 0 && leadsBack && !mayBeAtStart && countGraphemes(copied) === 1;

  /**
   * Nothing is selected where the word is known: a table would select its cells, a terminal's program end at the copy
   * keys, and in some editors the caret stays elsewhere.
   */
  const knownWord = (): Capture | null => {
    if (!typedBefore.trim()) return needs.arrowsLeaveCell?.() ? 'nothing copied' : null;
    const word = findTyped(typedBefore, request);
    if (word && isOver) output.pressThenHold(target, () => {}, isOver);
    return word ?? 'no known trigger';
  };

  const readWord = async (): Promise<Capture> => {
    const known = knownWord();
    if (known) return known;
    /** How often the first keys copied, where that leaves open whether the caret was at the start. */
    let copiesAtFirst: number | null = null;
    for (const attempt of ATTEMPTS.keys()) {
      // The word may be another one by now, and the clipboard their own.
      if (attempt > 0 && typedSince() !== '') break;
      const before = loan.changes.count() ?? 0;
      const { copied, isAwake } = await copy(selection(attempt), attempt);
      if (mayBeAtStart && isAwake && countGraphemes(copied ?? '') <= 1) {
        const copies = loan.changes.count()! - before;
        if (copiesAtFirst !== null) {
          if (copies > copiesAtFirst) press([['left']], { isWhole: true });
          return 'nothing copied';
        }
        if (copies < 2) {
          copiesAtFirst = copies;
          continue;
        }
      }
      if (copied?.trim()) {
        const toEnd = times(countGraphemes(copied), RTL_STRONG_CHAR.test(copied) ? 'left' : 'right');
        if (knownKeys.length > 0 && arrowsIgnoreSelection) press([['home'], ...toEnd]);
        else if (endsAtLineStart(copied)) press(times(countGraphemes(copied), 'right'));
      }
      if (copied !== null && isPastStart(copied, attempt)) {
        press([['left']]);
        return 'nothing copied';
      }
      const line = copied && leadsBack ? lineOf(copied) : copied;
      const text =
        !skipsTyped && line?.endsWith(typedBehind) ? line.slice(0, line.length - typedBehind.length) : line;
      if (text?.trim()) {
        const found = findCopied(text, request);
        if (!found) return 'no known trigger';
        return knownKeys.length === 0 ? reachForPrefix(found, text.trimStart()) : found;
      }
      // It will act on these keys yet: the same once more would only add to them.
      if (!isAwake || (text !== null && leadsBack)) break;
    }
    return 'nothing copied';
  };

  releaseHotkey();
  try {
    return { word: await readWord(), presses };
  } catch (error) {
    if (error instanceof TypedOnError) return { word: 'nothing copied', presses };
    throw error;
  }
};
