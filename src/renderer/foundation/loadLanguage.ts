import type { TranslationTable } from '#shared/translationTable.ts';
import { translationTables } from '#shared/translationTables.ts';

/** English is there from the start: what another language lacks shows in it. */
const others = import.meta.glob<TranslationTable>(
  ['../../shared/locales/*.json', '!../../shared/locales/en.json'],
  { import: 'default' },
);

/** Answers whether there are new texts to show. */
export const loadLanguage = async (code: string): Promise<boolean> => {
  const load = others[`../../shared/locales/${code}.json`];
  if (!load || translationTables.has(code)) return false;
  try {
    translationTables.set(code, await load());
    return true;
  } catch (error) {
    console.warn('[texts] a language could not be loaded', code, error);
    return false;
  }
};
