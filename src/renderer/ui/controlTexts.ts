import { startTransition, useEffect, useState } from 'react';

/**
 * What the libraries' own controls say, such as "Rows per page": a file for each of the program's languages but English.
 * Each window loads its own, and the libraries' lists of all languages would stay in each.
 */
const FILES = import.meta.glob<object[]>('./controlTexts/??.ts', { import: 'default' });

const load = async (locale: string): Promise<object[]> =>
  (await FILES[`./controlTexts/${locale}.ts`]?.()) ?? [];

/** For the theme. Empty until they have come, which is English. */
export const useControlTexts = (locale: string): object[] => {
  const [texts, setTexts] = useState<object[]>([]);
  useEffect(() => {
    let isCurrent = true;
    void load(locale).then(
      (found) => {
        // In small pieces, as with all that a new language changes.
        if (isCurrent)
          startTransition(() => setTexts((before) => (before.length || found.length ? found : before)));
      },
      (error) => console.warn('[texts] the controls stay English', error),
    );
    return () => {
      isCurrent = false;
    };
  }, [locale]);
  return texts;
};
