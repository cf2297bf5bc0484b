import type { MatcherKeyEvent } from './matcherKeyEvent.ts';

/** AltGr types a character, where the other uses of Ctrl and Alt are commands. */
export const isTypedWithAltGr = (
  { __altgr, ctrlKey, altKey, metaKey }: MatcherKeyEvent,
  platform: NodeJS.Platform,
  leftAltHeld: boolean,
): boolean => {
  if (__altgr !== undefined) return __altgr;
  if (!altKey || metaKey) return false;
  return platform === 'win32' ? ctrlKey : !ctrlKey && !leftAltHeld;
};
