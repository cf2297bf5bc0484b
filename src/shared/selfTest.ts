/** What the keyboard self-test's screen and the main process tell each other. */
import type { InputLanguageCategory, KeyComboAdvice, StarterPrefixAdvice } from './records.ts';

/** How one symbol is typed on the active layout. */
export interface SymbolFact {
  /** Whether the symbol is typed without a modifier. */
  base: boolean;
  any: boolean;
  combo: KeyComboAdvice | null;
  /** Whether the symbol is where a US keyboard has it. */
  home: boolean;
  findability: 'home' | 'shift' | 'altgr' | 'relocated' | 'none' | 'unknown';
}

/** What the program makes of the active layout. The advice "here" knows no other layout. */
export interface LayoutAdviceReport {
  ok: boolean;
  klid: string | null;
  label: string | null;
  layoutId: string;
  category: InputLanguageCategory | null;
  cjk: string | null;
  isLatin: boolean | null;
  mapScript: InputLanguageCategory | null;
  usable: boolean;
  mapSize: number;
  symbols: Record<string, SymbolFact>;
  composable: Record<string, boolean | null>;
  advice: StarterPrefixAdvice;
  teach: string | null;
  adviceHere: StarterPrefixAdvice | null;
  teachHere: string | null;
  foreground: string | null;
}

/** How an unattended run is to go, as the environment sets it. */
export interface SweepConfig {
  autorun: boolean;
  out: string;
  tiers: string[];
  /** Rows to run in place of the tiers. */
  layouts: string[];
  timeoutMin: number;
  mode: string;
  appVersion: string;
  platform: string;
  osVersion: string;
  sessionType: string;
}
