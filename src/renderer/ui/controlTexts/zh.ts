import { zhCN as controls } from '@mui/material/locale';
import { zhCN as tables } from '@mui/x-data-grid/locales';

export default [controls, tables];
