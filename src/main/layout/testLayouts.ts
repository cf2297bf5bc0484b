/** Made-up keyboard layouts that stand in for a language which the system does not have; for tests only. */
import type { InputLanguageCategory } from '#shared/records.ts';
import { resolveDemoSpec } from '#shared/tutorial/demoCatalogue.ts';
import type { LayoutBackend } from './layoutBackend.ts';
import { type KeyStroke, type LayoutMap, layoutKeyEntry } from './layoutMap.ts';
import { putLayout } from './layoutOverride.ts';
import type { CjkLanguage } from './scripts.ts';

export interface FakeLanguage {
  category: InputLanguageCategory;
  cjk: CjkLanguage | null;
  /** What the keys type that are h, e, l and o in the US. */
  probe: string;
  /** Symbols that have a key of their own. */
  prefixBase: string;
  prefixShiftOnly: string;
  /** Whether triggers can be typed in it. */
  inline: boolean;
}

type Row = [tags: string, kind: string, probe: string, base: string, shift: string, inline: boolean];

export const FAKE_LAYOUTS: ReadonlyMap<string, FakeLanguage> = new Map(
  (
    [
      ['us gb fr en-CA en-AU en-IN en-IE en-ZA en-NZ en-PH en-NG en-SG', 'other', 'helo', ';,', '', true],
      [
        'de de-AT de-CH de-LU es es-MX es-419 es-AR es-CO es-CL es-PE es-VE es-EC es-GT es-DO es-UY it it-CH pt pt-BR nl nl-BE fr-CA fr-BE fr-CH fr-LU da no nb nn sv fi pl cs sk hu ro hr sl et lv lt is fo tr az uz tk kaa sq bs sr-Latn me ca eu gl oc rm br cy ga gd fy lb mt se sw ha yo ig zu xh so rw sn ny mg wo om ln lg af id ms fil jv su ceb war mi haw sm ht eo la',
        'other',
        'helo',
        ',',
        ';',
        true,
      ],
      ['vi', 'vietnamese', 'helo', '', '', false],
      ['ar ur ps ckb ug sd prs ks arz ary acm', 'arabic', 'ابتث', '؛', '', true],
      ['fa', 'arabic', 'ابتث', '،', '؛', true],
      ['he', 'hebrew', 'אבגד', ';', '', true],
      ['ru uk bg be mk', 'cyrillic', 'йцук', '', ';,', true],
      ['sr kk ky tg mn tt uz-Cyrl az-Cyrl', 'other', 'йцук', '', ';,', true],
      ['el el-CY', 'greek', 'αβγδ', ',', '', true],
      ['th', 'thai', 'กขคง', '', '', false],
      ['lo', 'lao', 'ກຂຄງ', '', '', false],
      ['km', 'khmer', 'កខគឃ', '', '', false],
      ['my', 'myanmar', 'ကခဂဃ', '', '', false],
      ['ka', 'georgian', 'აბგდ', '', '', false],
      ['hy', 'armenian', 'աբգդ', '', '', false],
      ['am ti', 'ethiopic', 'ሀለሐመ', '', '', false],
      ['bo dz', 'tibetan', 'ཀཁགང', '', '', false],
      ['hi mr ne sa kok', 'devanagari', 'कखगघ', '', '', false],
      ['pa', 'gurmukhi', 'ਕਖਗਘ', '', '', false],
      ['ta', 'tamil', 'கஙசஞ', '', '', false],
      ['bn te kn ml gu or as si', 'no-inline', 'কখগঘ', '', '', false],
      ['zh zh-TW zh-HK yue', 'cjk:zh', 'helo', '', '', false],
      ['ja', 'cjk:ja', 'helo', '', '', false],
      ['ko', 'cjk:ko', 'helo', '', '', false],
    ] as Row[]
  ).flatMap(([tags, kind, probe, prefixBase, prefixShiftOnly, inline]) => {
    const [category, cjk = null] = kind.split(':') as [InputLanguageCategory, CjkLanguage?];
    const language = { category, cjk, probe, prefixBase, prefixShiftOnly, inline };
    return tags.split(' ').map((tag) => [tag, language] as const);
  }),
);

/** How a character is typed. */
export interface CharKey {
  keycode: number;
  shift: boolean;
  altgr: boolean;
}

export interface FakeLayout extends Pick<FakeLanguage, 'category' | 'cjk'> {
  lang: string;
  entries: { keycode: number; base: string | null; shift: string | null; altgr: null }[];
  charToEvent: Map<string, CharKey>;
}

/** The hook codes of h, e, l and o. */
const PROBE_KEYS = [35, 18, 38, 24];
/** Far above every real key. */
const FIRST_NEW_KEY = 768;

export const buildFakeLayout = (lang: string): FakeLayout | null => {
  const language = FAKE_LAYOUTS.get(lang);
  if (!language) return null;
  const { category, cjk, probe, prefixBase, prefixShiftOnly, inline } = language;
  const entries: FakeLayout['entries'] = [];
  const charToEvent: FakeLayout['charToEvent'] = new Map();
  let next = FIRST_NEW_KEY;

  const put = (keycode: number, char: string, shift: boolean) => {
    entries.push({ keycode, base: shift ? null : char, shift: shift ? char : null, altgr: null });
    if (!charToEvent.has(char)) charToEvent.set(char, { keycode, shift, altgr: false });
  };
  const add = (chars: string, shift = false) => {
    for (const char of chars) {
      if (charToEvent.has(char)) continue;
      put(next, char, shift);
      next += 1;
    }
  };

  for (const [index, letter] of [...probe].entries()) put(PROBE_KEYS[index]!, letter, false);
  add(prefixBase);
  add(prefixShiftOnly, true);
  if (inline) add(resolveDemoSpec(category, cjk).key);
  add(' ');
  return { lang, category, cjk, entries, charToEvent };
};

export const fakeLanguageList = () =>
  [...FAKE_LAYOUTS].map(([lang, { category, cjk, inline }]) => {
    const { key: demoKey, value: demoValue } = resolveDemoSpec(category, cjk);
    return { lang, category, cjk, demoKey, demoValue, inlineCapable: inline };
  });

const strokeOf = (text: string | null): KeyStroke => (text ? { text } : null);

const mapOf = ({ entries }: FakeLayout): LayoutMap =>
  new Map(
    entries.map(({ keycode, base, shift }) => {
      const strokes = { base: strokeOf(base), shift: strokeOf(shift), altgr: null, altgrShift: null };
      const isAlpha = /^[A-Za-z]$/.test(base ?? '');
      return [keycode, { ...layoutKeyEntry(strokes, keycode), isAlpha }];
    }),
  );

let installed: FakeLayout | null = null;

const backendOf = (layout: FakeLayout): LayoutBackend => {
  const map = mapOf(layout);
  const { lang, category, cjk } = layout;
  return {
    system: 'linux',
    active: () => ({ id: `FAKE:${lang}`, capsLock: false }),
    activeMap: () => map,
    installedMaps: () => [map],
    label: () => `FAKE:${lang}`,
    kind: () => ({ category, cjk }),
  };
};

/** False for a language that the table lacks. */
export const setFakeLayout = (lang: string): boolean => {
  const layout = buildFakeLayout(lang);
  if (!layout) return false;
  installed = layout;
  putLayout(backendOf(layout));
  return true;
};

export const clearFakeLayout = (): void => {
  if (installed) putLayout(null);
  installed = null;
};

export const getFakeCharToEvent = (): ReadonlyMap<string, CharKey> | null => installed?.charToEvent ?? null;

export interface RealCharKey extends CharKey {
  /** The system's own code of the key. */
  sc: number;
}

/** The first key that types each character without a dead key. */
export const charMapOf = (map: LayoutMap): Map<string, RealCharKey> => {
  const chars = new Map<string, RealCharKey>();
  for (const [keycode, key] of map) {
    const add = (text: string | null, isDead: boolean, shift: boolean, altgr: boolean) => {
      if (text && !isDead && !chars.has(text))
        chars.set(text, { keycode, sc: key.sc || keycode, shift, altgr });
    };
    add(key.base, key.deadBase, false, false);
    add(key.shift, key.deadShift, true, false);
    add(key.altgr, key.deadAltgr, false, true);
  }
  return chars;
};
