import { createKeySender, type KeyDriver, type KeySender } from './keySender.ts';
import { type MacLetterKey, macKeyDriver } from './mac/keySenderMac.ts';
import { windowsKeyDriver } from './windows/keySenderWindows.ts';
import { x11KeyDriver } from './x11/keySenderX11.ts';

const driverFor = (platform: NodeJS.Platform, macLetterKey?: MacLetterKey): KeyDriver => {
  if (platform === 'win32') return windowsKeyDriver();
  if (platform === 'darwin') return macKeyDriver(macLetterKey);
  return x11KeyDriver();
};

/** One a process: whoever reads the keyboard hook asks the same sender which keys are the program's own. */
export const systemKeySender = ({ macLetterKey }: { macLetterKey?: MacLetterKey } = {}): KeySender =>
  createKeySender(driverFor(process.platform, macLetterKey));
