/** How what somebody types into the practice field compares with what the lesson asks for. */
import { codePoints, nfc } from '../text.ts';

/** 1 teaches the bare word, 2 the same with its prefix; 0 is a lesson of one part. */
export type Beat = 0 | 1 | 2;

export interface LessonTarget {
  beat: Beat;
  /** The whole trigger, with its prefix. */
  full: string;
  /** What to type in this part. */
  literal: string;
}

export interface NearMissVerdict {
  kind: 'none' | 'has-symbol' | 'near-miss' | 'empty' | 'wrong-symbol' | 'other';
  /** Characters at the start that are those of the trigger. */
  prefixLen: number;
  /** The symbol that was typed in place of the prefix. */
  typedSymbol?: string;
}

const WORD_CHARACTER = /^[\p{L}\p{N}\p{M}]/u;
const HAS_WORD_CHARACTER = /[\p{L}\p{N}\p{M}]/u;

export const isWordCharacter = (char: string | undefined): boolean => WORD_CHARACTER.test(char ?? '');

/** Whether a trigger begins with a sign. */
export const hasPrefix = (trigger: string): boolean => trigger !== '' && !isWordCharacter(trigger);

export const withoutFirst = (text: string): string => codePoints(text).slice(1).join('');

export const lessonBeat = ({
  inline,
  literal,
  symbolOpen,
  cannotType,
  expanded,
}: {
  inline: boolean;
  literal: string;
  symbolOpen: boolean;
  cannotType: boolean;
  expanded: boolean;
}): Beat => {
  const [first, second] = codePoints(literal);
  if (!inline || cannotType || second === undefined) return 0;
  if (isWordCharacter(first) || !isWordCharacter(second)) return 0;
  if (symbolOpen) return 2;
  return expanded ? 0 : 1;
};

export const lessonLiteral = (full: string | null | undefined, beat: Beat): string =>
  beat === 1 ? withoutFirst(full ?? '') : (full ?? '');

export const composeLiteral = (
  { key, prefix: own }: { key: string; prefix?: unknown },
  prefix: string | null | undefined,
  inline: boolean,
): string => (inline ? prefix || (typeof own === 'string' ? own : '') : '') + key;

const sharedStart = (a: string, b: string): number => {
  const [left, right] = [codePoints(a), codePoints(b)];
  const end = left.findIndex((char, index) => char !== right[index]);
  return end < 0 ? left.length : end;
};

export const nearMissVerdict = (typed: string | null | undefined, literal: string): NearMissVerdict => {
  const attempt = nfc((typed ?? '').trim());
  const prefixLen = sharedStart(typed ?? '', literal);
  if (!hasPrefix(literal)) return { kind: 'none', prefixLen };
  const [symbol = ''] = codePoints(literal);
  const word = nfc(withoutFirst(literal)).toLowerCase();
  if (attempt.startsWith(symbol)) return { kind: 'has-symbol', prefixLen };
  if (word && attempt.toLowerCase() === word) return { kind: 'near-miss', prefixLen };
  if (!attempt) return { kind: 'empty', prefixLen: 0 };
  const [first = '', ...rest] = codePoints(attempt);
  const isOtherSymbol = rest.length > 0 && !isWordCharacter(first) && first.trim() !== '';
  if (word && isOtherSymbol && rest.join('').toLowerCase() === word)
    return { kind: 'wrong-symbol', prefixLen, typedSymbol: first };
  return { kind: 'other', prefixLen };
};

/** The word without its prefix; a blank or a full stop behind it makes no difference. */
export const bareWordTyped = (typed: string | null | undefined, full: string): boolean => {
  if (!hasPrefix(full)) return false;
  const attempt = nfc((typed ?? '').trim()).toLowerCase();
  const [symbol = ''] = codePoints(full);
  const word = nfc(withoutFirst(full)).toLowerCase();
  if (!word || attempt.startsWith(symbol) || !attempt.startsWith(word)) return false;
  return !HAS_WORD_CHARACTER.test(attempt.slice(word.length));
};

const foldWord = (text: string): string =>
  text
    .trimStart()
    .normalize('NFD')
    .replace(/[\u0300-\u036f\p{Cf}]/gu, '')
    .toLowerCase();

/** No more typing leads from here to the trigger. */
export const wordDiverged = (value: string, literal: string, full = literal): boolean => {
  const attempt = foldWord(value);
  const wanted = [literal, full].map(foldWord).filter(Boolean);
  return (
    HAS_WORD_CHARACTER.test(attempt) &&
    wanted.length > 0 &&
    wanted.every((trigger) => !attempt.startsWith(trigger) && !trigger.startsWith(attempt))
  );
};

export const wrongWordDecision = ({
  value,
  lesson,
  verdict,
  composing = false,
  expanded = false,
}: {
  value: string;
  lesson: LessonTarget;
  verdict: NearMissVerdict;
  composing?: boolean;
  expanded?: boolean;
}): 'clear' | 'now' | 'after-pause' => {
  if (expanded || composing || verdict.kind === 'near-miss' || verdict.kind === 'wrong-symbol')
    return 'clear';
  if (lesson.beat === 1 && bareWordTyped(value, lesson.full)) return 'clear';
  if (!wordDiverged(value, lesson.literal, lesson.full)) return 'clear';
  return /[\s.,!?]$/.test(value) ? 'now' : 'after-pause';
};

/** What was typed around a text that the program has put into the field. */
export const typedOverFill = (current: string, fill: string): string => {
  const [now, before] = [codePoints(current), codePoints(fill)];
  const shorter = Math.min(now.length, before.length);
  let start = 0;
  while (start < shorter && now[start] === before[start]) start += 1;
  let end = 0;
  while (end < shorter - start && now[now.length - 1 - end] === before[before.length - 1 - end]) end += 1;
  return now.slice(start, now.length - end).join('');
};

/** Whether the text was changed elsewhere than at its end, where the matcher follows. */
export const editedInPlace = (previous: string, next: string): boolean =>
  !next.startsWith(codePoints(previous).slice(0, -1).join('')) && !previous.startsWith(next);

const SHAPE_LENGTH = 24;

/** Tells apart what kinds of characters were typed, never which. */
export const typedShape = (text: string | null | undefined, length = SHAPE_LENGTH): string =>
  codePoints(text ?? '')
    .slice(0, length)
    .map((char) => {
      if (/\p{Lu}/u.test(char)) return 'A';
      if (/[\p{L}\p{M}]/u.test(char)) return 'a';
      return /\p{N}/u.test(char) ? '0' : char;
    })
    .join('');

/** How many characters would have to change. */
export const attemptDistance = (
  typed: string | null | undefined,
  literal: string,
  length = SHAPE_LENGTH,
): number => {
  const attempt = codePoints(nfc((typed ?? '').trim()).toLowerCase()).slice(0, length);
  const wanted = codePoints(nfc(literal).toLowerCase()).slice(0, length);
  let row = wanted.map((_, index) => index + 1);
  row.unshift(0);
  attempt.forEach((char, line) => {
    const next = [line + 1];
    wanted.forEach((other, column) => {
      const replaced = row[column]! + (char === other ? 0 : 1);
      next.push(Math.min(row[column + 1]! + 1, next[column]! + 1, replaced));
    });
    row = next;
  });
  return row.at(-1)!;
};
