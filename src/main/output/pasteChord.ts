import type { KeyName } from '../ports/keys.ts';

export type PasteChordName = 'ctrl-v' | 'ctrl-shift-v' | 'shift-insert';

/** The keys of each chord, in the order in which they are pressed. */
export const PASTE_CHORD_KEYS: Record<PasteChordName, readonly KeyName[]> = {
  'ctrl-v': ['leftControl', 'v'],
  'ctrl-shift-v': ['leftControl', 'leftShift', 'v'],
  'shift-insert': ['leftShift', 'insert'],
};

/** Terminals that do not paste with Shift+Insert. */
const CHORD_BY_NAME = new Map<string, PasteChordName>([
  ['win32 windowsterminal.exe', 'ctrl-v'],
  ['win32 hyper.exe', 'ctrl-shift-v'],
  ['win32 tabby.exe', 'ctrl-shift-v'],
  ['linux hyper', 'ctrl-shift-v'],
  ['linux tabby', 'ctrl-shift-v'],
  ['linux terminus', 'ctrl-shift-v'],
]);

/** The keys that paste in the application with this process name (Windows) or window class (Linux). */
export const selectPasteChord = (
  platform: NodeJS.Platform,
  foregroundName: string | null,
  terminal: boolean,
): PasteChordName =>
  CHORD_BY_NAME.get(`${platform} ${foregroundName?.toLowerCase()}`) ?? (terminal ? 'shift-insert' : 'ctrl-v');
