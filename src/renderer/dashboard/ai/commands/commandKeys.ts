import type { AICommand } from '#shared/records.ts';

/** Without those that most applications use themselves together with Ctrl and Shift. */
export const keyOptions: readonly string[] = [
  ...'ABDEGHIJKLMNOPQSUWXYZ01236789',
  ...Array.from({ length: 12 }, (_, index) => `F${index + 1}`),
  'Enter',
  'Escape',
  'Space',
  'Insert',
  'Delete',
  'Home',
  'End',
  'Up',
  'Down',
];

export const MAX_COMMANDS = keyOptions.length;

const MODIFIERS = 'CommandOrControl+Shift+';

export const keybindOf = (key: string): string => MODIFIERS + key;
export const keyOf = (keybind: string | null | undefined): string | null =>
  keybind?.split('+').at(-1) || null;

type WithKeys = Pick<AICommand, 'keybinds'> & { keybind?: string | null };

export const keybindsOf = ({ keybinds, keybind }: WithKeys): string[] =>
  (keybinds ?? [keybind]).filter((one): one is string => Boolean(one));

/** The keys that no other command has. */
export const freeKeys = (commands: readonly WithKeys[], own: string | null = null): string[] => {
  const used = new Set(commands.flatMap(keybindsOf).map(keyOf));
  return keyOptions.filter((key) => key === own || !used.has(key));
};
