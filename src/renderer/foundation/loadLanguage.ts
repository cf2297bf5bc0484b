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
  for (const other of translationTables.keys()) {
    if (other !== 'en' && other !== code) translationTables.delete(other);
  }
  if (table) translationTables.set(code, table);
  return !!table;
};
