import '@fontsource/lato/400.css';
import '@fontsource/lato/700.css';
import './moreLetters.css';
import GlobalStyles from '@mui/material/GlobalStyles';
import { createTheme, ThemeProvider } from '@mui/material/styles';
import { type ReactNode, useMemo } from 'react';
import { useShared } from '../foundation/storeHooks.ts';
import { useLocale } from '../foundation/translation.tsx';
import { useControlTexts } from './controlTexts.ts';
import { globalStyles } from './globalStyles.ts';
import { createThemeColor } from './theme.ts';

const THEMES = { dark: createTheme(createThemeColor('dark')), light: createTheme(createThemeColor('light')) };

/** Around everything that a window shows: the looks of its store's active theme. */
export const WindowTheme = ({ children }: { children: ReactNode }) => {
  const looks = useShared((state) => THEMES[state.settings.activeTheme] ?? THEMES.dark);
  const texts = useControlTexts(useLocale().locale);
  const theme = useMemo(() => (texts.length ? createTheme(looks, ...texts) : looks), [looks, texts]);
  return (
    <ThemeProvider theme={theme}>
      <GlobalStyles styles={globalStyles} />
      {children}
    </ThemeProvider>
  );
};
