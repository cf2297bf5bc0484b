import en from './locales/en.json' with { type: 'json' };
import type { TranslationTable } from './translationTable.ts';

/** By language code, as far as they are loaded. A language without a table shows English. */
export const translationTables = new Map<string, TranslationTable>([['en', en]]);
