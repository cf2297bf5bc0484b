/** The file of the phrases that one user keeps typing. */
import { existsSync, readFileSync } from 'node:fs';
import { replaceFile } from '#main/jsonFile.ts';
import type { Steps } from '#main/triggers/slices.ts';

const DAY_MS = 86_400_000;
export const PHRASE_TEXT_RETENTION_DAYS = 90;
const MOST_RECORDS = 16_000;

/** Up to the second sighting a phrase is only counted: its text is kept from the third on. */
export const OFFERED_FROM = 3;

export interface PhraseRecord {
  /** Times seen. */
  c: number;
  t?: string;
  /** First and last sighting. */
  f: number;
  l: number;
}

export interface MinedPhrases {
  counts: Map<string, PhraseRecord>;
  dismissed: Set<string>;
  offered: Set<string>;
}

export const noPhrases = (): MinedPhrases => ({
  counts: new Map(),
  dismissed: new Set(),
  offered: new Set(),
});

const textsOf = (value: unknown): Set<string> => new Set(Array.isArray(value) ? value.map(String) : []);

const recordOf = (value: unknown): PhraseRecord | null => {
  const { c, t, f, l } = (value ?? {}) as Record<string, unknown>;
  if (typeof c !== 'number' || !Number.isFinite(c)) return null;
  return { c, ...(typeof t === 'string' && { t }), f: Number(f) || 0, l: Number(l) || 0 };
};

/** Throws when the file is damaged. */
export const readPhrases = (path: string): MinedPhrases => {
  if (!existsSync(path)) return noPhrases();
  const file = (JSON.parse(readFileSync(path, 'utf8')) ?? {}) as Record<string, unknown>;
  const counts = new Map<string, PhraseRecord>();
  for (const [hash, value] of Object.entries(file.counts ?? {})) {
    const record = recordOf(value);
    if (record) counts.set(hash, record);
  }
  return { counts, dismissed: textsOf(file.dismissed), offered: textsOf(file.offered) };
};

const PIECE = 250;

/** Writes the file, which only the user can read. Throws on failure. */
export function* writePhrases(path: string, { counts, dismissed, offered }: MinedPhrases): Steps<void> {
  const records = [...counts];
  const pieces: string[] = [];
  for (let start = 0; start < records.length; start += PIECE) {
    const piece = JSON.stringify(Object.fromEntries(records.slice(start, start + PIECE)));
    pieces.push(piece.slice(1, -1));
    yield;
  }
  const others = JSON.stringify({ dismissed: [...dismissed], offered: [...offered] }).slice(1);
  replaceFile(path, `{"v":1,"counts":{${pieces.join(',')}},${others}`);
}

const retentionDays = (count: number): number => {
  if (count >= OFFERED_FROM) return PHRASE_TEXT_RETENTION_DAYS;
  return count === 2 ? 30 : 7;
};

/** Answers how many have expired. */
export const prunePhrases = (counts: MinedPhrases['counts'], now: number): number => {
  const before = counts.size;
  for (const [hash, { c, l }] of counts) if (now - l > retentionDays(c) * DAY_MS) counts.delete(hash);
  if (counts.size > MOST_RECORDS) {
    const leastUsed = [...counts].sort(([, a], [, b]) => a.c - b.c || a.l - b.l);
    for (const [hash] of leastUsed.slice(0, counts.size - MOST_RECORDS)) counts.delete(hash);
  }
  return before - counts.size;
};

/** FNV-1a with 32 bits over the lower-case text's UTF-16 units. */
export const phraseHash = (phrase: string): string => {
  const text = phrase.toLowerCase();
  let hash = 0x811c9dc5;
  for (let at = 0; at < text.length; at += 1) hash = Math.imul(hash ^ text.charCodeAt(at), 0x01000193);
  return (hash >>> 0).toString(16);
};

export const FEWEST_WORDS = 3;

/** The phrase itself, and every shorter one that it holds. */
export function* partsOf(phrase: string): Generator<string, void> {
  const words = phrase.split(' ');
  for (let length = words.length; length >= FEWEST_WORDS; length -= 1) {
    for (let start = 0; start + length <= words.length; start += 1) {
      yield phraseHash(words.slice(start, start + length).join(' '));
    }
  }
}
