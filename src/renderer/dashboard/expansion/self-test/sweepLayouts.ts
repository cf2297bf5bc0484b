/** The keyboard layouts that the self-test walks through, with what was measured on each. */
import type { SymbolFact } from '#shared/selfTest.ts';

type Findability = SymbolFact['findability'];

export interface SweepLayoutRow {
  id: string;
  name: string;
  /** 0: the core set; 1: the wider survey; 2: what a Windows computer has beyond this table. */
  tier: 0 | 1 | 2;
  /** Windows' id of the layout; without it the row doesn't run there. The same holds for the next two. */
  klid?: string;
  /** X11, several with commas for a keyboard with several layouts. */
  xkb?: string;
  xkbVariant?: string;
  /** macOS, the preferred one first. */
  tis: string[];
  /** Where ";" lies. More than one: either is right. */
  semicolon?: { win?: Findability[]; linux?: Findability[] };
  /** Letters that its dead keys must make. */
  compose?: string[];
  /** The prefix with which snippets in this layout's language come. */
  packPrefix?: string | null;
  users?: string[];
  expectUndecided?: boolean;
  unsurveyed?: boolean;
}

/** "~" stands for the start that all names of macOS' input methods share. */
const macSources = (names: string): string[] =>
  split(names).map((name) =>
    name.startsWith('~') ? `com.apple.${name.slice(1)}` : `com.apple.keylayout.${name}`,
  );
const split = <Word extends string = string>(words: string) => words.split(' ').filter(Boolean) as Word[];

type Row = [
  id: string,
  name: string,
  tier: 0 | 1,
  klid: string,
  xkb: string,
  tis: string,
  win: string,
  linux: string,
  compose: string,
  packPrefix: string | null,
];

const rowOf = ([id, name, tier, klid, xkb, tis, win, linux, compose, packPrefix]: Row): SweepLayoutRow => ({
  id,
  name,
  tier,
  xkb,
  packPrefix,
  tis: macSources(tis),
  ...(klid && { klid }),
  semicolon: {
    ...(win && { win: split<Findability>(win) }),
    ...(linux && { linux: split<Findability>(linux) }),
  },
  ...(compose && { compose: split(compose) }),
});

export const SWEEP_LAYOUTS: readonly SweepLayoutRow[] = (
  [
    ['us', 'US English', 0, '00000409', 'us', 'US ABC', 'home', 'home', '', null],
    ['gb', 'UK English', 0, '00000809', 'gb', 'British British-PC', 'home', 'home', '', null],
    ['de', 'German', 0, '00000407', 'de', 'German German-DIN-2137', 'shift', 'shift altgr', 'ä ö ü ß', null],
    [
      'es',
      'Spanish',
      0,
      '0000040a',
      'es',
      'Spanish-ISO Spanish',
      'shift',
      'shift altgr',
      'á é í ó ú ñ',
      null,
    ],
    [
      'latam',
      'Latin American Spanish',
      0,
      '0000080a',
      'latam',
      'LatinAmerican',
      'shift',
      'shift altgr',
      'á é ñ',
      null,
    ],
    [
      'tr',
      'Turkish Q',
      0,
      '0000041f',
      'tr',
      'Turkish-QWERTY Turkish-QWERTY-PC',
      'shift',
      'shift altgr',
      'ı ğ ş ç ö ü',
      null,
    ],
    ['ru', 'Russian', 0, '00000419', 'ru', 'Russian RussianWin', 'shift', 'shift altgr', '', '='],
    ['ua', 'Ukrainian', 0, '00000422', 'ua', 'Ukrainian-PC Ukrainian', 'shift', 'shift altgr', '', '='],
    ['il', 'Hebrew', 0, '0000040d', 'il', 'Hebrew', 'relocated', 'relocated', '', ';'],
    [
      'fr',
      'French AZERTY',
      1,
      '0000040c',
      'fr',
      'French French-PC',
      'relocated',
      'relocated',
      'é è à ç ê',
      null,
    ],
    ['it', 'Italian', 1, '00000410', 'it', 'Italian-Pro Italian', 'shift', 'shift altgr', 'è ò à ù', null],
    ['pt', 'Portuguese (Portugal)', 1, '00000816', 'pt', 'Portuguese', 'shift', 'shift altgr', 'ç á ã', null],
    [
      'br',
      'Portuguese (Brazil, ABNT2)',
      1,
      '00010416',
      'br',
      'Brazilian-ABNT2 Brazilian',
      'relocated',
      'relocated',
      'ç á ã',
      null,
    ],
    ['nl', 'Dutch', 1, '00000413', 'nl', 'Dutch', 'shift', 'shift altgr', '', null],
    ['be', 'Belgian French', 1, '0000080c', 'be', 'Belgian', 'relocated', 'relocated', 'é è à ç', null],
    ['ch', 'Swiss German', 1, '00000807', 'ch', 'SwissGerman', 'shift', 'shift altgr', 'ü ö ä è', null],
    [
      'ca',
      'Canadian Multilingual',
      1,
      '00011009',
      'ca',
      'Canadian-CSA Canadian',
      'home',
      'home',
      'é è à ç',
      null,
    ],
    ['ie', 'Irish', 1, '00001809', 'ie', 'Irish', '', 'home', '', null],
    ['dk', 'Danish', 1, '00000406', 'dk', 'Danish', 'shift', 'shift altgr', 'å ø æ', null],
    ['no', 'Norwegian', 1, '00000414', 'no', 'Norwegian', 'shift', 'shift altgr', 'å ø æ', null],
    ['se', 'Swedish', 1, '0000041d', 'se', 'Swedish-Pro Swedish', 'shift', 'shift altgr', 'å ä ö', null],
    ['fi', 'Finnish', 1, '0000040b', 'fi', 'Finnish', 'shift', 'shift altgr', 'å ä ö', null],
    ['is', 'Icelandic', 1, '0000040f', 'is', 'Icelandic', '', 'shift altgr', 'þ ð æ ö', null],
    ['ee', 'Estonian', 1, '00000425', 'ee', 'Estonian', 'shift', 'shift altgr', 'õ ä ö ü', null],
    ['lv', 'Latvian', 1, '00000426', 'lv', 'Latvian', 'shift', 'home', 'ā č ē ī', null],
    ['lt', 'Lithuanian', 1, '00010427', 'lt', 'Lithuanian', 'home', 'home', 'ą č ę ė', null],
    ['pl', 'Polish Programmers', 1, '00000415', 'pl', 'PolishPro Polish', 'home', 'home', 'ł ą ę ó ż', null],
    ['cz', 'Czech', 1, '00000405', 'cz', 'Czech Czech-QWERTY', 'relocated', 'relocated', 'č š ř ž', null],
    ['sk', 'Slovak', 1, '0000041b', 'sk', 'Slovak', 'relocated', 'relocated', 'č š ž', null],
    ['hu', 'Hungarian', 1, '0000040e', 'hu', 'Hungarian', 'altgr', 'shift altgr', 'ő ű á é', null],
    [
      'hr',
      'Croatian',
      1,
      '0000041a',
      'hr',
      'Croatian Croatian-PC',
      'shift',
      'shift altgr',
      'č ć ž š đ',
      null,
    ],
    ['si', 'Slovenian', 1, '00000424', 'si', 'Slovenian', '', 'shift altgr', 'č š ž', null],
    ['rs', 'Serbian (Cyrillic)', 1, '00000c1a', 'rs', 'Serbian', 'shift', 'shift altgr', '', ';'],
    ['al', 'Albanian', 1, '0000041c', 'al', 'Albanian', '', 'shift altgr', 'ë ç', null],
    ['mt', 'Maltese', 1, '0000043a', 'mt', 'Maltese', '', 'home', 'ħ ġ ż', null],
    ['ph', 'Filipino', 1, '', 'ph', '', '', 'home', '', null],
    ['my', 'Malay (Jawi)', 1, '', 'my', '', '', 'none', '', null],
    ['by', 'Belarusian', 1, '00000423', 'by', 'Byelorussian', '', 'shift altgr', '', '='],
    ['bg', 'Bulgarian (Typewriter)', 1, '00000402', 'bg', 'Bulgarian', 'relocated', 'relocated', '', ';'],
    ['mk', 'Macedonian', 1, '0000042f', 'mk', 'Macedonian', '', 'shift altgr', '', '='],
    ['kz', 'Kazakh', 1, '0000043f', 'kz', 'Kazakh', '', 'shift altgr', '', ';'],
    ['ara', 'Arabic 101', 1, '00000401', 'ara', 'Arabic Arabic-PC', 'none', 'none', '', '='],
    ['ir', 'Persian', 1, '00000429', 'ir', 'Persian Persian-ISIRI2901', 'none', 'shift altgr', '', '='],
    ['gr', 'Greek', 1, '00000408', 'gr', 'Greek', 'relocated', 'relocated', '', null],
    ['ge', 'Georgian', 1, '00000437', 'ge', 'Georgian-QWERTY', '', 'home', '', null],
    ['am', 'Armenian', 1, '0000042b', 'am', 'Armenian-HMQWERTY', '', 'none', '', null],
    ['in', 'Hindi (Devanagari INSCRIPT)', 1, '00000439', 'in', 'Devanagari', 'none altgr', 'none', '', null],
    ['th', 'Thai Kedmanee', 1, '0000041e', 'th', 'Thai', 'none', 'none', '', null],
    ['kh', 'Khmer', 1, '00000453', 'kh', 'Khmer', '', 'none', '', null],
    ['la', 'Lao', 1, '00000454', 'la', 'Lao', '', 'shift altgr', '', null],
    ['mm', 'Burmese (Myanmar)', 1, '00000455', 'mm', 'Myanmar-QWERTY', '', 'none altgr', '', null],
    [
      'jp',
      'Japanese',
      1,
      '00000411',
      'jp',
      '~inputmethod.Kotoeri.RomajiTyping.Japanese',
      'home',
      'home',
      '',
      null,
    ],
  ] as Row[]
).map(rowOf);

/** Keyboards with several layouts at once, as only X11 has them. */
export const LINUX_BILINGUAL_ROWS: readonly SweepLayoutRow[] = (
  [
    ['us+il', 'US + Hebrew (bilingual)', 0, '', 'us,il', '', '', '', '', ';'],
    ['us+ru+us', 'US + Russian + US (phantom groups)', 0, '', 'us,ru,us', '', '', '', '', '='],
    ['us+ua', 'US + Ukrainian (bilingual)', 0, '', 'us,ua', '', '', '', '', '='],
  ] as Row[]
).map(rowOf);

const runsOn = (platform: string) => (row: SweepLayoutRow) => {
  if (platform === 'win32') return Boolean(row.klid);
  return platform === 'linux' ? Boolean(row.xkb) : row.tis.length > 0;
};

/** Ids go before tiers. */
export const layoutsFor = (
  platform: string,
  tiers: readonly string[],
  ids: readonly string[],
): SweepLayoutRow[] => {
  const wanted = ids.map((id) => id.toLowerCase());
  return [...SWEEP_LAYOUTS, ...(platform === 'linux' ? LINUX_BILINGUAL_ROWS : [])]
    .filter(runsOn(platform))
    .filter(({ id, tier }) =>
      wanted.length > 0 ? wanted.includes(id.toLowerCase()) : tiers.includes(String(tier)),
    );
};

export const expectedSemicolon = ({ semicolon }: SweepLayoutRow, platform: string): Findability[] | null => {
  if (platform === 'win32') return semicolon?.win ?? null;
  return (platform === 'linux' && semicolon?.linux) || null;
};
