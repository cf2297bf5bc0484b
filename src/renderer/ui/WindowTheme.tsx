import '@fontsource/lato/400.css';
import '@fontsource/lato/700.css';
import GlobalStyles from '@mui/material/GlobalStyles';
import { createTheme, ThemeProvider } from '@mui/material/styles';
import type { ReactNode } from 'react';
import { useShared } from '../foundation/storeHooks.ts';
import { globalStyles } from './globalStyles.ts';
import { createThemeColor } from './theme.ts';

const THEMES = { dark: createTheme(createThemeColor('dark')), light: createTheme(createThemeColor('light')) };

/** Around everything that a window shows: the looks of its store's active theme. */
export const WindowTheme = ({ children }: { children: ReactNode }) => {
  const theme = useShared((state) => THEMES[state.settings.activeTheme] ?? THEMES.dark);
  return (
    <ThemeProvider theme={theme}>
      <GlobalStyles styles={globalStyles} />
      {children}
    </ThemeProvider>
  );
};
