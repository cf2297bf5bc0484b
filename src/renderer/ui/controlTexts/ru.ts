import { ruRU as controls } from '@mui/material/locale';
import { ruRU as tables } from '@mui/x-data-grid/locales';
import { range, tableTexts } from './tableTexts.ts';

export default [
  controls,
  tables,
  tableTexts({
    ...range('ru'),
    columnHeaderSortIconAriaLabel: (column: string) => `Сортировать: ${column}`,
  }),
];
