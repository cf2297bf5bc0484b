import type { MacKey, MacLetterKey } from '../ports/mac/keySenderMac.ts';

/** What the active layout's map says about a key; `sc` is the macOS key code. */
interface LayoutKey {
  sc: number;
  base: string | null;
  /** The letter with Command held: some layouts switch to Latin then. */
  cmd?: string | null;
}

/** Finds keys on the active macOS layout, given as hook code → key; null while it cannot be read. */
export const macLetterKeyOn =
  (activeLayout: () => Iterable<readonly [number, LayoutKey]> | null): MacLetterKey =>
  (letter, fallback) => {
    let typesLetter: MacKey | null = null;
    try {
      for (const [hook, { sc, base, cmd }] of activeLayout() ?? []) {
        if (cmd?.toLowerCase() === letter) return { hook, mac: sc };
        if (!cmd && base?.toLowerCase() === letter) typesLetter ??= { hook, mac: sc };
      }
    } catch {
      // The layout cannot be told.
    }
    return typesLetter ?? fallback;
  };
