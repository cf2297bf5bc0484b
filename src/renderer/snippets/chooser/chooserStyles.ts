import { alpha, type Theme } from '@mui/material/styles';
import type { SystemStyleObject } from '@mui/system';
import { keyCapStyles } from '#renderer/ui/KeyCap.tsx';

/** Too narrow for the words beside the keys' signs. */
const NARROW = '@media (max-width: 760px)';

const COLUMNS = 'minmax(90px, 0.8fr) minmax(120px, 1.4fr) minmax(0, 2.6fr) minmax(110px, 0.8fr)';

/** Once for the whole window: styles of their own would cost each row more than all the rest. */
export const chooserStyles = (theme: Theme): SystemStyleObject<Theme> => ({
  display: 'flex',
  flexDirection: 'column',
  height: '100vh',
  border: 1,
  borderColor: 'divider',
  overflow: 'hidden',
  '& header': {
    display: 'flex',
    alignItems: 'center',
    gap: 0.5,
    px: 2,
    py: 1,
    borderBottom: 1,
    borderColor: 'divider',
    WebkitAppRegion: 'drag',
    '& > *': { WebkitAppRegion: 'no-drag' },
  },
  '& .search': {
    flex: 1,
    minWidth: 0,
    gap: 1.5,
    fontSize: '1.8rem',
    '& input': { p: 0, height: 44, textAlign: 'left' },
    '& svg': { color: 'text.secondary' },
  },
  '& .key-hint': {
    display: 'inline-flex',
    alignItems: 'center',
    gap: 0.75,
    px: 1,
    py: 0.75,
    border: 0,
    borderRadius: 0.8,
    background: 'none',
    color: 'text.secondary',
    font: 'inherit',
    fontSize: '1.3rem',
    whiteSpace: 'nowrap',
  },
  '& button.key-hint': { cursor: 'pointer', '&:hover': { bgcolor: 'action.hover', color: 'text.primary' } },
  '& .key-hint kbd': {
    minWidth: 22,
    px: 0.6,
    py: 0.1,
    border: 1,
    borderColor: 'divider',
    borderRadius: 0.6,
    color: 'text.primary',
    fontFamily: 'inherit',
    fontSize: '1.2rem',
    textAlign: 'center',
  },
  [NARROW]: { '& .key-hint span': { display: 'none' } },

  '& main': { flex: 1, minHeight: 0, display: 'flex' },
  '& .found': {
    flex: 1,
    minWidth: 0,
    display: 'flex',
    flexDirection: 'column',
    containerType: 'inline-size',
  },
  '& .columns': { display: 'grid', gridTemplateColumns: COLUMNS, alignItems: 'center', gap: 2, px: 2 },
  '& .heads': {
    flex: 'none',
    height: 34,
    typography: 'caption',
    color: 'text.secondary',
    whiteSpace: 'nowrap',
    '& :first-of-type': { gridColumn: 'span 2' },
  },
  '& .rows': { flex: 1, overflowY: 'auto', scrollbarWidth: 'thin', px: 1, pb: 1 },
  '& .snippet': {
    position: 'relative',
    height: 44,
    px: 1,
    borderRadius: 0.8,
    cursor: 'default',
    userSelect: 'none',
    contain: 'strict',
    '&:hover': { bgcolor: 'action.hover' },
    '&.selected': { bgcolor: alpha(theme.palette.primary.main, theme.palette.mode === 'dark' ? 0.26 : 0.16) },
  },
  '& .clipped': { textAlign: 'left', overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
  '& .snippet kbd': keyCapStyles,
  '& .name': { fontWeight: 700 },
  '& .quiet': { color: 'text.secondary' },
  '& .kind': {
    display: 'flex',
    alignItems: 'center',
    gap: 1,
    minWidth: 0,
    '& svg': { flex: 'none', fontSize: '1.8rem' },
  },
  // Beside a preview, which shows it whole, a column of a few letters says nothing.
  '@container (max-width: 540px)': {
    '& .columns': { gridTemplateColumns: 'minmax(80px, 0.8fr) minmax(0, 2fr) minmax(70px, 0.8fr)' },
    '& .value': { display: 'none' },
  },
  // Most lists are there before anybody could read that they are coming.
  '& .coming': { animation: 'come 200ms 400ms both', '@keyframes come': { from: { opacity: 0 } } },

  '& .preview': {
    flex: 'none',
    width: '42%',
    p: 2.5,
    borderInlineStart: '1px solid',
    borderColor: 'divider',
    overflowY: 'auto',
    scrollbarWidth: 'thin',
  },
});
