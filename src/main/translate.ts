/** The main process's own texts: menus, tray, window titles and notices. */
import { join } from 'node:path';
import { APP_LOCALES } from '#shared/languages.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { fillText, findText, type TextValues, type TranslationTable } from '#shared/translationTable.ts';
import { readJsonFile } from './jsonFile.ts';

/** The built program has the tables beside it, a run from the sources where they are kept. */
const TABLE_FOLDERS = ['locales', '../shared/locales'].map((folder) => join(import.meta.dirname, folder));

export const resolveMainLocale = (value: unknown): string => {
  const code = String(value ?? '')
    .trim()
    .toLowerCase();
  return APP_LOCALES.some((locale) => locale.code === code) ? code : 'en';
};

export const createMainTexts = (folders: readonly string[]) => {
  const tables = new Map<string, TranslationTable | null>();
  let hint = 'en';

  /** Keeps English and the language that was asked for last: a table takes half a megabyte. */
  const loadLocaleJson = (code: string): TranslationTable | null => {
    let table = tables.get(code);
    if (table === undefined) {
      table = null;
      for (const [other, held] of tables) if (held && other !== 'en') tables.delete(other);
      for (const folder of folders) {
        table ??= readJsonFile<TranslationTable | null>(join(folder, `${code}.json`), null);
      }
      tables.set(code, table);
    }
    return table;
  };

  const find = (code: string, key: string): string | undefined => {
    const table = loadLocaleJson(code);
    return table ? findText(table, key) : undefined;
  };

  const tm = (language: unknown, key: string, values: TextValues = {}): string => {
    const text = find(resolveMainLocale(language), key) ?? find('en', key);
    return text === undefined ? key : fillText(text, values);
  };

  const setMenuLocaleHint = (language: unknown): void => {
    hint = resolveMainLocale(language);
  };

  const mainText = (key: TextKey, values?: TextValues): string => tm(hint, key, values);

  return {
    loadLocaleJson,
    tm,
    setMenuLocaleHint,
    getMenuLocaleHint: (): string => hint,
    /** Follows the language of the signed-in account, when it has one. */
    resolveMenuLocale: (profile: { readonly language?: unknown } | null | undefined): string => {
      if (profile?.language) setMenuLocaleHint(profile.language);
      return hint;
    },
    mainText,
  };
};

export const { loadLocaleJson, tm, setMenuLocaleHint, getMenuLocaleHint, resolveMenuLocale, mainText } =
  createMainTexts(TABLE_FOLDERS);
