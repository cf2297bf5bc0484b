/** What a trigger may be: a key of letters and digits, and before it a few symbols or nothing. */
import { MAX_TRIGGER_KEY_LENGTH } from '#shared/activationModes.ts';
import type { Id } from '#shared/records.ts';
import { codePoints, narrowSigns } from '#shared/text.ts';
import { DEMO_ID } from './demoId.ts';

/** What of a snippet its trigger needs. */
export interface TriggerRow {
  id?: Id | null;
  key?: unknown;
  prefix?: unknown;
  value?: unknown;
}

export const PREFIX_MAX_LENGTH = 8;

const textOr = (value: unknown): string => (typeof value === 'string' ? value : '');

export const isDemoRow = ({ id }: TriggerRow): boolean => Number(id) === DEMO_ID;

export const stripToBareKey = (text: string): string => text.replace(/[^\p{L}\p{N}\p{M}_]/gu, '');

export const stripToPrefixSymbols = (text: string): string =>
  codePoints(narrowSigns(text).replace(/[\p{L}\p{N}\p{M}_\s]/gu, ''))
    .slice(0, PREFIX_MAX_LENGTH)
    .join('');

/** Symbols alone are no prefix: there is nothing that they stand before. */
export const splitLeadingPrefix = (text: string): { prefix: string; word: string } => {
  const [symbols] = /^[^\p{L}\p{N}\p{M}_\s]*/u.exec(text) ?? [''];
  const prefix = symbols === text ? '' : symbols;
  return { prefix, word: text.slice(prefix.length) };
};

/** A key saved by an earlier version may be longer, as long as it stays the same. */
export const isKeyTooLong = (key: unknown, savedKey?: unknown): boolean =>
  textOr(key) !== textOr(savedKey) && codePoints(textOr(key)).length > MAX_TRIGGER_KEY_LENGTH;

export const derivePrefixFromResource = (row: TriggerRow): string => textOr(row.prefix);

/** What the user types. */
export const triggerLiteralOf = (row: TriggerRow): string => derivePrefixFromResource(row) + textOr(row.key);

const sharedKeys = new WeakMap<readonly TriggerRow[], Set<string>>();

/** The keys that several snippets of the list have. */
export const sharedKeysOf = (rows: readonly TriggerRow[]): Set<string> => {
  const known = sharedKeys.get(rows);
  if (known) return known;
  const seen = new Set<string>();
  const shared = new Set<string>();
  for (const row of rows) {
    const key = textOr(row.key);
    if (!key || isDemoRow(row)) continue;
    if (seen.has(key)) shared.add(key);
    seen.add(key);
  }
  sharedKeys.set(rows, shared);
  return shared;
};

export interface Shadowing {
  /** "shadowedBy": typing this trigger goes through the other one, which fires after a pause only. */
  type: 'shadowedBy' | 'shadows';
  otherKey: string;
}

export const findShadowingTrigger = (literal: string, others: readonly string[]): Shadowing | null => {
  if (!literal) return null;
  const shorter = others.find((other) => other && other !== literal && literal.startsWith(other));
  if (shorter) return { type: 'shadowedBy', otherKey: shorter };
  const longer = others.find((other) => other !== literal && other.startsWith(literal));
  return longer ? { type: 'shadows', otherKey: longer } : null;
};

export const mergeTriggerLiterals = (one: unknown, other: unknown): string[] => [
  ...new Set([one, other].flatMap((list) => (Array.isArray(list) ? (list as string[]) : []))),
];

/** A script that is typed through an input method, or that not every keyboard has. */
export const getTriggerKeyboardWarning = (key: string): 'cjk' | 'nonLatin' | null => {
  if (/[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}]/u.test(key)) return 'cjk';
  return /\p{L}/u.test(key) && !/^[\p{Script=Latin}\p{N}\p{M}_]*$/u.test(key) ? 'nonLatin' : null;
};
