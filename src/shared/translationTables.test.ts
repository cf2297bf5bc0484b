import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { APP_LOCALES } from './languages.ts';
import { findText, type TranslationTable } from './translationTable.ts';
import { translationTables } from './translationTables.ts';

/** As they lie on the disk: the program loads all but English only when somebody speaks them. */
const folder = join(import.meta.dirname, 'locales');
const tables = readdirSync(folder).map((file): [string, TranslationTable] => [
  file.replace('.json', ''),
  JSON.parse(readFileSync(join(folder, file), 'utf8')),
]);

const keysOf = (table: TranslationTable, path = ''): string[] =>
  Object.entries(table).flatMap(([name, value]) =>
    typeof value === 'object' ? keysOf(value, `${path}${name}.`) : [path + name],
  );

const VARIANT = /_(zero|one|two|few|many|other)$/;

const placeholders = (text: string): string[] => (text.match(/\{\{\w+\}\}/g) ?? []).sort();

const english = translationTables.get('en')!;
const englishKeys = keysOf(english);

describe.each(tables)('the texts of %s', (code, table) => {
  const keys = keysOf(table);

  it('is a language of the program', () => {
    expect(APP_LOCALES.map((locale) => locale.code)).toContain(code);
  });

  it('holds only well-formed texts', () => {
    const wrong = keys.filter((key) => {
      const text = findText(table, key);
      if (text === undefined) return true;
      // Other braces would show; one text has a number that its screen fills.
      const rest = text.replaceAll(/\{\{\w+\}\}/g, '');
      return /[{}]/.test(rest) && !key.endsWith('.forceClearSuccess');
    });
    expect(wrong).toEqual([]);
  });

  it('has a plain form for each plural form, and only forms that the language uses', () => {
    const categories = new Intl.PluralRules(code).resolvedOptions().pluralCategories;
    const wrong = keys.filter((key) => {
      const category = VARIANT.exec(key)?.[1];
      return (
        category && !(findText(table, key.replace(VARIANT, '')) && categories.includes(category as never))
      );
    });
    expect(wrong).toEqual([]);
  });

  it('says what English says, with the same values', () => {
    expect(englishKeys.filter((key) => !VARIANT.test(key) && findText(table, key) === undefined)).toEqual([]);
    const wrong = keys.filter((key) => {
      const model = findText(english, key) ?? findText(english, key.replace(VARIANT, ''));
      return (
        model === undefined || `${placeholders(model)}` !== `${placeholders(findText(table, key) ?? '')}`
      );
    });
    expect(wrong).toEqual([]);
  });
});

it('has no empty text in English', () => {
  expect(englishKeys.filter((key) => !findText(english, key)?.trim())).toEqual([]);
});

it('keeps the spaces that join an English text to its neighbour', () => {
  const joined = englishKeys.filter((key) => /^ | $/.test(findText(english, key) ?? ''));
  expect(joined).toEqual([
    'common.colon',
    'common.sentenceEnd',
    'accessibility.gateStep1Rest',
    'aiChat.companyCreditsLabel',
    'invitations.toCompany',
    'invitations.toTeam',
    'invitations.companyEmail',
    'invitations.teamLeader',
    'tutorialVideo.beforeLink',
    'tutorialVideo.afterLink',
  ]);
});
