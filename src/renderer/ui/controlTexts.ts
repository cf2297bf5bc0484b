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

const count = (value: number): string => value.toLocaleString('hi');

/** What our tables show of their own; the library has no Hindi for them. */
const HINDI_TABLES = {
  components: {
    MuiDataGrid: {
      defaultProps: {
        localeText: {
          noResultsOverlayLabel: 'कोई नतीजा नहीं मिला',
          columnHeaderSortIconLabel: 'क्रम से लगाएँ',
          columnHeaderSortIconAriaLabel: (column: string, direction: 'asc' | 'desc' | null) => {
            if (!direction) return `${column}: क्रम हटाएँ`;
            return `${column}: ${direction === 'asc' ? 'बढ़ते' : 'घटते'} क्रम में लगाएँ`;
          },
          footerRowSelected: (selected: number) => `चुनी हुई पंक्तियाँ: ${count(selected)}`,
          footerTotalRows: 'कुल पंक्तियाँ:',
          checkboxSelectionHeaderName: 'चुनाव',
          checkboxSelectionSelectAllRows: 'सभी पंक्तियाँ चुनें',
          checkboxSelectionUnselectAllRows: 'सभी पंक्तियों का चुनाव हटाएँ',
          checkboxSelectionSelectRow: 'पंक्ति चुनें',
          checkboxSelectionUnselectRow: 'पंक्ति का चुनाव हटाएँ',
          paginationRowsPerPage: 'हर पेज पर पंक्तियाँ:',
          paginationDisplayedRows: (shown: { from: number; to: number; count: number }) =>
            `${count(shown.from)}–${count(shown.to)} / ${shown.count < 0 ? '…' : count(shown.count)}`,
          paginationItemAriaLabel: (type: 'first' | 'last' | 'next' | 'previous') =>
            ({ first: 'पहला पेज', last: 'आखिरी पेज', next: 'अगला पेज', previous: 'पिछला पेज' })[type],
        },
      },
    },
  },
};

const load = async (locale: string): Promise<object[]> => {
  if (locale === 'hi') return [(await import('@mui/material/locale')).hiIN, HINDI_TABLES];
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
