/** One text for a chord, however it was written: ctrl+shift+k. */
export interface Chord {
  mods: string[];
  key?: string;
}

const MODIFIERS = ['ctrl', 'alt', 'shift', 'meta'];

export const chordSignature = ({ mods, key = '' }: Chord): string =>
  [...MODIFIERS.filter((modifier) => mods.includes(modifier)), key.toLowerCase()].join('+');
