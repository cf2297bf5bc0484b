/** The languages that dictation can be told to expect. */
import { flagPicture } from '#shared/languages.ts';

export interface SpeechLanguage {
  code: string;
  /** In English. */
  name: string;
  nativeName?: string;
  country: string;
  flag: string;
}

const flagOf = (country: string) =>
  String.fromCodePoint(...[...country].map((letter) => 0x1f1e6 + letter.charCodeAt(0) - 97));

const language = (code: string, name: string, nativeName: string, country: string): SpeechLanguage => ({
  code,
  name,
  nativeName,
  country,
  flag: flagOf(country),
});

export const AUTO_DETECT = 'auto';

export const speechLanguageOptions: readonly SpeechLanguage[] = [
  { code: AUTO_DETECT, name: 'Auto-detect', country: 'un', flag: '🌍' },
  language('en', 'English', 'English', 'us'),
  language('zh', 'Chinese', '中文', 'cn'),
  language('de', 'German', 'Deutsch', 'de'),
  language('es', 'Spanish', 'Español', 'es'),
  language('ru', 'Russian', 'Русский', 'ru'),
  language('ko', 'Korean', '한국어', 'kr'),
  language('fr', 'French', 'Français', 'fr'),
  language('ja', 'Japanese', '日本語', 'jp'),
  language('pt', 'Portuguese', 'Português', 'pt'),
  language('tr', 'Turkish', 'Türkçe', 'tr'),
  language('pl', 'Polish', 'Polski', 'pl'),
  language('nl', 'Dutch', 'Nederlands', 'nl'),
  language('ar', 'Arabic', 'العربية', 'sa'),
  language('sv', 'Swedish', 'Svenska', 'se'),
  language('it', 'Italian', 'Italiano', 'it'),
  language('id', 'Indonesian', 'Bahasa Indonesia', 'id'),
  language('hi', 'Hindi', 'हिन्दी', 'in'),
  language('vi', 'Vietnamese', 'Tiếng Việt', 'vn'),
  language('he', 'Hebrew', 'עברית', 'il'),
  language('el', 'Greek', 'Ελληνικά', 'gr'),
  language('ro', 'Romanian', 'Română', 'ro'),
];

export const findLanguages = (options: readonly SpeechLanguage[], typed: string): SpeechLanguage[] => {
  const wanted = typed.trim().toLowerCase();
  return options.filter(({ name, nativeName = '', code, country }) =>
    [name, nativeName, code, country].some((text) => text.toLowerCase().includes(wanted)),
  );
};

export const flagPictures = ({ country }: SpeechLanguage) => ({
  src: flagPicture(country, 20),
  srcSet: `${flagPicture(country, 40)} 2x`,
});
