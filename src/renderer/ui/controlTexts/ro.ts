import { roRO as controls } from '@mui/material/locale';
import { roRO as tables } from '@mui/x-data-grid/locales';
import { range, tableTexts } from './tableTexts.ts';

export default [
  controls,
  tables,
  tableTexts({
    ...range('ro'),
    columnHeaderSortIconAriaLabel: (column: string) => `Sortează: ${column}`,
  }),
];
