import { startTransition, useEffect, useState } from 'react';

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

const tableTexts = (localeText: object) => ({
  components: { MuiDataGrid: { defaultProps: { localeText } } },
});

const range = (locale: string) => ({
  paginationDisplayedRows: ({ from, to, count }: { from: number; to: number; count: number }) => {
    const { format } = new Intl.NumberFormat(locale);
    return `${format(from)}–${format(to)} / ${count < 0 ? '…' : format(count)}`;
  },
});

/** What the library's own tables leave in English, as far as ours show it. */
const MISSING: Record<string, object> = {
  ja: range('ja'),
  ro: { ...range('ro'), columnHeaderSortIconAriaLabel: (column: string) => `Sortează: ${column}` },
  ru: { ...range('ru'), columnHeaderSortIconAriaLabel: (column: string) => `Сортировать: ${column}` },
  hi: {
    ...range('hi'),
    noResultsOverlayLabel: 'कोई नतीजा नहीं मिला',
    columnHeaderSortIconLabel: 'क्रम से लगाएँ',
    columnHeaderSortIconAriaLabel: (column: string) => `क्रम से लगाएँ: ${column}`,
    footerRowSelected: (selected: number) => `चुनी हुई पंक्तियाँ: ${selected}`,
    checkboxSelectionHeaderName: 'चुनाव',
    checkboxSelectionSelectAllRows: 'सभी पंक्तियाँ चुनें',
    checkboxSelectionUnselectAllRows: 'सभी पंक्तियों का चुनाव हटाएँ',
    checkboxSelectionSelectRow: 'पंक्ति चुनें',
    checkboxSelectionUnselectRow: 'पंक्ति का चुनाव हटाएँ',
    paginationRowsPerPage: 'हर पेज पर पंक्तियाँ:',
    paginationItemAriaLabel: (type: 'first' | 'last' | 'next' | 'previous') =>
      ({ first: 'पहला पेज', last: 'आखिरी पेज', next: 'अगला पेज', previous: 'पिछला पेज' })[type],
  },
};

const load = async (locale: string): Promise<object[]> => {
  if (locale === 'hi') return [(await import('@mui/material/locale')).hiIN, tableTexts(MISSING.hi!)];
  if (!Object.hasOwn(NAMES, locale)) return [];
  const name = NAMES[locale as keyof typeof NAMES];
  const [controls, tables] = await Promise.all([
    import('@mui/material/locale'),
    import('@mui/x-data-grid/locales'),
  ]);
  return [controls[name], tables[name], tableTexts(MISSING[locale] ?? {})];
};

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
