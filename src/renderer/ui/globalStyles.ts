/** What the framework doesn't draw: the page itself, and the classes that screens build their buttons from. */
import type { CSSObject, Theme } from '@mui/material/styles';
import { accentOf, tertiaryColor } from './theme.ts';

const buttons = ({ palette }: Theme, accent = accentOf(palette.mode)): CSSObject => ({
  '.main-btn': {
    display: 'inline-flex',
    alignItems: 'center',
    justifyContent: 'center',
    gap: '0.8rem',
    flexShrink: 0,
    minWidth: '8rem',
    minHeight: '4rem',
    padding: '0.6rem 2rem',
    border: '1px solid transparent',
    borderRadius: '2rem',
    background: tertiaryColor,
    color: '#fff',
    font: 'inherit',
    fontWeight: 700,
    lineHeight: 1.4,
    whiteSpace: 'nowrap',
    textDecoration: 'none',
    cursor: 'pointer',
    transition: 'background-color 120ms, border-color 120ms, color 120ms',
  },
  '.main-btn:hover, .main-btn.selected': { background: palette.primary.dark },
  '.main-btn-primary': { background: palette.primary.main },
  '.main-btn.main-btn-secondary': {
    borderColor: accent,
    background: 'transparent',
    color: accent,
  },
  '.main-btn.main-btn-secondary:hover, .main-btn.main-btn-secondary.selected': {
    background: palette.primary.main,
    color: '#fff',
  },
  '.main-btn-error': { background: '#c62828' },
  '.main-btn-error:hover': { background: '#9d1c1c' },
  // In a head, where nothing red should draw the eye before it is looked for.
  '.main-btn.main-btn-error-quiet': {
    borderColor: palette.error.main,
    background: 'transparent',
    color: palette.error.main,
  },
  '.main-btn.main-btn-error-quiet:hover': { background: '#c62828', color: '#fff' },
  '.main-btn-size-small': {
    minWidth: 0,
    minHeight: '2.6rem',
    height: '2.6rem',
    padding: '0 1.2rem',
    fontSize: '1.2rem',
    lineHeight: 1,
  },
  '.main-btn.with-icon': { justifyContent: 'space-between' },
  '.main-btn.disabled, .main-btn:disabled': { opacity: 0.5, pointerEvents: 'none' },
  // The label keeps its place, so that the button keeps its width.
  '.main-btn.busy': { position: 'relative', pointerEvents: 'none', WebkitTextFillColor: 'transparent' },
  '.main-btn.busy > *': { opacity: 0 },
  '.main-btn.busy::after': {
    content: '""',
    position: 'absolute',
    inset: 0,
    width: '1.8rem',
    height: '1.8rem',
    margin: 'auto',
    border: '2px solid currentColor',
    borderTopColor: 'transparent',
    borderRadius: '50%',
    animation: 'main-btn-turn 0.8s linear infinite',
  },
  '@keyframes main-btn-turn': { to: { transform: 'rotate(360deg)' } },
});

export const globalStyles = (theme: Theme): CSSObject => ({
  // The framework's own baseline says "inherit" here, which makes browsers work out each element's styles anew.
  '*, *::before, *::after': { boxSizing: 'border-box' },
  html: {
    fontSize: '62.5%',
    colorScheme: theme.palette.mode,
    scrollbarColor: `${theme.palette.text.disabled} transparent`,
    WebkitFontSmoothing: 'antialiased',
  },
  body: {
    margin: 0,
    ...(theme.typography.body1 as CSSObject),
    color: theme.palette.text.primary,
    backgroundColor: theme.palette.background.default,
    overflowWrap: 'break-word',
    // No last line of a single short word.
    textWrap: 'pretty',
    // Signs such as a cup are pictures, also where a font for texts has them.
    fontVariantEmoji: 'unicode',
  },
  // Lines that are being written must not break anew with each letter.
  'textarea, [contenteditable]': { textWrap: 'wrap' },
  // Else lines break in the middle of words.
  'html:lang(ko) body': { wordBreak: 'keep-all' },
  'html:lang(ja) body': { wordBreak: 'auto-phrase' },
  // In a question one sees what Enter does, also after a click.
  ':focus-visible, .MuiDialogActions-root .main-btn:focus': {
    outline: `2px solid ${theme.palette.primary.main}`,
    outlineOffset: 2,
  },
  // Focused by the program after a change of screen, not reached with the keyboard.
  '[tabindex="-1"]:focus-visible': { outline: 'none' },
  'html::selection': { background: theme.palette.primary.main, color: '#fff' },
  ...buttons(theme),
  '.color-primary': { color: accentOf(theme.palette.mode) },
  '.info-icon': { borderRadius: '50%', cursor: 'pointer', opacity: 0.6, transition: 'opacity 120ms' },
  '.info-icon:hover, .info-icon:focus-visible': { opacity: 1 },
  '@media (prefers-reduced-motion: reduce)': {
    '*, *::before, *::after': { transitionDuration: '1ms !important', scrollBehavior: 'auto !important' },
  },
});
