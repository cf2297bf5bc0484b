import type { KeySender } from '../ports/keySender.ts';
import type { KeyName } from '../ports/keys.ts';

export interface CopyingKeys {
  platform: NodeJS.Platform;
  keys: Pick<KeySender, 'hasKey'>;
}

/** The keys that copy what is selected. `mayEndProgram`: there is a terminal, where Ctrl+C ends the program that runs. */
export const copyChord = ({ platform, keys }: CopyingKeys, mayEndProgram = false): readonly KeyName[] => {
  if (platform === 'darwin') return ['leftCommand', 'c'];
  return keys.hasKey('c') && !mayEndProgram ? ['leftControl', 'c'] : ['leftControl', 'insert'];
};
