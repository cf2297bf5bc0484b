import en from './locales/en.json' with { type: 'json' };
import type { TranslationTable } from './translationTable.ts';

/** By language code. A language without a table shows English. */
export const translationTables: ReadonlyMap<string, TranslationTable> = new Map([['en', en]]);
