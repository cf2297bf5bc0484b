import { KEYS, type KeyName } from '#main/ports/keys.ts';

const isMac = (platform: NodeJS.Platform) => platform === 'darwin';

const NAMED: Record<string, KeyName> = {
  command: 'leftCommand',
  ctrl: 'leftControl',
  control: 'leftControl',
  alt: 'leftAlt',
  shift: 'leftShift',
};

/** The keys of a chord such as "CommandOrControl+Shift+E"; those that the program does not know are left out. */
export const hotkeyKeys = (accelerator: string, platform: NodeJS.Platform): KeyName[] =>
  accelerator
    .replace('CommandOrControl', isMac(platform) ? 'Command' : 'Ctrl')
    .split('+')
    .map((token) => token.trim().toLowerCase())
    .flatMap((token) => NAMED[token] ?? (Object.hasOwn(KEYS, token) ? (token as KeyName) : []));
