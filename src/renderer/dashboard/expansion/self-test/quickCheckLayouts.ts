/** The layouts that the quick check knows, with the characters that must be there. */

export interface QuickCheckLayout {
  name: string;
  klid: string;
  xkb: string;
  xkbVariant?: string;
  /** macOS' sources that count as this layout. */
  tis: string[];
  expectChars?: string[];
  /** macOS: in their place, by the source that is active. */
  expectCharsByTis?: Readonly<Record<string, string[]>>;
}

const split = (words: string) => words.split(' ').filter(Boolean);
/** "~" stands for the start that all names of macOS' input methods share. */
const sourceName = (name: string) =>
  name.startsWith('~') ? `com.apple.${name.slice(1)}` : `com.apple.keylayout.${name}`;

const BY_SOURCE: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  'Canadian Multilingual': {
    'Canadian-CSA': 'é è à ç ; , / . -',
    Canadian: 'ç ; , / . -',
    'CanadianFrench-PC': 'é ç ; , / . -',
  },
  'Canadian French': { 'CanadianFrench-PC': 'é ç ; , / . -', Canadian: 'ç ; , / . -' },
  'Chinese (Simplified)': { PinyinKeyboard: '= / -' },
};

type Row = [name: string, klid: string, xkb: string, variant: string, tis: string, expected: string];

export const QUICK_CHECK_LAYOUTS: readonly QuickCheckLayout[] = (
  [
    ['US English', '00000409', 'us', '', 'US ABC', ''],
    ['UK English', '00000809', 'gb', '', 'British British-PC', ''],
    ['German', '00000407', 'de', '', 'German German-DIN-2137', 'ü ö ä ß'],
    ['French', '0000040c', 'fr', '', 'French French-PC', 'é è à ç'],
    ['Canadian Multilingual', '00011009', 'ca', '', 'Canadian-CSA Canadian CanadianFrench', 'é è à ç'],
    ['Canadian French', '00001009', 'ca(fr)', '', 'CanadianFrench-PC CanadianFrench Canadian', 'é'],
    ['Canadian French (Legacy)', '00000c0c', 'ca(fr-legacy)', '', 'CanadianFrench', 'é è à ç'],
    ['Spanish', '0000040a', 'es', '', 'Spanish-ISO Spanish', 'ñ'],
    ['Italian', '00000410', 'it', '', 'Italian-Pro Italian', 'è ò à ù'],
    ['Portuguese (Brazil)', '00000416', 'br', '', 'Brazilian Brazilian-ABNT2 Brazilian-Pro', 'ç'],
    ['Portuguese (Portugal)', '00000816', 'pt', '', 'Portuguese', 'ç'],
    ['Romanian', '00000418', 'ro', '', 'Romanian-Standard Romanian', 'ă â î ș ț'],
    ['Polish', '00000415', 'pl', '', 'PolishPro Polish', 'ł ą ę ó ż'],
    ['Czech', '00000405', 'cz', '', 'Czech Czech-QWERTY', 'č š ř ž'],
    ['Slovak', '0000041b', 'sk', '', 'Slovak', 'č š ž'],
    ['Hungarian', '0000040e', 'hu', '', 'Hungarian', 'ő ű á é'],
    ['Turkish-Q', '0000041f', 'tr', '', 'Turkish-QWERTY Turkish-QWERTY-PC Turkish-Standard', 'ı ğ ş ç ö ü'],
    ['Swedish', '0000041d', 'se', '', 'Swedish-Pro Swedish', 'å ä ö'],
    ['Norwegian', '00000414', 'no', '', 'Norwegian', 'å ø æ'],
    ['Danish', '00000406', 'dk', '', 'Danish', 'å ø æ'],
    ['Finnish', '0000040b', 'fi', '', 'Finnish', 'å ä ö'],
    ['Dutch', '00000413', 'nl', '', 'Dutch', ''],
    ['Croatian', '0000041a', 'hr', '', 'Croatian Croatian-PC', 'č ć ž š đ'],
    ['Estonian', '00000425', 'ee', '', 'Estonian', 'õ ä ö ü'],
    ['Lithuanian', '00000427', 'lt', '', 'Lithuanian', 'ą č ę ė'],
    ['Latvian', '00000426', 'lv', '', 'Latvian', 'ā č ē ī'],
    ['Russian', '00000419', 'ru', '', 'Russian RussianWin', ''],
    ['Ukrainian', '00000422', 'ua', '', 'Ukrainian-PC Ukrainian', ''],
    ['Bulgarian', '00000402', 'bg', '', 'Bulgarian Bulgarian-Phonetic', ''],
    ['Serbian (Cyrillic)', '00000c1a', 'rs', '', 'Serbian', ''],
    ['Kazakh', '0000043f', 'kz', '', 'Kazakh', ''],
    ['Greek', '00000408', 'gr', '', 'Greek', ''],
    ['Hebrew', '0000040d', 'il', '', 'Hebrew', ''],
    ['Arabic', '00000401', 'ara', '', 'Arabic Arabic-PC', '، ؛'],
    ['Thai', '0000041e', 'th', '', 'Thai', ''],
    ['Hindi (Devanagari)', '00000439', 'in', '', 'Devanagari-QWERTY Devanagari', ''],
    ['Georgian', '00000437', 'ge', '', 'Georgian-QWERTY', ''],
    ['Armenian', '0000042b', 'am', '', 'Armenian-HMQWERTY Armenian-WesternQWERTY', ''],
    ['Vietnamese', '0000042a', 'vn', '', 'Vietnamese', ''],
    ['Swiss German', '00000807', 'ch', '', 'SwissGerman', 'ü ö ä è'],
    ['Belgian French', '0000080c', 'be', '', 'Belgian', 'é è à ç'],
    ['Icelandic', '0000040f', 'is', '', 'Icelandic', 'þ ð æ ö'],
    ['Slovenian', '00000424', 'si', '', 'Slovenian', 'č š ž'],
    ['Albanian', '0000041c', 'al', '', 'Albanian', 'ë ç'],
    ['Maltese', '0000043a', 'mt', '', 'Maltese', 'ħ ġ ż'],
    ['Macedonian', '0000042f', 'mk', '', 'Macedonian', ''],
    ['Belarusian', '00000423', 'by', '', 'Byelorussian', ''],
    ['Mongolian (Cyrillic)', '00000450', 'mn', '', 'Mongolian-Cyrillic', ''],
    ['Azerbaijani (Latin)', '0000042c', 'az', '', 'Azeri', ''],
    ['Azerbaijani (Cyrillic)', '0000082c', 'az', 'cyrillic', '', ''],
    ['Uzbek (Cyrillic)', '00000843', 'uz', 'cyrillic', 'Uzbek-Cyrillic', ''],
    ['Tatar', '00000444', 'ru', 'tt', '', ''],
    ['Persian', '00000429', 'ir', '', 'Persian Persian-ISIRI2901', '، ؛'],
    ['Urdu', '00000420', 'pk', '', 'Urdu', '، ؛'],
    [
      'Chinese (Simplified)',
      '00000804',
      'cn',
      '',
      '~inputmethod.SCIM.ITABC ~inputmethod.SCIM PinyinKeyboard',
      '',
    ],
    ['Japanese', '00000411', 'jp', '', '~inputmethod.Kotoeri.RomajiTyping.Japanese KANA', ''],
    ['Korean', '00000412', 'kr', '', '~inputmethod.Korean.2SetKorean 2SetHangul', ''],
    ['Bengali', '00000445', 'bd', '', 'Bangla', ''],
    ['Tamil', '00000449', 'in', 'tam', 'Tamil99 Anjal', ''],
    ['Telugu', '0000044a', 'in', 'tel', 'Telugu', ''],
    ['Kannada', '0000044b', 'in', 'kan', 'Kannada', ''],
    ['Malayalam', '0000044c', 'in', 'mal', 'Malayalam', ''],
    ['Gujarati', '00000447', 'in', 'guj', 'Gujarati', ''],
    ['Punjabi (Gurmukhi)', '00000446', 'in', 'guru', 'Gurmukhi', ''],
    ['Sinhala', '0000045b', 'lk', '', 'Sinhala', ''],
    ['Khmer', '00000453', 'kh', '', 'Khmer', ''],
    ['Lao', '00000454', 'la', '', 'Lao', ''],
    ['Burmese (Myanmar)', '00000455', 'mm', '', 'Myanmar-QWERTY Myanmar', ''],
    ['Amharic (Ethiopic)', '0000045e', 'et', '', 'Geez-QWERTY', ''],
  ] as Row[]
).map(([name, klid, xkb, xkbVariant, tis, expected]) => ({
  name,
  klid,
  xkb,
  tis: split(tis).map(sourceName),
  ...(xkbVariant && { xkbVariant }),
  ...(expected && { expectChars: split(expected) }),
  ...(BY_SOURCE[name] && {
    expectCharsByTis: Object.fromEntries(
      Object.entries(BY_SOURCE[name]).map(([source, chars]) => [sourceName(source), split(chars)]),
    ),
  }),
}));
