/** What the program would tell a user of the active layout about it. */
import type { KeyboardLayout } from '#main/layout/createKeyboardLayout.ts';
import { isUsableLayoutMap } from '#main/layout/layoutMap.ts';
import {
  charIsHomeInMap,
  keyComboIn,
  mapCanTypeChar,
  mapProducesCharComposable,
  pickPrefixToTeach,
  pickStarterPrefixAdvice,
} from '#main/layout/prefixAdvice.ts';
import { classifyMapScript } from '#main/layout/scripts.ts';
import type { LayoutAdviceReport, SymbolFact } from '#shared/selfTest.ts';

const SYMBOLS = [';', '=', ',', '/', '.', '-'];

interface Question {
  symbols?: string[];
  compose?: string[];
  /** Null: nothing is known of the snippets' prefixes. */
  seeded?: string[] | null;
}

export const adviseOnLayout = (
  layout: KeyboardLayout,
  { symbols, compose = [], seeded }: Question,
  { klid, foreground }: { klid: string | null; foreground: string | null },
): LayoutAdviceReport => {
  layout.refreshNow();
  const map = layout.currentMap();
  const prefixes = seeded === undefined ? [';'] : seeded;

  const factOf = (symbol: string): SymbolFact => {
    const base = mapCanTypeChar(map, symbol, true) === true;
    const any = mapCanTypeChar(map, symbol) === true;
    const combo = keyComboIn(map, symbol);
    const withCombo = (combo?.modifier ?? (base ? 'home' : 'unknown')) as SymbolFact['findability'];
    return {
      base,
      any,
      combo: combo && { symbol, ...combo },
      home: map !== null && charIsHomeInMap(map, symbol),
      findability: any ? withCombo : 'none',
    };
  };
  const all = symbols?.length ? symbols : SYMBOLS;
  return {
    ok: true,
    klid,
    label: layout.getActiveKeyboardLayoutLabel(),
    layoutId: layout.getCurrentLayoutId(),
    category: layout.getActiveInputLanguageCategory(),
    cjk: layout.getActiveCjkLanguage(),
    isLatin: layout.isCurrentKeyboardLatin(),
    mapScript: map && classifyMapScript(map),
    usable: isUsableLayoutMap(map),
    mapSize: map?.size ?? 0,
    symbols: Object.fromEntries(all.map((symbol) => [symbol, factOf(symbol)])),
    composable: Object.fromEntries(compose.map((char) => [char, mapProducesCharComposable(map, char)])),
    advice: layout.getStarterPrefixHealAdvice(prefixes),
    teach: layout.getPrefixToTeach(prefixes),
    adviceHere: map && pickStarterPrefixAdvice([map], map, prefixes),
    teachHere: map && pickPrefixToTeach([map], map, prefixes),
    foreground,
  };
};
