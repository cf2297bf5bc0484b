import type { KeySender } from '../ports/keySender.ts';
import type { KeyName } from '../ports/keys.ts';

export interface CopyingApplication {
  platform: NodeJS.Platform;
  keys: Pick<KeySender, 'hasKey'>;
  isForegroundTerminal?(): boolean;
  isBrowserInFront?(): boolean;
}

/** The keys that copy what is selected in the application in front. */
export const copyChord = (application: CopyingApplication): readonly KeyName[] => {
  const { platform, keys, isForegroundTerminal, isBrowserInFront } = application;
  if (platform === 'darwin') return ['leftCommand', 'c'];
  // Ctrl+C ends the program that runs in a terminal, and some pages hold one.
  const isCommand = isForegroundTerminal?.() || isBrowserInFront?.();
  return keys.hasKey('c') && !isCommand ? ['leftControl', 'c'] : ['leftControl', 'insert'];
};
