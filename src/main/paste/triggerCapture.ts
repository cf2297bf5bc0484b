/** Reads the word before the caret in the application in front: the trigger that a hotkey is to replace. */

import { RTL_STRONG_CHAR } from '#main/output/clipboardHtml.ts';
import { knownSuffixMatch, trailingBlankGraphemes } from '#main/output/knownSuffixMatch.ts';
import type { Output } from '#main/output/output.ts';
import type { ScriptProfile } from '#main/output/scriptProfile.ts';
import { WindowChangedError } from '#main/output/strokeErrors.ts';
import type { ClipboardLoan } from '#main/output/userClipboard.ts';
import type { WaylandInject } from '#main/output/waylandInject.ts';
import type { ClipboardPort } from '#main/ports/clipboard.ts';
import type { ForegroundWindow, ForegroundWindowRef } from '#main/ports/foregroundWindow.ts';
import type { KeySender } from '#main/ports/keySender.ts';
import { clientOf } from '#main/ports/x11/x11SelectionNews.ts';
import { pause } from '#shared/pause.ts';
import { countGraphemes, nfc } from '#shared/text.ts';
import { type CaptureTable, type Chord, captureTableFor } from './captureTables.ts';
import { copySelection } from './copySelection.ts';
import { hotkeyKeys } from './hotkeyKeys.ts';
import { mainConfig } from './mainConfig.ts';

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

/** Where a captured trigger stands: before the caret, with blanks between the two at most. */
export interface CapturedWord {
  /** The trigger's key as the library writes it. */
  trigger: string;
  /** The symbols before it that belong to a snippet with this key. */
  prefix: string;
  /** The length of prefix and trigger, in presses of Backspace. */
  length: number;
  blanksAfter: number;
}

export type Capture = CapturedWord | 'nothing copied' | 'no known trigger';

export interface CaptureRequest {
  hotkey: string;
  profile: ScriptProfile;
  /** For scripts that write words without blanks: one of these must end the line. */
  knownKeys: readonly string[];
  /** Any word will do, such as the beginning of a key. */
  anyWord?: boolean;
  /** The prefixes of the snippets with this key, the longest first. */
  prefixesOf(key: string): readonly string[];
  target: ForegroundWindowRef | null;
  loan: ClipboardLoan;
  /** More keys were pressed than those by the program. */
  hasTypedOn?(presses: number): boolean;
  /** What the user types behind the keys waits until this is true. */
  isOver?(): boolean;
}

export interface CaptureAnswer {
  word: Capture;
  /** How many keys the program itself has pressed for it. */
  presses: number;
}

interface CaptureNeeds {
  platform: NodeJS.Platform;
  clipboard: ClipboardPort;
  keys: KeySender;
  foreground: Pick<ForegroundWindow, 'whileInFront'>;
  output: Pick<Output, 'pressThenHold' | 'patienceWith'>;
  wayland: Pick<WaylandInject, 'isActive' | 'key' | 'releaseMods'>;
  /** An arrow key starts at the caret there, not at the end of what is selected. */
  arrowsIgnoreSelection?(): boolean;
}

const withPrefixOf = (word: CapturedWord, before: string, prefixes: readonly string[]): CapturedWord => {
  const prefix = prefixes.find((one) => before.endsWith(one)) ?? '';
  return { ...word, prefix, length: word.length + countGraphemes(prefix) };
};

const WITHOUT_BLANKS =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}\p{Script=Tibetan}]/u;

/** The last word of a line, in scripts that show where it begins. */
const lastWordOf = (text: string) => {
  const [word = ''] = /[\p{L}\p{N}\p{M}_]+$/u.exec(text) ?? [];
  return word && !WITHOUT_BLANKS.test(word) ? { key: word, typed: word } : null;
};

const findTrigger = (copied: string, request: CaptureRequest): Capture => {
  const { knownKeys, prefixesOf, anyWord = false } = request;
  const blanksAfter = trailingBlankGraphemes(copied);
  const text = copied.trim();
  if (knownKeys.length === 0) return { trigger: text, prefix: '', length: countGraphemes(text), blanksAfter };
  const match = knownSuffixMatch(text, knownKeys) ?? (anyWord ? lastWordOf(nfc(text)) : null);
  if (!match) return 'no known trigger';
  const word = { trigger: match.key, prefix: '', length: countGraphemes(match.typed), blanksAfter };
  return withPrefixOf(word, nfc(text).slice(0, -match.typed.length), prefixesOf(match.key));
};

const times = (count: number, ...chord: Chord): Chord[] => Array<Chord>(count).fill(chord);

interface Selection {
  selects: readonly Chord[];
  end: readonly Chord[];
}

const AROUND_THE_WORD: readonly Chord[] = [
  ['leftControl', 'left'],
  ['leftControl', 'right'],
];

export const createTriggerCapture = (needs: CaptureNeeds) => {
  const { platform, clipboard, keys, foreground, output, wayland } = needs;
  const { arrowsIgnoreSelection = () => false } = needs;
  const table: CaptureTable = captureTableFor(platform);
  let presses = 0;

  /** All chords at once, so that nothing which the user types comes between them. */
  const press = (target: ForegroundWindowRef | null, chords: readonly Chord[], isOver?: () => boolean) => {
    if (wayland.isActive()) {
      for (const chord of chords) wayland.key(chord.map((key) => WAYLAND_NAMES.get(key) ?? key).join('+'));
      return;
    }
    const tapAll = () => {
      for (const chord of chords) keys.tap(...chord);
      presses += chords.flat().length;
    };
    const isInFront = isOver
      ? output.pressThenHold(target, tapAll, isOver)
      : foreground.whileInFront(target, tapAll);
    if (!isInFront) throw new WindowChangedError();
  };

  /** The keys of the hotkey are still down: with them, every chord would be another one. */
  const letGo = (hotkey: string) => {
    if (wayland.isActive()) return wayland.releaseMods();
    const held = hotkeyKeys(hotkey, platform);
    // Windows opens the application's menu when Alt has gone down and up with no other key in between.
    if (platform === 'win32' && held.includes('leftAlt')) {
      keys.tap('leftControl');
      presses += 1;
    }
    keys.release(...held);
  };

  /** The chords that select, and those that bring the caret back to where it was. */
  const selection = ({ hotkey, knownKeys, profile }: CaptureRequest, attempt: number): Selection => {
    const toLeft = profile.reselect === 'rtl-shrink';
    const turned = knownKeys.length > 0 ? table.lineToLeft?.[attempt === 0 ? 0 : 1] : undefined;
    const line = toLeft && turned ? [turned] : table.line;
    const selects = knownKeys.length > 0 ? line : table.word;
    const arrow: Chord = toLeft && !(turned && attempt > 0) ? ['left'] : ['right'];
    const end = selects === table.word && arrowsIgnoreSelection() ? AROUND_THE_WORD : [arrow];
    // macOS takes the first selection back when this hotkey is let go.
    const twice = platform === 'darwin' && hotkey === 'Shift+Space';
    return { selects: twice ? [...selects, ...selects] : selects, end };
  };

  /** Such as English on a Hebrew keyboard: the key that leads back to the caret there leads away from it here. */
  const endsAtLineStart = ({ knownKeys, profile }: CaptureRequest, copied: string) =>
    platform === 'linux' &&
    knownKeys.length > 0 &&
    profile.reselect === 'rtl-shrink' &&
    !RTL_STRONG_CHAR.test(copied);

  /** Layouts without Latin letters have no key for it. */
  const copyChord = (): Chord =>
    platform === 'linux' && !wayland.isActive() && !keys.hasKey('c') ? ['leftControl', 'insert'] : table.copy;

  /** What was held until now counts too: it arrives as soon as somebody is about to press keys. */
  const hasTypedOn = ({ target, hasTypedOn: ask }: CaptureRequest) => {
    let answer = false;
    foreground.whileInFront(target, () => {
      answer = ask?.(presses) ?? false;
    });
    return answer;
  };

  const selectAndCopy = async (request: CaptureRequest, { selects, end }: Selection, attempt: number) => {
    const { target } = request;
    const { executeDelay } = mainConfig.kernel;
    const copies = copyChord();
    const settles = table.settleMs[attempt]!;
    if (settles === 0) {
      press(target, [...selects, copies, ...end], request.isOver);
      return;
    }
    const pauseMs = attempt === 0 ? table.wordPauseMs : Math.max(40, 0.2 * executeDelay);
    for (const [index, chord] of selects.entries()) {
      if (index > 0) await pause(pauseMs);
      press(target, [chord]);
    }
    await pause(Math.max(settles, ATTEMPTS[attempt]!.settles * executeDelay));
    press(target, [copies, ...end], request.isOver);
  };

  const copy = async (request: CaptureRequest, selected: Selection, attempt: number) => {
    const { target, loan } = request;
    let isAwake = () => true;
    const copied = await copySelection(clipboard, loan, {
      async press() {
        await selectAndCopy(request, selected, attempt);
        isAwake = output.patienceWith(target);
        return isAwake;
      },
      limitMs: mainConfig.kernel.executeDelay + ATTEMPTS[attempt]!.copiesWithinMs,
      client: typeof target === 'object' && target ? clientOf(target.x11) : null,
    });
    return { copied, isAwake: isAwake() };
  };

  /** Applications part a word from the symbols before it, and those of a prefix belong to the trigger. */
  const reachForPrefix = async (
    request: CaptureRequest,
    word: CapturedWord,
    tail: string,
  ): Promise<Capture> => {
    const prefixes = request.prefixesOf(word.trigger);
    const [longest = ''] = prefixes;
    if (!longest || hasTypedOn(request)) return word;
    const reach = countGraphemes(tail) + countGraphemes(longest);
    const selects = [...times(reach, 'left'), ...times(reach, 'leftShift', 'right')];
    const end: Chord[] = arrowsIgnoreSelection()
      ? [...times(reach, 'leftShift', 'left'), ...times(reach, 'right')]
      : [['right']];
    const { copied } = await copy(request, { selects, end }, 0);
    if (copied === null) return word;
    if (copied.endsWith(tail)) return withPrefixOf(word, copied.slice(0, -tail.length), prefixes);
    const at = copied.indexOf(tail);
    if (at >= 0) {
      // The text begins there, so the same number of steps led too far.
      const tooFar = countGraphemes(copied.slice(at + tail.length));
      press(request.target, times(tooFar, 'left'), request.isOver);
      return withPrefixOf(word, copied.slice(0, at), prefixes);
    }
    const again = await copy(request, selection(request, 0), 0);
    return again.copied?.trimStart() === tail ? word : 'nothing copied';
  };

  return async (request: CaptureRequest): Promise<CaptureAnswer> => {
    const { target } = request;
    presses = 0;
    letGo(request.hotkey);
    for (const attempt of ATTEMPTS.keys()) {
      // The word may be another one by now, and the clipboard their own.
      if (attempt > 0 && hasTypedOn(request)) break;
      const { copied, isAwake } = await copy(request, selection(request, attempt), attempt);
      if (copied !== null) {
        const toEnd = times(countGraphemes(copied), RTL_STRONG_CHAR.test(copied) ? 'left' : 'right');
        if (request.knownKeys.length > 0 && arrowsIgnoreSelection()) press(target, [['home'], ...toEnd]);
        else if (endsAtLineStart(request, copied)) press(target, toEnd);
        const found = findTrigger(copied, request);
        const isWord = typeof found === 'object' && request.knownKeys.length === 0;
        return { word: isWord ? await reachForPrefix(request, found, copied.trimStart()) : found, presses };
      }
      // It will act on these keys yet: the same once more would only add to them.
      if (!isAwake) break;
    }
    return { word: 'nothing copied', presses };
  };
};
