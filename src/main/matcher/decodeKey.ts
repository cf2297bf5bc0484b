import { logger } from '#main/log.ts';
import { HOOK_KEYS, type KeySets, SHIFTED } from './keySets.ts';
import type { MatcherDeps } from './matcherDeps.ts';
import type { DecodeKey, MatcherKeyEvent } from './matcherKeyEvent.ts';
import type { MatcherState } from './matcherState.ts';

const log = logger('inlineMatcher');

const isControlCharacter = (text: string) => /^[\0-\x08\x0b\x0c\x0e-\x1f\x7f]$/.test(text);

const decodeHelperKey = ({ __waylandChar: text, __waylandDead: dead }: MatcherKeyEvent): string | null => {
  if (!text) return dead ? '' : null;
  return isControlCharacter(text) ? null : text;
};

const decodeWithUsTable = (table: ReadonlyMap<number, string>, { keycode, shiftKey }: MatcherKeyEvent) => {
  const plain = table.get(keycode);
  if (!shiftKey || plain === undefined) return plain ?? null;
  return table.get(keycode + SHIFTED) ?? plain.toUpperCase();
};

/** Answers what a key types: empty for a dead key, null for nothing. */
export const createDecodeKey =
  (deps: Pick<MatcherDeps, 'layout'>, state: MatcherState, keySets: () => KeySets): DecodeKey =>
  (event) => {
    if (event.__waylandKind !== undefined) return decodeHelperKey(event);
    const { layout } = deps;
    try {
      layout.refreshOnKeystroke();
    } catch {
      // The last layout known still serves.
    }
    const { keycode, shiftKey, ctrlKey, altKey, metaKey } = event;
    if (layout.isAvailable()) {
      const text = layout.decode(keycode, shiftKey, ctrlKey, altKey, metaKey);
      if (text === null && keycode === HOOK_KEYS.space && !ctrlKey && !altKey && !metaKey) return ' ';
      return text;
    }
    if (!state.usFallbackFirstUsedAt) {
      state.usFallbackFirstUsedAt = Date.now();
      log.warn(
        'layoutDecoder unavailable — decoding with the US-QWERTY fallback table. Non-US layouts will not match triggers correctly until the decoder recovers.',
      );
    }
    return decodeWithUsTable(keySets().usFallbackTable, event);
  };
