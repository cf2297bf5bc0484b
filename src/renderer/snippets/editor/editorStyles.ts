import { alpha, type Theme } from '@mui/material/styles';
import type { SystemStyleObject } from '@mui/system';

const FRAMED =
  "data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='15' height='15' fill='%23888'>" +
  "<path d='M2 1h11a1 1 0 0 1 1 1v11a1 1 0 0 1-1 1H2a1 1 0 0 1-1-1V2a1 1 0 0 1 1-1zm0 11h11L9.500 6 6.500 10 4.500 8z'/></svg>";

const chip = ({ palette }: Theme) => ({
  border: `1px solid ${alpha(palette.primary.main, 0.45)}`,
  backgroundColor: alpha(palette.primary.main, 0.14),
});

/** The text of a snippet, as every window shows it. */
export const documentStyles = (theme: Theme): SystemStyleObject<Theme> => ({
  '& .ProseMirror': {
    outline: 'none',
    whiteSpace: 'pre-wrap',
    overflowWrap: 'anywhere',
    typography: 'body1',
    // Space only between two blocks, as where the text is pasted.
    '& p, & ul, & ol': { my: 0 },
    '& * + p, & * + ul, & * + ol': { mt: 0.75 },
    '& h1': { typography: 'h4', m: 0 },
    '& h2': { typography: 'h5', m: 0 },
    '& h3': { typography: 'h6', m: 0 },
    '& * + h1, & * + h2, & * + h3': { mt: 2 },
    '& h1 + *, & h2 + *, & h3 + *': { mt: 1 },
    '& ul, & ol': { pl: 3 },
    '& li + li': { mt: 0.25 },
    '& a': { color: 'primary.main', cursor: 'text' },
    '& img': { maxWidth: '100%', objectFit: 'contain' },
    '& img.ProseMirror-selectednode': { outline: `2px solid ${theme.palette.primary.main}` },
    '& blockquote': { m: 0, my: 1, pl: 2, borderLeft: `3px solid ${theme.palette.divider}` },
    '& hr': { border: 0, borderTop: `1px solid ${theme.palette.divider}`, my: 2 },
    '& table': { borderCollapse: 'collapse', my: 1 },
    '& td, & th': { border: `1px solid ${theme.palette.divider}`, px: 1, py: 0.5, textAlign: 'start' },
    '& p.is-editor-empty:first-of-type::before': {
      content: 'attr(data-placeholder)',
      float: 'left',
      height: 0,
      color: 'text.secondary',
      pointerEvents: 'none',
    },
  },
  '& .placeholder-token': {
    ...chip(theme),
    display: 'inline',
    px: 0.75,
    py: 0.125,
    borderRadius: 0.6,
    boxDecorationBreak: 'clone',
    whiteSpace: 'nowrap',
  },
  '& .placeholder-token--clickable': {
    cursor: 'pointer',
    '& svg': { fontSize: '1.1em', verticalAlign: '-0.2em', opacity: 0.7 },
    '&:hover': { backgroundColor: alpha(theme.palette.primary.main, 0.24) },
  },
  '& .picture-elsewhere::before': { content: `url("${FRAMED}")`, mr: 0.5, verticalAlign: '-0.15em' },
  '& .placeholder-token__example': { color: 'text.secondary' },
  '& .placeholder-block': {
    ...chip(theme),
    display: 'flex',
    alignItems: 'center',
    gap: 1,
    width: 'fit-content',
    my: 0.75,
    px: 1.25,
    borderRadius: 0.6,
  },
  '& .ProseMirror-selectednode .placeholder-token, & .placeholder-token.ProseMirror-selectednode, & .ProseMirror-selectednode .placeholder-block':
    { borderColor: 'primary.main', boxShadow: `0 0 0 1px ${theme.palette.primary.main}` },
  '& .remove-btn': {
    p: 0,
    border: 0,
    background: 'none',
    color: 'text.secondary',
    font: 'inherit',
    cursor: 'pointer',
    '&:hover': { color: 'text.primary' },
  },
});

const control = {
  height: 30,
  border: 0,
  borderRadius: 0.6,
  background: 'none',
  color: 'text.primary',
  font: 'inherit',
  cursor: 'pointer',
  '&:hover': { backgroundColor: 'action.hover' },
};

/** Around a text that is being written. */
export const frameStyles = (theme: Theme): SystemStyleObject<Theme> => ({
  border: `1px solid ${theme.palette.divider}`,
  borderRadius: 1,
  overflow: 'hidden',
  '&:focus-within': { borderColor: alpha(theme.palette.primary.main, 0.7) },
  '& .editor-toolbar': {
    display: 'flex',
    flexWrap: 'wrap',
    gap: 0.5,
    p: 0.75,
    borderBottom: `1px solid ${theme.palette.divider}`,
    backgroundColor: 'action.hover',
    typography: 'body2',
    '& .group': { display: 'inline-flex', alignItems: 'center' },
    '& .group + .group': { pl: 0.5, borderLeft: `1px solid ${theme.palette.divider}` },
    '& button': {
      ...control,
      display: 'grid',
      placeItems: 'center',
      width: 30,
      p: 0,
      '&[aria-pressed="true"]': {
        backgroundColor: alpha(theme.palette.primary.main, 0.2),
        color: 'primary.main',
      },
    },
    '& select': { ...control, px: 0.5, '& option': { backgroundColor: 'background.paper' } },
    '& select.font': { width: 128 },
    '& input[type="color"]': { ...control, width: 30, p: 0.75 },
    '& .link-field': { display: 'inline-flex', alignItems: 'center', gap: 0.25 },
    '& .link-field input': {
      width: 220,
      height: 30,
      px: 1,
      border: `1px solid ${theme.palette.divider}`,
      borderRadius: 0.6,
      backgroundColor: 'background.paper',
      color: 'text.primary',
      font: 'inherit',
    },
  },
  '& .editor-layout': { display: 'flex', height: 'max(240px, 38vh)' },
  '& .editor-content': {
    flex: 1,
    minWidth: 0,
    overflowY: 'auto',
    scrollbarWidth: 'thin',
    p: 2,
    cursor: 'text',
  },
  '& .editor-sidebar': {
    flex: 'none',
    width: 208,
    overflowY: 'auto',
    scrollbarWidth: 'thin',
    p: 1.5,
    borderLeft: `1px solid ${theme.palette.divider}`,
    '& section + section': { mt: 2 },
    '& h4': { m: 0, mb: 0.75, typography: 'caption', color: 'text.secondary' },
  },
  '& .placeholder-button': {
    ...control,
    display: 'block',
    width: '100%',
    px: 1,
    typography: 'body2',
    textAlign: 'start',
    overflow: 'hidden',
    textOverflow: 'ellipsis',
    whiteSpace: 'nowrap',
  },
});
