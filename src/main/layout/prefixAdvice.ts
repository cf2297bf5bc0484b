/** Whether and how the user can type the symbol that starts a trigger. */
import type { KeyComboAdvice, StarterPrefixAdvice } from '#shared/records.ts';
import { codePoints } from '#shared/text.ts';
import { isUsableLayoutMap, type LayoutKeyEntry, type LayoutMap } from './layoutMap.ts';
import { combiningMarkOf } from './resolveDeadKeyOutcome.ts';
import { classifyMapScript } from './scripts.ts';
import { TYPING_KEYS } from './typingKeys.ts';

/** The prefixes that snippets may move to, the best first. */
export const HEAL_PREFIX_CANDIDATES = [';', '=', ','];

const HOME_KEYS = new Map(TYPING_KEYS.map(({ label, hook }) => [label, hook]));
const LABELS = new Map(TYPING_KEYS.map(({ label, hook }) => [hook, label]));

type Layer = 'base' | 'shift' | 'altgr' | 'altgrShift';
const LAYERS: readonly Layer[] = ['base', 'shift', 'altgr', 'altgrShift'];

const types = (map: LayoutMap, char: string, layers = LAYERS) =>
  [...map.values()].some((key) => layers.some((layer) => key[layer] === char));

export const mapCanTypeChar = (map: LayoutMap | null, char: string, baseLayerOnly = false) =>
  map && types(map, char, baseLayerOnly ? ['base'] : LAYERS);

/** Whether the character is where a US keyboard has it. */
export const charIsHomeInMap = (map: LayoutMap, char: string): boolean => {
  const home = HOME_KEYS.get(char);
  return home !== undefined && map.get(home)?.base === char;
};

const deadAccents = (key: LayoutKeyEntry) => [
  ...(key.deadBase ? [key.deadCharBase] : []),
  ...(key.deadShift ? [key.deadCharShift] : []),
  ...(key.deadAltgr ? [key.deadCharAltgr] : []),
  ...(key.deadAltgrShift ? [key.deadCharAltgrShift] : []),
];

/** Whether the layout types the character, by itself or with dead keys; null when it can't be told. */
export const mapProducesCharComposable = (map: LayoutMap | null, char: string): boolean | null => {
  if (!map) return null;
  if (types(map, char)) return true;
  const [letter = '', ...rest] = codePoints(char.normalize('NFD'));
  const marks = rest.filter((mark) => /\p{M}/u.test(mark));
  if (marks.length === 0 || !types(map, letter)) return false;

  const accents = [...map.values()].flatMap(deadAccents).map((accent) => accent && combiningMarkOf(accent));
  const known = new Set(accents.flatMap((accent) => codePoints(accent ?? '')));
  if (marks.every((mark) => known.has(mark))) return true;
  return accents.includes(null) ? null : false;
};

type Combo = Omit<KeyComboAdvice, 'symbol'>;

/** How the character is typed when it isn't where a US keyboard has it. */
export const keyComboIn = (map: LayoutMap | null, char: string): Combo | null => {
  if (!map || !char || charIsHomeInMap(map, char)) return null;
  const relocated = [...map].find(([, { base }]) => base === char);
  if (relocated) {
    const label = LABELS.get(relocated[0]);
    return label ? { modifier: 'relocated', base: label } : null;
  }
  const keys = [...map.values()];
  for (const modifier of ['shift', 'altgr'] as const) {
    const key = keys.find((it) => it[modifier] === char && it.base);
    if (key) return { modifier, base: key.base! };
  }
  return null;
};

type Maps = readonly (LayoutMap | null)[];

const UNDECIDED: StarterPrefixAdvice = { decided: false, needsHeal: false, newPrefix: ';', keepPrefixes: [] };
const keep = (keepPrefixes: string[]): StarterPrefixAdvice => ({
  decided: true,
  needsHeal: false,
  newPrefix: ';',
  keepPrefixes,
});
const healTo = (newPrefix: string, keepPrefixes: string[]): StarterPrefixAdvice => ({
  decided: true,
  needsHeal: true,
  newPrefix,
  keepPrefixes,
});

/** Engraved elsewhere, a symbol of a Latin keyboard stays easy to find; on others nobody looks for it. */
const isLostOn = (map: LayoutMap, prefix: string) =>
  types(map, prefix, ['base']) && !charIsHomeInMap(map, prefix) && classifyMapScript(map) !== 'other';

/** Whether the snippets' prefix must move, so that every layout of the user types it. */
export const pickStarterPrefixAdvice = (
  maps: Maps,
  active: LayoutMap | null,
  seeded: readonly string[] | null = [';'],
): StarterPrefixAdvice => {
  if (seeded === null || maps.includes(null)) return UNDECIDED;
  const usable = maps.filter(isUsableLayoutMap);
  if (usable.length === 0) return UNDECIDED;

  const everywhere = (char: string) => usable.every((map) => types(map, char));
  const candidates = HEAL_PREFIX_CANDIDATES.filter(everywhere);
  const prefixes = seeded.filter(Boolean);
  if (prefixes.every(everywhere)) {
    const atHome = HEAL_PREFIX_CANDIDATES.filter((char) => usable.every((map) => charIsHomeInMap(map, char)));
    const isLost = prefixes.some((prefix) => usable.some((map) => isLostOn(map, prefix)));
    return isLost && atHome[0] ? healTo(atHome[0], atHome) : keep(candidates);
  }
  if (candidates[0]) return healTo(candidates[0], candidates);
  const typedNow = HEAL_PREFIX_CANDIDATES.find((char) => active && types(active, char, ['base']));
  return typedNow ? healTo(typedNow, []) : UNDECIDED;
};

/** The prefix to teach: the one that the snippets carry, or will after they moved; null when they carry none. */
export const pickPrefixToTeach = (
  maps: Maps,
  active: LayoutMap | null,
  seeded: readonly string[] | null = [';'],
): string | null => {
  const usable = maps.filter(isUsableLayoutMap);
  const preferred = (prefixes: readonly string[]) => [
    ...HEAL_PREFIX_CANDIDATES.filter((char) => prefixes.includes(char)),
    ...prefixes.filter(Boolean),
  ];
  if (usable.length === 0) return preferred(seeded ?? HEAL_PREFIX_CANDIDATES)[0] ?? null;

  const advice = pickStarterPrefixAdvice(maps, active, seeded);
  if (advice.decided && advice.needsHeal) return advice.newPrefix || null;
  return (
    preferred(seeded ?? HEAL_PREFIX_CANDIDATES).find((char) => usable.every((map) => types(map, char))) ??
    null
  );
};
