import { HOOK_KEYS, type KeySets } from './keySets.ts';
import type { DecodeKey, MatcherKeyEvent } from './matcherKeyEvent.ts';

/** A key as the reminder for switched-off expansion follows it. */
export type OffReminderKey =
  { kind: 'char'; ch: string } | { kind: 'backspace' | 'hotkey' | 'reset' | 'ignore' };

interface OffReminderKeyContext {
  keySets: KeySets;
  decodeKey: DecodeKey;
  altGr: boolean;
  isHotkey: boolean;
}

const typed = (char: string | null): OffReminderKey => {
  if (char === null) return { kind: 'reset' };
  return char === '' ? { kind: 'ignore' } : { kind: 'char', ch: char };
};

export const offReminderKey = (
  event: MatcherKeyEvent,
  { keySets, decodeKey, altGr, isHotkey }: OffReminderKeyContext,
): OffReminderKey => {
  const { keycode, __waylandKind: helperKind } = event;
  const fromHook = helperKind === undefined;
  if (fromHook && (keySets.modifierKeys.has(keycode) || keycode === HOOK_KEYS.capsLock)) {
    return { kind: 'ignore' };
  }
  if (isHotkey) return { kind: 'hotkey' };
  if (!altGr && (event.ctrlKey || event.altKey || event.metaKey)) return { kind: 'reset' };
  if (!fromHook) {
    if (helperKind === 'backspace') return { kind: 'backspace' };
    return helperKind === 'printable' ? typed(decodeKey(event)) : { kind: 'reset' };
  }
  if (keycode === HOOK_KEYS.backspace) return { kind: 'backspace' };
  if (keySets.hardResetKeys.has(keycode) || keySets.editResetKeys.has(keycode)) return { kind: 'reset' };
  if (keySets.resetKeys.has(keycode)) return { kind: 'reset' };
  const digit = keySets.numpadCharKeys.get(keycode);
  return digit === undefined ? typed(decodeKey(event)) : { kind: 'char', ch: digit };
};
