import { APP_LOCALES } from '#shared/languages.ts';
import type { Theme } from '#shared/records.ts';
import type { UserAccount } from '../account.ts';
import { authService } from '../authService.ts';
import { slice } from './slice.ts';

/** The stored language, else the web view's own when the program speaks it, else English. */
const startLocale = (): string => {
  const stored = authService.getLocalStorageItem('locale');
  if (stored) return stored;
  const preferred = navigator.language || navigator.languages?.[0] || '';
  const code = preferred.toLowerCase().split(/[-_]/)[0];
  return APP_LOCALES.find((locale) => locale.code === code)?.code ?? 'en';
};

const startTheme = (): Theme => (authService.getLocalStorageItem('theme') === 'light' ? 'light' : 'dark');

export interface SettingsState {
  activeDir: string;
  activeThemeLayout: string;
  activeTheme: Theme;
  activeLocale: string;
  activeSidebarType: string;
  activeLogoBg: string;
  activeNavbarBg: string;
  activeSidebarBg: string;
  activeSidebarPos: string;
  activeHeaderPos: string;
  activeLayout: string;
  /** Dictation is on for all users of the service. */
  whisperEnabled: boolean;
}

const initial: SettingsState = {
  activeDir: 'ltr',
  activeThemeLayout: 'vertical',
  activeTheme: startTheme(),
  activeLocale: startLocale(),
  activeSidebarType: 'full',
  activeLogoBg: 'skin6',
  activeNavbarBg: 'skin6',
  activeSidebarBg: 'skin5',
  activeSidebarPos: 'fixed',
  activeHeaderPos: 'fixed',
  activeLayout: 'full',
  whisperEnabled: true,
};

const put =
  <Field extends keyof SettingsState>(field: Field) =>
  (state: SettingsState, value: SettingsState[Field]): SettingsState => ({ ...state, [field]: value });

/** The account tells how things stood when it was loaded; events tell what has changed since. */
const ofAccount = (state: SettingsState, account: UserAccount | undefined): SettingsState => ({
  ...state,
  whisperEnabled: account?.appSettings?.whisperEnabled ?? state.whisperEnabled,
});

export const settings = slice(initial, {
  LOGO_BG: put('activeLogoBg'),
  NAVBAR_BG: put('activeNavbarBg'),
  SIDEBAR_BG: put('activeSidebarBg'),
  THEME: (state, theme: Theme) => ({ ...state, activeTheme: theme || 'dark' }),
  DIRECTION: put('activeDir'),
  SIDEBAR_POSITION: put('activeSidebarPos'),
  HEADER_POSITION: put('activeHeaderPos'),
  LAYOUT: put('activeLayout'),
  SIDEBAR_TYPE: put('activeSidebarType'),
  SET_WHISPER_ENABLED_STATUS: put('whisperEnabled'),
  LOGIN_SUCCESS: (state, { user }: { user?: UserAccount }) => ofAccount(state, user),
  GET_USER_SUCCESS: (state, { data }: { data?: UserAccount }) => ofAccount(state, data),
  SET_LOCALE: (state, code: string) => ({ ...state, activeLocale: code || 'en' }),
});
