import { ptBR as controls } from '@mui/material/locale';
import { ptBR as tables } from '@mui/x-data-grid/locales';

export default [controls, tables];
