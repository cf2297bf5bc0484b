import { hiIN as controls } from '@mui/material/locale';
import { range, tableTexts } from './tableTexts.ts';

export default [
  controls,
  tableTexts({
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
  }),
];
