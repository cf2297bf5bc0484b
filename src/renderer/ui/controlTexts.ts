import { useEffect, useState } from 'react';

/** What the libraries' own controls say, such as "Rows per page", by the program's language codes. */
const NAMES = {
  ro: 'roRO',
  fr: 'frFR',
  de: 'deDE',
  es: 'esES',
  it: 'itIT',
  zh: 'zhCN',
  ja: 'jaJP',
  ko: 'koKR',
  ru: 'ruRU',
  pt: 'ptBR',
} as const;

const load = async (locale: string): Promise<object[]> => {
  // The tables have no Hindi; the other controls do.
  if (locale === 'hi') return [(await import('@mui/material/locale')).hiIN];
  if (!Object.hasOwn(NAMES, locale)) return [];
  const name = NAMES[locale as keyof typeof NAMES];
  const [controls, tables] = await Promise.all([
    import('@mui/material/locale'),
    import('@mui/x-data-grid/locales'),
  ]);
  return [controls[name], tables[name]];
};

/** For the theme. Empty until they have come, which is English. */
export const useControlTexts = (locale: string): object[] => {
  const [texts, setTexts] = useState<object[]>([]);
  useEffect(() => {
    let isCurrent = true;
    void load(locale).then(
      (found) => isCurrent && setTexts((before) => (before.length || found.length ? found : before)),
      (error) => console.warn('[texts] the controls stay English', error),
    );
    return () => {
      isCurrent = false;
    };
  }, [locale]);
  return texts;
};
