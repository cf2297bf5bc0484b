/** The languages of the interface, in the order of every language picker. */

export type AppLocale = {
  /** Names the language's texts, in storage and towards the service too. */
  readonly code: string;
  /** The language's name in itself, so that everybody finds their own. */
  readonly name: string;
  readonly flag: string;
  readonly flagUrl: string;
};

const flagPictures: string = import.meta.env?.VITE_FLAG_PICTURES || 'https://flagcdn.com/';

/** The flag of a country, by its two letters, this many pixels wide. */
export const flagPicture = (country: string, width: 20 | 40): string =>
  `${flagPictures}w${width}/${country}.png`;

const language = (code: string, name: string, flag: string, country: string): AppLocale => ({
  code,
  name,
  flag,
  flagUrl: flagPicture(country, 40),
});

export const APP_LOCALES: readonly AppLocale[] = [
  language('en', 'English', '🇺🇸', 'us'),
  language('ro', 'Română', '🇷🇴', 'ro'),
  language('fr', 'Français', '🇫🇷', 'fr'),
  language('de', 'Deutsch', '🇩🇪', 'de'),
  language('es', 'Español', '🇪🇸', 'es'),
  language('it', 'Italiano', '🇮🇹', 'it'),
  language('zh', '中文', '🇨🇳', 'cn'),
  language('ja', '日本語', '🇯🇵', 'jp'),
  language('ko', '한국어', '🇰🇷', 'kr'),
  language('hi', 'हिन्दी', '🇮🇳', 'in'),
  language('ru', 'Русский', '🇷🇺', 'ru'),
  language('pt', 'Português (Brasil)', '🇧🇷', 'br'),
];
