import { alpha, type Theme } from '@mui/material/styles';
import type { SystemStyleObject } from '@mui/system';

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
    // About as in word processors, so that columns stand below each other.
    tabSize: '48px',
    typography: 'body1',
    // As where the text is pasted: a paragraph ends in a blank line, the entries of a list don't.
    '& p, & ul, & ol': { my: 0 },
    '& * + p, & * + ul, & * + ol': { mt: '1lh' },
    '& li > ul, & li > ol': { mt: 0 },
    '& h1': { typography: 'h4', m: 0 },
    '& h2': { typography: 'h5', m: 0 },
    '& h3': { typography: 'h6', m: 0 },
    '& * + h1, & * + h2, & * + h3': { mt: 2.5 },
    '& h1 + *, & h2 + *, & h3 + *': { mt: 1 },
    '& [class*="KeyBlock"] + *': { mt: 0 },
    '& ul, & ol': { pl: 3 },
    '& li + li': { mt: 0.25 },
    '& a': { color: 'primary.main', cursor: 'text' },
    '& img': { maxWidth: '100%', objectFit: 'contain' },
    '& img.ProseMirror-selectednode': { outline: `2px solid ${theme.palette.primary.main}` },
    '& blockquote': { m: 0, my: 1, pl: 2, borderLeft: `3px solid ${theme.palette.divider}` },
    '& hr': { border: 0, borderTop: `1px solid ${theme.palette.divider}`, my: 2 },
    '& table': { borderCollapse: 'collapse', my: 1 },
    '& td, & th': { border: `1px solid ${theme.palette.divider}`, px: 1, py: 0.5 },
    // As they are pasted: each by its own first letter.
    '& > p, & > h1, & > h2, & > h3, & td > p': { unicodeBidi: 'plaintext' },
    // Nobody chose the text's own colour for it, which is white in a dark window.
    '& [style*="background-color"]': { color: 'common.black' },
    // Black by itself, which a dark window swallows.
    '& .ProseMirror-gapcursor::after': { borderTopColor: 'currentcolor' },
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
    // Its label says nothing about the direction of the paragraph.
    unicodeBidi: 'isolate',
    // Another value would go on to the blank that is typed behind it, which then never breaks.
    whiteSpace: 'pre',
  },
  '& .field-chip': {
    ...chip(theme),
    py: 0.125,
    borderInlineWidth: 0,
    cursor: 'default',
    '&--start': {
      pl: 0.5,
      color: 'text.secondary',
      borderInlineStartWidth: 1,
      borderStartStartRadius: 6,
      borderEndStartRadius: 6,
    },
    '&--end': {
      pr: 0.5,
      color: 'text.secondary',
      borderInlineEndWidth: 1,
      borderStartEndRadius: 6,
      borderEndEndRadius: 6,
    },
  },
  '& [contenteditable="true"] .field-chip--list': {
    cursor: 'pointer',
    // The arrow of lists.
    '&::after': {
      content: '""',
      display: 'inline-block',
      width: 5,
      height: 5,
      ml: 0.75,
      mr: 0.25,
      verticalAlign: 3,
      borderRight: '1.5px solid',
      borderBottom: '1.5px solid',
      transform: 'rotate(45deg)',
    },
  },
  '& .placeholder-token--clickable': {
    cursor: 'pointer',
    '& svg': { fontSize: '1.1em', verticalAlign: '-0.2em', opacity: 0.7 },
    '&:hover': { backgroundColor: alpha(theme.palette.primary.main, 0.24) },
  },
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
    py: 0.75,
    pr: 0.75,
    borderBottom: `1px solid ${theme.palette.divider}`,
    backgroundColor: 'action.hover',
    typography: 'body2',
    '& .group': {
      display: 'inline-flex',
      alignItems: 'center',
      pl: 0.5,
      // The line before the first one of each row lies outside the frame.
      ml: '-1px',
      borderLeft: `1px solid ${theme.palette.divider}`,
    },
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
    // In one line also in the smallest window, which leaves more of it to the text.
    '@media (max-width: 700px)': {
      gap: 0.25,
      pr: 0.25,
      '& button, & input[type="color"]': { width: 27 },
      '& select.font': { width: 88 },
    },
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
  '& .editor-layout': { display: 'flex', flex: 1, height: 'max(240px, 38vh)' },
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
    '& section': { display: 'flex', flexWrap: 'wrap', gap: 0.5 },
    '& section + section': { mt: 1.25 },
    '& h4': { flex: '1 0 100%', m: 0, typography: 'caption', color: 'text.secondary' },
  },
  '& .placeholder-button': {
    ...control,
    height: 'auto',
    px: 0.75,
    py: 0.125,
    // The buttons look like the chips that they insert.
    border: `1px solid ${theme.palette.divider}`,
    fontSize: '1.3rem',
    lineHeight: 1.5,
    textAlign: 'start',
    overflowWrap: 'anywhere',
  },
});

/** Where the page around an editor scrolls: as high as its sidebar, which then needs no scrollbar of its own. */
export const highAsSidebar = {
  '& .editor-layout:has(.editor-sidebar)': { height: 'auto' },
  '& .editor-content:has(+ .editor-sidebar)': { contain: 'size' },
};

/** Messages keep their paragraphs close together, also where they are read. */
export const messageStyles = { '& .ProseMirror': { '& * + p, & * + ul, & * + ol': { mt: 0.75 } } };
