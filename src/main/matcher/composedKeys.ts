import { TYPING_KEYS } from '#main/layout/typingKeys.ts';
import { type InputMethod, isComposer } from '#main/ports/inputMethod.ts';
import { narrowSigns } from '#shared/text.ts';
import { timerBag } from '#shared/timerBag.ts';
import { HOOK_KEYS, SHIFT_KEYS } from './keySets.ts';
import type { MatcherDeps } from './matcherDeps.ts';
import { type MatcherKeyEvent, NEUTRAL_HELPER_KEYS } from './matcherKeyEvent.ts';
import { COMPOSED_LETTER, type MatcherState } from './matcherState.ts';

/** A busy application asks its input method this late. One that never asks shows it once, in each window. */
const ASKS_WITHIN_MS = 1000;
/** The keyboard's hook tells of a key later than the input method now and then. */
const HEARD_WITHIN_MS = 2000;
const MOST_ANSWERS = 64;
/** Up to here the hook numbers the keys as Linux does; arrows and their like come after it. */
const LAST_COMMON_CODE = 0x58;
const LETTER_KEYS = new Set(TYPING_KEYS.filter(({ label }) => /[a-z]/.test(label)).map(({ hook }) => hook));
const TEXTLESS_KEYS = new Set<number>([1, HOOK_KEYS.backspace, HOOK_KEYS.tab, 28]);

type Take = (event: MatcherKeyEvent) => void;

interface Press {
  event: MatcherKeyEvent;
  take: Take;
  code: number;
  /** Undefined until the input method has answered. */
  isKept: boolean | undefined;
}

/** The input method has answered, and the hook has yet to tell of the press. */
interface Answer {
  code: number;
  isKept: boolean;
  at: number;
  /** It has become part of a text since. */
  isDone: boolean;
}

/**
 * Where an input method composes, the keys say nothing about the text: each waits here until it is clear whether the
 * application gets it. What the input method makes of the others counts as typed.
 */
export interface ComposedKeys {
  press(event: MatcherKeyEvent, take: Take): void;
  /** Whether the last keys were pressed for a text that is still being composed. */
  isComposing(): boolean | Promise<boolean>;
  /** Whether letters typed now may become another text. Shift by itself switches that on and off. */
  composesLetters(afterShift: boolean): boolean;
}

interface ComposedKeysParts {
  inputMethod: InputMethod;
  state: MatcherState;
  foreground: MatcherDeps['foreground'];
  takeTyped: Take;
  /** This key is part of a composition. */
  composed(): void;
}

const helperKey = (kind: 'printable' | 'reset', text = ''): MatcherKeyEvent => ({
  keycode: -1,
  shiftKey: false,
  ctrlKey: false,
  altKey: false,
  metaKey: false,
  __altgr: false,
  __waylandKind: kind,
  __waylandChar: text,
});

const asTyped = (text: string): string =>
  narrowSigns(text)
    .replaceAll('\u3000', ' ')
    .replaceAll('。', '.')
    .replace(/[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/gu, COMPOSED_LETTER);

export const createComposedKeys = (parts: ComposedKeysParts): ComposedKeys => {
  const { inputMethod, state, foreground, takeTyped, composed } = parts;
  const timers = timerBag();
  const waiting: Press[] = [];
  let answers: Answer[] = [];
  let lastKept: Press | null = null;
  /** Keys have been kept whose text is yet to come, also when another engine is chosen first. */
  let hasKept = false;
  /** Null until an engine that composes is in use. Some also type Latin letters. */
  let keepsLetters: boolean | null = null;
  /** The input method has handed on the last key itself. */
  let isHeard = false;
  /** A window whose application asks no input method, as far as anybody can hear. */
  let silent: ReturnType<typeof foreground.captureForegroundWindow> = null;

  const takeAnswer = (code: number, isWanted: (answer: Answer) => boolean = () => true) => {
    const now = Date.now();
    answers = answers.filter(({ at }) => now - at < HEARD_WITHIN_MS);
    const index = answers.findIndex((answer) => answer.code === code && isWanted(answer));
    return index < 0 ? undefined : answers.splice(index, 1)[0]?.isKept;
  };

  const takeAll = () => {
    for (const { event, take } of waiting.splice(0)) take(event);
  };

  /** Nobody composes this key: then the letters that follow it aren't composed either, as far as can be told. */
  const takeAsTyped = ({ event, take, code }: Omit<Press, 'isKept'>) => {
    isHeard = false;
    if (!state.pasteInFlight && LETTER_KEYS.has(code)) keepsLetters &&= false;
    take(event);
  };

  const settle = () => {
    while (waiting[0] && waiting[0].isKept !== undefined) {
      const press = waiting.shift()!;
      if (press.isKept) {
        lastKept = press;
        hasKept = true;
        composed();
      } else press.take(press.event);
      // Whoever replaces the trigger must know what follows it.
      if (state.pasteInFlight) takeAll();
    }
    if (waiting.length === 0) timers.stop('answer');
    else if (!timers.has('answer')) timers.after('answer', ASKS_WITHIN_MS, giveUp);
  };

  const giveUp = () => {
    silent = foreground.captureForegroundWindow();
    isHeard = false;
    takeAll();
  };

  inputMethod.listen({
    key(code, isKept) {
      silent = null;
      const isComposed = isComposer(inputMethod.engine());
      if (LETTER_KEYS.has(code)) keepsLetters = isComposed && isKept;
      const index = waiting.findIndex((press) => press.code === code && press.isKept === undefined);
      if (index < 0) {
        // A plain layout's key has been taken in already: its answer would count for the next press of it.
        if (!isComposed) {
          hasKept = false;
          return;
        }
        answers = [...answers, { code, isKept, at: Date.now(), isDone: false }].slice(-MOST_ANSWERS);
        return;
      }
      // It answers in order: about those before this one it wasn't asked.
      for (const press of waiting.slice(0, index)) press.isKept ??= false;
      waiting[index]!.isKept = isKept;
      isHeard = true;
      timers.stop('answer');
      settle();
    },
    handedOn() {
      if (!isComposer(inputMethod.engine())) return;
      const last = answers.at(-1);
      if (last?.isKept) last.isKept = false;
      else lastKept?.take(lastKept.event);
      lastKept = null;
    },
    committed(text) {
      // Of accents that a plain layout composes the keys have told already.
      const isNews = hasKept || isComposer(inputMethod.engine());
      hasKept = false;
      if (state.pasteInFlight || !isNews) return;
      for (const answer of answers) answer.isDone = answer.isKept;
      const typed = asTyped(text);
      // A trigger in the middle of it has other text behind it.
      const last = typed.replace(/^.*[\s,.!?](?=.)/su, '');
      if (last !== typed) takeTyped(helperKey('reset'));
      takeTyped(helperKey('printable', last));
      if (state.pasteInFlight) takeAll();
    },
  });

  return {
    press(event, take) {
      const isCommand = event.ctrlKey || event.altKey || event.metaKey;
      const code = event.__waylandEvdev ?? event.keycode;
      if (!isComposer(inputMethod.engine()) || state.pasteInFlight) {
        takeAll();
        // The key that committed the trigger is none that follows it.
        if (state.pasteInFlight && takeAnswer(code, ({ isDone }) => isDone)) return;
        takeAsTyped({ event, take, code });
        return;
      }
      if (NEUTRAL_HELPER_KEYS.has(code)) {
        // It may switch what the letters behind it become.
        if (SHIFT_KEYS.has(code) && waiting.length > 0) waiting.push({ event, take, code, isKept: false });
        else take(event);
        return;
      }
      const answer = isCommand ? undefined : takeAnswer(code);
      const isComposing = inputMethod.isComposing();
      const mayBeKept = !isCommand && (isComposing || waiting.length > 0 || !TEXTLESS_KEYS.has(code));
      const isAsked = mayBeKept && code <= LAST_COMMON_CODE;
      if (answer !== undefined) isHeard = true;
      else if (isAsked && silent && foreground.foregroundIsExactWindow(silent) !== false) {
        takeAsTyped({ event, take, code });
        return;
      }
      const isKept = answer ?? (isAsked ? undefined : mayBeKept && isComposing);
      waiting.push({ event, take, code, isKept });
      settle();
    },
    isComposing() {
      if (inputMethod.engine() === null || isHeard) return inputMethod.isComposing();
      return inputMethod.composesUnheard();
    },
    composesLetters: (afterShift) => keepsLetters !== null && (afterShift || keepsLetters),
  };
};
