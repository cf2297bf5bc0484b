/** The texts of the pages. The main process has its own lookup over the same tables. */
import {
  fillText,
  findText,
  type TextKey,
  type TextValues,
  type TranslationTable,
} from './translationTable.ts';
import { translationTables } from './translationTables.ts';

export type Translate = (key: TextKey, values?: TextValues) => string;

/** Answers a text in `locale`, else in English, else the key itself. */
export type TranslateTo<Key extends string = TextKey> = (
  locale: string | null | undefined,
  key: Key,
  values?: TextValues,
) => string;

const pluralRules = new Map<string, Intl.PluralRules | null>();

const pluralCategory = (locale: string, count: number): string => {
  let rules = pluralRules.get(locale);
  if (rules === undefined) {
    // Without this check an unknown language would follow the rules of the system's language.
    const known = Intl.PluralRules.supportedLocalesOf(locale).length > 0;
    rules = known ? new Intl.PluralRules(locale) : null;
    pluralRules.set(locale, rules);
  }
  return rules?.select(count) ?? 'other';
};

export const createTranslate = (tables: ReadonlyMap<string, TranslationTable>): TranslateTo<string> => {
  const find = (locale: string, key: string, count: unknown): string | undefined => {
    const table = tables.get(locale);
    if (!table) return undefined;
    const variant =
      typeof count === 'number' ? findText(table, `${key}_${pluralCategory(locale, count)}`) : undefined;
    return variant ?? findText(table, key);
  };

  return (locale, key, values) => {
    const text = find(locale || 'en', key, values?.count) ?? find('en', key, values?.count) ?? key;
    return values ? fillText(text, values) : text;
  };
};

export const staticT: TranslateTo = createTranslate(translationTables);
