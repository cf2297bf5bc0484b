import { esES as controls } from '@mui/material/locale';
import { esES as tables } from '@mui/x-data-grid/locales';

export default [controls, tables];
