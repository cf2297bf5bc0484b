/** Spellings of key chords: the account and its commands may write the same one differently. */

export const ENHANCE_ON_LINUX = 'Ctrl+Alt+K';

export const normaliseAccelerator = (accelerator: string): string =>
  accelerator
    .replace(/\s+/g, '')
    .replace(/^ctrl\+/i, 'CommandOrControl+')
    .replace(/\bcontrol\+/i, 'CommandOrControl+')
    .replace(/\bcmd\+/i, 'CommandOrControl+')
    .replace(/\bcommand\+/i, 'CommandOrControl+');

const CONTROL = new Set(['ctrl', 'control', 'cmd', 'command', 'commandorcontrol', 'cmdorctrl']);

/** One text for every order and spelling of one chord. */
const comparable = (accelerator: string): string =>
  accelerator
    .replace(/\s+/g, '')
    .toLowerCase()
    .split('+')
    .map((part) => (CONTROL.has(part) ? 'control' : part))
    .sort()
    .join('+');

/** Linux desktops switch the keyboard with Alt and Shift. */
export const enhanceAccelerator = (hotkey: string, platform: NodeJS.Platform): string =>
  platform === 'linux' && /alt\+shift|shift\+alt/i.test(hotkey.replace(/\s+/g, ''))
    ? ENHANCE_ON_LINUX
    : hotkey;

/** Answers whether a chord belongs to the program itself. */
export const reservedChords = (
  hotkeys: readonly (string | null | undefined)[],
  platform: NodeJS.Platform,
): ((accelerator: string) => boolean) => {
  const own = hotkeys.filter((hotkey) => hotkey).map((hotkey) => normaliseAccelerator(hotkey!));
  const onLinux = platform === 'linux' ? [ENHANCE_ON_LINUX, 'Alt+Shift+K'].map(comparable) : [];
  return (accelerator) =>
    own.includes(normaliseAccelerator(accelerator)) || onLinux.includes(comparable(accelerator));
};
