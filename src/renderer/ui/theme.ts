/** How every window looks: colours, type, spacing and the looks of the framework's controls. */
import type { ThemeOptions } from '@mui/material/styles';
import type { Theme } from '#shared/records.ts';

export const bodyBgColor = '#1C1E22';
export const primaryColor = '#30a9d6';
export const whitePrimaryColor = '#30a9d6';
export const whiteBodyBgColor = '#FFFFFF';
export const whiteAvatarColor = '#ffb22b';
export const tertiaryColor = '#485a6d';

const dark = {
  primary: primaryColor,
  surface: bodyBgColor,
  text: '#fff',
  secondaryText: '#b3bcc6',
  line: 'rgba(255, 255, 255, 0.12)',
  fieldLine: '#4E5154',
  fieldLineHovered: '#7d848b',
  field: bodyBgColor,
  fieldShadow: 'inset 0px 4px 4px rgba(0, 0, 0, 1), inset 0px 0px 0px #4E5154',
  disabledField: '#3a3a3a',
  disabledFieldOpacity: 1,
  disabledControl: '#3a3a3a',
  tabIndicator: primaryColor,
  /** Brightens the surface of what lies above the others. */
  raised: 'linear-gradient(rgba(255, 255, 255, 0.07), rgba(255, 255, 255, 0.07))',
  error: '#f4776d',
  info: '#5cc4e8',
};

const light: typeof dark = {
  primary: whitePrimaryColor,
  surface: whiteBodyBgColor,
  text: '#000',
  secondaryText: '#55606b',
  line: 'rgba(0, 0, 0, 0.12)',
  fieldLine: '#a3adb7',
  fieldLineHovered: '#5f6b77',
  field: 'transparent',
  fieldShadow: 'none',
  disabledField: '#ededed',
  disabledFieldOpacity: 0.5,
  disabledControl: '#e8e8e8',
  tabIndicator: '#000',
  raised: 'none',
  error: '#c62828',
  info: '#0a6ea8',
};

/** For what is written in the main colour: on white that one is too pale to be read. */
export const accentOf = (theme: Theme): string => (theme === 'light' ? light.info : dark.primary);

/** The same in the style of an element. */
export const accentColor = ({ palette }: { palette: { mode: Theme } }): string => accentOf(palette.mode);

const heading = (fontSize: string) => ({ fontSize, fontWeight: 700, lineHeight: 1.25 });

/** One rem is 10 px (see globalStyles). */
export const createThemeColor = (theme: Theme = 'dark'): ThemeOptions => {
  const look = theme === 'light' ? light : dark;
  const accent = accentOf(theme);
  const focusRing = { outline: `2px solid ${look.primary}`, outlineOffset: 2 };
  return {
    palette: {
      mode: theme === 'light' ? 'light' : 'dark',
      primary: { main: look.primary, dark: '#2488b0', contrastText: '#fff' },
      info: { main: look.info },
      error: { main: look.error, dark: '#b3261e' },
      background: { default: look.surface, paper: look.surface },
      text: { primary: look.text, secondary: look.secondaryText },
      divider: look.line,
    },
    shape: { borderRadius: 10 },
    zIndex: { tooltip: 1700 },
    typography: {
      htmlFontSize: 10,
      fontSize: 14,
      fontWeightRegular: 400,
      fontWeightMedium: 700,
      fontFamily: 'var(--marks, Lato), Lato, -apple-system, system-ui, sans-serif',
      h1: heading('3.2rem'),
      h2: heading('2.8rem'),
      h3: heading('2.6rem'),
      h4: heading('2.4rem'),
      h5: heading('2rem'),
      h6: heading('1.6rem'),
      body1: { fontSize: '1.4rem', lineHeight: 1.5 },
      body2: { fontSize: '1.4rem', lineHeight: 1.5 },
      caption: { fontSize: '1.2rem', lineHeight: 1.5 },
      button: { fontSize: '1.4rem', textTransform: 'none' },
    },
    components: {
      MuiButtonBase: {
        defaultProps: { disableRipple: true },
        styleOverrides: { root: { '&.Mui-focusVisible': focusRing } },
      },
      MuiPaper: {
        styleOverrides: {
          root: { backgroundColor: look.surface, color: look.text },
          elevation: { '&:not(.MuiPaper-elevation0)': { backgroundImage: look.raised } },
        },
      },
      MuiChip: {
        variants: [
          { props: { color: 'primary', variant: 'outlined' }, style: { color: accent, borderColor: accent } },
        ],
      },
      MuiSvgIcon: { styleOverrides: { root: { fontSize: '2rem' } } },
      MuiTooltip: {
        defaultProps: { enterDelay: 400, enterNextDelay: 100 },
        styleOverrides: { tooltip: { fontSize: '1.2rem', padding: '0.6rem 1rem', borderRadius: 8 } },
      },
      // Above its field, so that a name stays readable while the field is filled in.
      MuiInputLabel: {
        defaultProps: { shrink: true },
        styleOverrides: {
          root: {
            color: accent,
            position: 'static',
            transform: 'none',
            maxWidth: '100%',
            marginBottom: '0.6rem',
            fontSize: '1.3rem',
            fontWeight: 700,
            lineHeight: 1.5,
            pointerEvents: 'auto',
            '&.Mui-focused:not(.Mui-error)': { color: accent },
          },
        },
      },
      MuiTypography: { variants: [{ props: { color: 'primary' }, style: { color: accent } }] },
      MuiOutlinedInput: {
        defaultProps: { notched: false },
        styleOverrides: {
          root: {
            borderRadius: '2rem',
            backgroundColor: look.field,
            boxShadow: look.fieldShadow,
            '& .MuiOutlinedInput-notchedOutline': { borderColor: look.fieldLine },
            '&:hover:not(.Mui-disabled, .Mui-error, .Mui-focused) .MuiOutlinedInput-notchedOutline': {
              borderColor: look.fieldLineHovered,
            },
            '&.Mui-disabled': {
              backgroundColor: look.disabledField,
              opacity: look.disabledFieldOpacity,
              boxShadow: 'none',
            },
          },
          input: {
            height: '2rem',
            padding: '1rem 1.6rem',
            borderRadius: 'inherit',
            textOverflow: 'ellipsis',
          },
          multiline: {
            padding: '1rem 1.6rem',
            '& textarea': { height: 'auto', padding: 0, borderRadius: 0 },
          },
        },
      },
      MuiFormHelperText: { styleOverrides: { root: { margin: '0.6rem 1.6rem 0', fontSize: '1.2rem' } } },
      MuiSelect: {
        styleOverrides: {
          icon: { color: look.text },
          select: { '&.Mui-disabled': { backgroundColor: look.disabledControl } },
        },
      },
      MuiAutocomplete: {
        styleOverrides: {
          option: { color: look.text },
          inputRoot: { padding: '0 1rem', '& .MuiAutocomplete-input': { padding: '1rem 0.6rem' } },
        },
      },
      MuiList: { styleOverrides: { root: { color: look.text } } },
      MuiListItemButton: { styleOverrides: { root: { borderRadius: 10 } } },
      MuiMenuItem: {
        styleOverrides: {
          root: {
            minHeight: '3.6rem',
            fontSize: '1.4rem',
            // The ring lies inside: the menu would cut off its sides.
            '&.Mui-focusVisible': { outlineOffset: -2 },
          },
        },
      },
      MuiButton: {
        defaultProps: { disableElevation: true },
        styleOverrides: {
          root: {
            borderRadius: '2rem',
            '&.Mui-disabled': { backgroundColor: look.disabledControl },
            '&.MuiButton-colorPrimary:not(.MuiButton-contained, .Mui-disabled)': { color: accent },
          },
        },
      },
      // Choices side by side are as high and as round as the fields beside them.
      MuiToggleButtonGroup: {
        styleOverrides: {
          root: {
            height: 40,
            '& .MuiToggleButton-root:first-of-type': { borderStartStartRadius: 20, borderEndStartRadius: 20 },
            '& .MuiToggleButton-root:last-of-type': { borderStartEndRadius: 20, borderEndEndRadius: 20 },
          },
        },
      },
      MuiToggleButton: {
        styleOverrides: { root: { gap: 8, padding: '0 1.6rem', whiteSpace: 'nowrap' } },
      },
      // Further out the ring would cover the first letter beside it.
      MuiCheckbox: { styleOverrides: { root: { '&.Mui-focusVisible': { outlineOffset: -4 } } } },
      MuiSwitch: {
        styleOverrides: {
          root: { width: 44, height: 24, padding: 0, overflow: 'visible' },
          switchBase: {
            padding: 3,
            color: '#fff',
            '&:hover': { backgroundColor: 'transparent' },
            '&.Mui-checked': { color: '#fff', transform: 'translateX(20px)' },
            '&.Mui-checked + .MuiSwitch-track': { backgroundColor: look.primary, opacity: 1 },
            '&.Mui-disabled + .MuiSwitch-track': { opacity: 0.5 },
            // The ring belongs around the whole switch, not around its knob.
            '&.Mui-focusVisible': { outline: 'none' },
            '&.Mui-focusVisible + .MuiSwitch-track': focusRing,
          },
          thumb: { width: 18, height: 18, boxShadow: 'none' },
          track: { borderRadius: 12, backgroundColor: tertiaryColor, opacity: 1 },
        },
      },
      MuiTabs: {
        styleOverrides: {
          root: { '&:not(.MuiTabs-vertical)': { boxShadow: `inset 0 -1px ${look.line}` } },
          // Tabs without room go on in a second line, where the sliding mark can't follow.
          list: { '&:not(.MuiTabs-vertical)': { flexWrap: 'wrap' } },
          indicator: { display: 'none' },
        },
      },
      MuiDialog: {
        styleOverrides: { paper: { borderRadius: 16, border: `1px solid ${look.line}` } },
      },
      MuiDialogContent: {
        // Also where the button that closes the dialog stands between the two.
        styleOverrides: { root: { '.MuiDialogTitle-root ~ &': { paddingTop: 0 } } },
      },
      // The buttons end where the content ends.
      MuiDialogActions: {
        defaultProps: { disableSpacing: true },
        styleOverrides: { root: { flexWrap: 'wrap', gap: 12, padding: '8px 24px 24px' } },
      },
      MuiAlert: { styleOverrides: { root: { borderRadius: 12, fontSize: '1.4rem' } } },
      MuiLink: {
        defaultProps: { underline: 'hover' },
        // Links that are buttons would stand lower than the sentence around them.
        styleOverrides: { root: { color: accent, verticalAlign: 'baseline' } },
      },
      MuiTab: {
        styleOverrides: {
          root: {
            '&.Mui-selected': { color: accent, boxShadow: `inset 0 -3px ${look.tabIndicator}` },
            // As in a menu.
            '&.Mui-focusVisible': { outlineOffset: -2 },
          },
        },
      },
    },
  };
};
