/** One text for a chord, however it was written or pressed: ctrl+shift+k. */
export interface Chord {
  mods: string[];
  key?: string;
}

export interface ChordKeyEvent {
  ctrl: boolean;
  alt: boolean;
  shift: boolean;
  meta: boolean;
  key: string;
}

const MODIFIERS = ['ctrl', 'alt', 'shift', 'meta'] as const;

const signature = (held: (modifier: (typeof MODIFIERS)[number]) => boolean, key = '') =>
  [...MODIFIERS.filter(held), key.toLowerCase()].join('+');

export const chordSignature = ({ mods, key }: Chord): string =>
  signature((modifier) => mods.includes(modifier), key);
