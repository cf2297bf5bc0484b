/** What keys have typed, by the keyboard layout. */
import { upperCase } from '#main/layout/layoutDecoder.ts';
import { shownAfterDeadKey } from '#main/layout/resolveDeadKeyOutcome.ts';
import type { MatcherLayout } from '#main/matcher/matcherDeps.ts';
import { KEYS } from '#main/ports/keys.ts';
import type { KeysBefore, TypedKey } from '#main/ports/typedKeys.ts';
import { dropLastGrapheme } from '#shared/text.ts';

export type TypingLayout = Pick<
  MatcherLayout,
  'decode' | 'consumeLastDeadKeyChar' | 'isComposeKey' | 'actsAs'
>;

/** What each key has typed: null for more than text, undefined for an accent that waits for its letter. */
function* signsOf(
  keys: readonly TypedKey[],
  layout: TypingLayout,
): Generator<[string | null | undefined, TypedKey]> {
  let dead: { accent: string | null } | null = null;
  for (const key of keys) {
    const { keycode, shift, altGr, isChord, repeats } = key;
    const isText = !isChord && !repeats && !layout.isComposeKey(keycode);
    const char = isText ? layout.decode(keycode, shift, false, altGr, false) : null;
    if (char === '' && !dead) {
      dead = { accent: layout.consumeLastDeadKeyChar() };
      yield [undefined, key];
      continue;
    }
    const shown: string | null = dead && char ? shownAfterDeadKey(dead.accent, char) : char;
    dead = null;
    // One press of Backspace takes one of several signs that make up a letter.
    yield [shown && !/\p{M}/u.test(shown) ? shown : null, key];
  }
}

/** Null where there was more than text, undefined while an accent waits for its letter. */
export const textOf = (keys: readonly TypedKey[], layout: TypingLayout): string | null | undefined => {
  let text = '';
  let isWhole = true;
  for (const [sign] of signsOf(keys, layout)) {
    if (sign === null) return null;
    isWhole = sign !== undefined;
    text += sign ?? '';
  }
  return isWhole ? text : undefined;
};

/** In the main block, where all systems number the keys alike. */
const CAPS_LOCK = 58;

const inOtherCase = (text: string): string =>
  text.replace(/\p{L}/gu, (letter) => {
    const small = letter.toLowerCase();
    return letter === small ? upperCase(letter) : small;
  });

/**
 * What stands before the caret of it: from its first blank on where the first word may have begun earlier. It begins with
 * a line break where an Enter was typed before it.
 */
export const textBefore = ({ keys, isCut }: KeysBefore, layout: TypingLayout): string => {
  let text = '';
  let hasBegun = isCut;
  let isWhole = true;
  for (const [sign, key] of signsOf(keys, layout)) {
    isWhole = sign !== undefined;
    text += sign ?? '';
    if (sign !== null) continue;
    const { keycode, shift, altGr, isChord, repeats } = key;
    const acts = layout.actsAs(keycode);
    if (acts === CAPS_LOCK) {
      // All keys are read as Caps Lock stands now.
      text = inOtherCase(text);
      continue;
    }
    if (acts === KEYS.backspace.hook && !isChord && !repeats) {
      hasBegun ||= text === '' || text === '\n';
      text = dropLastGrapheme(text);
      continue;
    }
    if (acts === KEYS.enter.hook && !isChord) {
      text = '\n';
      hasBegun = false;
      continue;
    }
    text = '';
    // It has typed what nobody can tell; else the caret has gone elsewhere.
    const types = layout.isComposeKey(keycode) || layout.decode(keycode, shift, false, altGr, false) !== null;
    hasBegun = types && !isChord;
  }
  if (!isWhole) return '';
  return hasBegun ? text.replace(/^\S+/, '') : text;
};
