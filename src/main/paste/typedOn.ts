/** What the user types on where a text is about to come: it is taken back and follows the text. */
import type { MatcherLayout } from '#main/matcher/matcherDeps.ts';
import type { ForegroundWindowRef } from '#main/ports/foregroundWindow.ts';
import type { CountedKeyPresses } from '#main/ports/keyPresses.ts';
import type { KeyName } from '#main/ports/keys.ts';
import { KEYS } from '#main/ports/keys.ts';
import type { TypedKey, TypedKeys } from '#main/ports/typedKeys.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { type TypingLayout, textBefore, textOf } from './typedText.ts';

/**
 * Answers what was typed there since; null for more than text, such as an arrow key, and where it can't be told;
 * undefined while an accent waits for its letter. Some
 * systems mix in the program's own keys: so many of them are no sign of the user.
 */
export type TypedOn = (ownPresses?: number) => string | null | undefined;

const FINISHES_WITHIN_MS = 400;
const LOOK_EVERY_MS = 5;

/** Gives an accent time to get its letter. */
export const typedWhole = async (read: () => string | null | undefined): Promise<string | null> => {
  let typed = read();
  if (typed !== undefined) return typed;
  const isWhole = () => {
    typed = read();
    return typed !== undefined;
  };
  await waitUntil(isWhole, LOOK_EVERY_MS, FINISHES_WITHIN_MS);
  return typed ?? null;
};

export interface TypedOnWatch {
  /** While expansion is on: after a hotkey, what is typed counts from its press on. */
  listen(): void;
  stop(): void;
  /** Nobody needs the latest answer any more. */
  rest(): void;
  /** The text that went to a window of ours right after the user's choice there, if that was just now. */
  afterChoice(): string;
  /** What was typed right before the hotkey with these keys, as far back as it certainly stands there. */
  before(hotkey: readonly KeyName[]): string;
  /** The latest hotkey has brought its text. */
  textArrived(): void;
  /** From now on, or from right after the hotkey with these keys. */
  since(target: ForegroundWindowRef | null, hotkey?: readonly KeyName[]): TypedOn;
}

const CHORD_KEYS = new Set<KeyName>(['leftControl', 'leftAlt', 'leftCommand']);

const isHotkey =
  (hotkey: readonly KeyName[]) =>
  ({ keycode, shift, isChord }: Pick<TypedKey, 'keycode' | 'shift' | 'isChord'>) => {
    if (isChord !== hotkey.some((key) => CHORD_KEYS.has(key))) return false;
    // Which letter a key has is up to the layout; nobody types with Ctrl or Alt held.
    return shift === hotkey.includes('leftShift') && (isChord || KEYS[hotkey.at(-1)!]?.hook === keycode);
  };

interface Keyboard {
  layout: TypingLayout & Pick<MatcherLayout, 'refreshNow' | 'getCurrentLayoutId'>;
  /** What the keys type is up to an input method. */
  composes(): boolean;
}

export const typedOnX11 = (keys: TypedKeys, { layout, composes }: Keyboard): TypedOnWatch => {
  let isWanted = false;
  return {
    listen() {
      isWanted = true;
      keys.listen();
    },
    stop() {
      isWanted = false;
      keys.stop();
    },
    rest: () => isWanted || keys.stop(),
    afterChoice: () => textOf(keys.afterChoice(), layout) ?? '',
    before(hotkey) {
      layout.refreshNow();
      return composes() ? '' : textBefore(keys.before(isHotkey(hotkey)), layout);
    },
    textArrived: keys.textArrived,
    since(target, hotkey) {
      const read = keys.since(target, hotkey && isHotkey(hotkey));
      layout.refreshNow();
      const layoutId = layout.getCurrentLayoutId();
      return () => {
        const typed = read();
        if (!typed?.length) return typed && '';
        layout.refreshNow();
        return layout.getCurrentLayoutId() !== layoutId || composes() ? null : textOf(typed, layout);
      };
    },
  };
};

/** Where keys are only counted, each of them may have moved the caret. */
export const typedOnByCount = (presses: CountedKeyPresses): TypedOnWatch => ({
  listen() {},
  stop() {},
  rest: presses.stop,
  afterChoice: () => '',
  before: () => '',
  textArrived() {},
  since(target, hotkey) {
    presses.countIn(target, hotkey);
    return (ownPresses = 0) => (presses.count() <= ownPresses ? '' : null);
  },
});

/** Where nobody tells of keys. */
export const typedOnUnknown: TypedOnWatch = {
  listen() {},
  stop() {},
  rest() {},
  afterChoice: () => '',
  before: () => '',
  textArrived() {},
  since: () => () => '',
};
