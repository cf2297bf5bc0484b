/** Which family of scripts a keyboard types, by its language or by its letters. */
import type { InputLanguageCategory } from '#shared/records.ts';
import type { LayoutMap } from './layoutMap.ts';
import { TYPING_KEYS } from './typingKeys.ts';

export type CjkLanguage = 'zh' | 'ja' | 'ko';

/** Languages that are written in several scripts are missing: their keyboards' letters tell. */
const LANGUAGES: Record<InputLanguageCategory, string> = {
  arabic: 'ar fa ur ps ckb ug sd prs ks arz ary acm',
  cjk: 'zh ja ko yue',
  vietnamese: 'vi',
  hebrew: 'he iw',
  cyrillic: 'ru uk be bg mk',
  greek: 'el',
  thai: 'th',
  tamil: 'ta',
  devanagari: 'hi mr ne sa kok',
  gurmukhi: 'pa',
  'no-inline': 'bn te kn ml gu or as si',
  myanmar: 'my',
  khmer: 'km',
  lao: 'lo',
  georgian: 'ka',
  armenian: 'hy',
  ethiopic: 'am ti',
  tibetan: 'bo dz',
};
const CATEGORY_OF = new Map(
  Object.entries(LANGUAGES).flatMap(([category, codes]) =>
    codes.split(' ').map((code): [string, InputLanguageCategory] => [code, category]),
  ),
);

export const categoryForLanguageCode = (code: string): InputLanguageCategory =>
  CATEGORY_OF.get(code) ?? 'other';

/** Windows' primary language ids. */
const LANGUAGE_IDS = new Map(
  Object.entries({
    ar: 0x01,
    fa: 0x29,
    ur: 0x20,
    ps: 0x63,
    ckb: 0x92,
    ug: 0x80,
    sd: 0x59,
    prs: 0x8c,
    ks: 0x60,
    zh: 0x04,
    ja: 0x11,
    ko: 0x12,
    vi: 0x2a,
    he: 0x0d,
    el: 0x08,
    th: 0x1e,
    ta: 0x49,
    pa: 0x46,
    ru: 0x19,
    uk: 0x22,
    be: 0x23,
    bg: 0x02,
    mk: 0x2f,
    hi: 0x39,
    mr: 0x4e,
    ne: 0x61,
    sa: 0x4f,
    kok: 0x57,
    bn: 0x45,
    te: 0x4a,
    kn: 0x4b,
    ml: 0x4c,
    gu: 0x47,
    or: 0x48,
    as: 0x4d,
    si: 0x5b,
    my: 0x55,
    km: 0x53,
    lo: 0x54,
    ka: 0x37,
    hy: 0x2b,
    am: 0x5e,
    ti: 0x73,
    bo: 0x51,
  }).map(([code, id]) => [id, code]),
);

/** The language code of a layout handle, whose lowest bits name its language. */
export const languageOfHandle = (handle: bigint): string => LANGUAGE_IDS.get(Number(handle & 0x3ffn)) ?? '';

export const asCjkLanguage = (code: string | null): CjkLanguage | null => {
  if (code === 'yue') return 'zh';
  return code === 'zh' || code === 'ja' || code === 'ko' ? code : null;
};

/** First match wins. */
const RANGES: [from: number, to: number, category: InputLanguageCategory][] = [
  [0x0400, 0x04ff, 'cyrillic'],
  [0x0600, 0x06ff, 'arabic'],
  [0x0590, 0x05ff, 'hebrew'],
  [0x0370, 0x03ff, 'greek'],
  [0x0e00, 0x0e7f, 'thai'],
  [0x0e80, 0x0eff, 'lao'],
  [0x0900, 0x097f, 'devanagari'],
  [0x0a00, 0x0a7f, 'gurmukhi'],
  [0x0b80, 0x0bff, 'tamil'],
  [0x0980, 0x0dff, 'no-inline'],
  [0x1000, 0x109f, 'myanmar'],
  [0x1780, 0x17ff, 'khmer'],
  [0x10a0, 0x10ff, 'georgian'],
  [0x0530, 0x058f, 'armenian'],
  [0x1200, 0x137f, 'ethiopic'],
  [0x0f00, 0x0fff, 'tibetan'],
  ...[
    ...[0x0700, 0x074f, 0x0780, 0x07ff, 0x13a0, 0x169f, 0x1700, 0x177f, 0x1800, 0x18af, 0x1c50, 0x1c7f],
    ...[0x2800, 0x28ff, 0x2d30, 0x2d7f, 0xa980, 0xa9df, 0xabc0, 0xabff, 0x3040, 0x30ff, 0x3100, 0x312f],
    ...[0x3130, 0x318f, 0xac00, 0xd7a3, 0x4e00, 0x9fff],
  ].flatMap((from, index, all): [number, number, string][] =>
    index % 2 === 0 ? [[from, all[index + 1]!, 'no-inline']] : [],
  ),
];

export const categoryForCodePoint = (codePoint: number): InputLanguageCategory =>
  RANGES.find(([from, to]) => codePoint >= from && codePoint <= to)?.[2] ?? 'other';

/** The keys with letters on a US keyboard: elsewhere they have letters too. */
const LETTER_KEYS = TYPING_KEYS.filter(({ label }) => /[a-z]/.test(label)).map(({ hook }) => hook);
const ENOUGH_LETTERS = 5;

const lettersOf = (map: LayoutMap): string[] =>
  LETTER_KEYS.map((hook) => map.get(hook)?.base ?? '').filter((text) => text.length === 1);

/** The script of most of these letters; "other" for Latin ones, and for too few to tell. */
export const classifyLetters = (letters: string[]): InputLanguageCategory => {
  const counts = new Map<InputLanguageCategory, number>();
  for (const letter of letters) {
    const category = categoryForCodePoint(letter.codePointAt(0)!);
    if (category !== 'other') counts.set(category, (counts.get(category) ?? 0) + 1);
  }
  const [top] = [...counts].toSorted(([, a], [, b]) => b - a);
  return top && top[1] >= ENOUGH_LETTERS ? top[0] : 'other';
};

export const classifyMapScript = (map: LayoutMap): InputLanguageCategory => classifyLetters(lettersOf(map));

export const typesLatinLetters = (map: LayoutMap): boolean =>
  lettersOf(map).filter((letter) => /\p{Script=Latin}/u.test(letter)).length >= ENOUGH_LETTERS;

/** A few letters that the layout types without any modifier; null when it has none. */
export const sampleLetters = (map: LayoutMap): string | null => {
  const letters = lettersOf(map).filter((letter) => /\p{L}/u.test(letter));
  return letters.slice(0, ENOUGH_LETTERS).join('') || null;
};
