import { translationTables } from '#shared/translationTables.ts';
import { ask } from './bridge.ts';

let wanted = 'en';

/**
 * Answers whether there are new texts to show. A table that is a part of the page could never be let go again, so the
 * main process hands it over. English is there from the start: what another language lacks shows in it.
 */
export const loadLanguage = async (code: string): Promise<boolean> => {
  wanted = code;
  const isThere = translationTables.has(code);
  const table = isThere ? null : await ask('readLanguageTexts', code);
  if (wanted !== code) return false;
  if (table) translationTables.set(code, table);
  return !!table;
};

/** For when all screens speak `shown`: until then they are drawn with the texts of the language before. */
export const forgetOtherLanguages = (shown: string): void => {
  for (const code of translationTables.keys()) {
    if (!['en', shown, wanted].includes(code)) translationTables.delete(code);
  }
};
