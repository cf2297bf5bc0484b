/** What the dashboard's window shows until its page has painted: the colour of the page that will come. */
import type { SettingsStore } from '#main/settingsStore.ts';
import type { SessionProfile } from '#shared/records.ts';

const KEY = 'theme';

export const rememberTheme = (settings: SettingsStore, { theme }: SessionProfile): void => {
  if ((theme === 'dark' || theme === 'light') && settings.get(KEY) !== theme) settings.set(KEY, theme);
};

export const windowBackground = (settings: SettingsStore): string =>
  settings.get(KEY) === 'light' ? '#FFFFFF' : '#1C1E22';
