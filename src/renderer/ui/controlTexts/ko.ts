import { koKR as controls } from '@mui/material/locale';
import { koKR as tables } from '@mui/x-data-grid/locales';

export default [controls, tables];
