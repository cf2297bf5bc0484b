import { jaJP as controls } from '@mui/material/locale';
import { jaJP as tables } from '@mui/x-data-grid/locales';
import { range, tableTexts } from './tableTexts.ts';

export default [controls, tables, tableTexts(range('ja'))];
