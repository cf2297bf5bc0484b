import { deDE as controls } from '@mui/material/locale';
import { deDE as tables } from '@mui/x-data-grid/locales';

export default [controls, tables];
