import { itIT as controls } from '@mui/material/locale';
import { itIT as tables } from '@mui/x-data-grid/locales';

export default [controls, tables];
