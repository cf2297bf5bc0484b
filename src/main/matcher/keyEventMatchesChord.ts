import { codePoints } from '#shared/text.ts';
import { HOOK_KEYS, type KeySets } from './keySets.ts';
import type { DecodeKey } from './matcherKeyEvent.ts';
import { EVDEV, type MatcherKeyEvent } from './matcherKeyEvent.ts';

const helperFunctionKey = (code: number): number | undefined => {
  if (code >= 59 && code <= 68) return code - 58;
  if (code === 87 || code === 88) return code - 76;
  return code >= 183 && code <= 194 ? code - 170 : undefined;
};

/** Whether the key is the given chord, written as in "CommandOrControl+Shift+K"; no chord means any F-key. */
export const keyEventMatchesChord = (
  event: MatcherKeyEvent,
  chord: string,
  { platform, keySets, decodeKey }: { platform: NodeJS.Platform; keySets: KeySets; decodeKey: DecodeKey },
): boolean => {
  const fromHelper = event.__waylandKind !== undefined;
  const code = fromHelper ? (event.__waylandEvdev ?? 0) : event.keycode;
  const functionKey = fromHelper ? helperFunctionKey(code) : keySets.functionKeys.get(code);
  const parts = chord
    .toLowerCase()
    .split('+')
    .map((part) => part.trim())
    .filter(Boolean);
  const key = parts.pop();
  if (key === undefined) {
    return functionKey !== undefined && !event.ctrlKey && !event.altKey && !event.metaKey;
  }

  const either = platform === 'darwin' ? 'meta' : 'ctrl';
  const names = parts.map((part) => (/^(commandorcontrol|cmdorctrl)$/.test(part) ? either : part));
  const wanted = (...spellings: string[]) => spellings.some((spelling) => names.includes(spelling));
  if (
    event.ctrlKey !== wanted('ctrl', 'control') ||
    event.altKey !== wanted('alt', 'option') ||
    event.shiftKey !== wanted('shift') ||
    event.metaKey !== wanted('super', 'meta', 'cmd', 'command')
  ) {
    return false;
  }

  if (/^f\d{1,2}$/.test(key)) return functionKey === Number(key.slice(1));
  if (key === 'space') return code === (fromHelper ? EVDEV.space : HOOK_KEYS.space);
  if (codePoints(key).length > 1) return false;
  const plain = { ...event, shiftKey: false, ctrlKey: false, altKey: false, metaKey: false };
  return decodeKey(plain)?.toLowerCase() === key;
};
