import { frFR as controls } from '@mui/material/locale';
import { frFR as tables } from '@mui/x-data-grid/locales';

export default [controls, tables];
