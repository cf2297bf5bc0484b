import { existsSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { runAtOnce } from '#main/triggers/slices.ts';
import type { PhraseCandidate } from '#shared/records.ts';
import { phraseHash } from './minedPhrases.ts';
import { createPhraseMiner } from './phraseMiner.ts';
import { areSimilar } from './similarPhrases.ts';

const DAY = 86_400_000;
const START = Date.UTC(2026, 0, 1);

let folder: string;
let file: string;
let offers: PhraseCandidate[];
let miner: ReturnType<typeof createPhraseMiner>;

beforeEach(() => {
  vi.useFakeTimers({ now: START });
  folder = mkdtempSync(join(tmpdir(), 'miner-'));
  file = join(folder, 'phrase-miner-7.json');
  offers = [];
  miner = createPhraseMiner((candidate) => offers.push(candidate));
  miner.open(file);
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true });
});

const type = (text: string, times = 1, gap = 300) => {
  for (let time = 0; time < times; time += 1) {
    for (const word of text.split(' ')) {
      vi.advanceTimersByTime(gap);
      miner.feed(word);
    }
    miner.boundary();
  }
};
const digest = () => runAtOnce(miner.digestSteps()).candidates.map(({ phrase }) => phrase);
const stored = () => JSON.parse(readFileSync(file, 'utf8'));

test('a sentence typed three times is a candidate as it grows, and one row of the digest', () => {
  type('see you tomorrow morning then', 2);
  expect(offers).toEqual([]);
  type('See you tomorrow morning then');
  expect(offers.map(({ phrase, count }) => [phrase, count])).toEqual([
    ['See you tomorrow', 3],
    ['See you tomorrow morning', 3],
    ['See you tomorrow morning then', 3],
  ]);
  expect(runAtOnce(miner.digestSteps())).toMatchObject({
    candidates: [{ phrase: 'See you tomorrow morning then', count: 3 }],
    totalHits: 3,
    totalChars: 87,
  });
});

test.each([
  ['a pause', () => type('see you tomorrow', 3, 6000)],
  ['a long word', () => type(`see you ${'x'.repeat(25)} tomorrow`, 3)],
  ['short words', () => type('it is so to be or no', 3)],
  ['a short phrase', () => type('the cat sat', 3)],
])('%s makes no phrase', (_what, typed) => {
  typed();
  expect(offers).toEqual([]);
});

test('what was offered is not offered again, nor what is like it; it stays in the list', () => {
  type('see you tomorrow morning then', 3);
  const last = offers.at(-1)!;
  miner.markOffered(last.hash, last.phrase);
  offers = [];
  type('see you tomorrow morning then', 3);
  expect(offers).toEqual([]);
  expect(digest()).toEqual(['see you tomorrow morning then']);
});

test('a refused phrase stays refused, also after a restart; a removed one starts anew', () => {
  type('see you tomorrow', 3);
  type('thanks a lot for everything', 3);
  expect(miner.dismiss(phraseHash('see you tomorrow'))).toBe(true);
  expect(miner.remove(phraseHash('thanks a lot for everything'))).toBe(true);
  expect(miner.dismiss('')).toBe(false);
  expect(digest()).toEqual([]);

  offers = [];
  miner = createPhraseMiner((candidate) => offers.push(candidate));
  miner.open(file);
  type('see you tomorrow', 5);
  type('ok see you tomorrow', 3);
  expect([offers, digest()]).toEqual([[], []]);
  type('thanks a lot for everything', 3);
  expect(offers).not.toEqual([]);
});

test('the file holds no text before the third sighting, and only the user can read it', () => {
  type('see you tomorrow', 2);
  vi.advanceTimersByTime(3000);
  expect(statSync(file).mode & 0o777).toBe(0o600);
  expect(readFileSync(file, 'utf8')).not.toContain('tomorrow');
  expect(Object.values(stored().counts)).toEqual([expect.objectContaining({ c: 2 })]);
  type('see you tomorrow');
  miner.flush();
  expect(readFileSync(file, 'utf8')).toContain('see you tomorrow');
});

test('a deleted file does not come back with what it held', () => {
  type('see you tomorrow', 3);
  miner.flush();
  rmSync(file);
  type('something else entirely');
  miner.flush();
  expect(stored().counts).not.toHaveProperty(phraseHash('see you tomorrow'));
});

test('phrases expire by how often they were typed', () => {
  const record = (c: number, days: number) => ({ c, f: 0, l: START - days * DAY });
  const counts = { a: record(1, 8), b: record(1, 6), c: record(2, 29), d: record(2, 31), e: record(3, 91) };
  writeFileSync(file, JSON.stringify({ v: 9, counts: { ...counts, bad: { c: 'x' } } }));
  miner.open(file);
  digest();
  expect(Object.keys(stored().counts)).toEqual(['b', 'c']);
});

test('opening a file reads and writes nothing; another user gets a list of their own', () => {
  writeFileSync(file, 'damaged');
  miner.open(file);
  vi.advanceTimersByTime(10_000);
  expect(readFileSync(file, 'utf8')).toBe('damaged');
  type('see you tomorrow');
  const other = join(folder, 'phrase-miner-8.json');
  miner.open(other);
  expect(Object.keys(stored().counts)).toHaveLength(1);
  vi.advanceTimersByTime(10_000);
  expect(existsSync(other)).toBe(false);
});

test('a long list is written between the keys, and whole when the program ends meanwhile', async () => {
  const counts = Object.fromEntries(
    Array.from({ length: 5000 }, (_, at) => [`a${at}`, { c: 1, f: START, l: START }]),
  );
  writeFileSync(file, JSON.stringify({ counts }));
  let busy = true;
  miner = createPhraseMiner(
    () => {},
    () => busy,
  );
  miner.open(file);
  type('see you tomorrow');
  await vi.advanceTimersByTimeAsync(3100);
  expect(Object.keys(stored().counts)).toHaveLength(5000);
  busy = false;
  await vi.advanceTimersByTimeAsync(100);
  expect(Object.keys(stored().counts)).toHaveLength(5001);

  busy = true;
  type('thanks a lot for everything');
  await vi.advanceTimersByTimeAsync(3100);
  miner.flush();
  expect(stored().counts).toHaveProperty(phraseHash('thanks a lot for everything'));
});

test('a write that failed is made up for', () => {
  const blocked = join(folder, 'file', 'phrases.json');
  writeFileSync(join(folder, 'file'), '');
  miner.open(blocked);
  type('see you tomorrow');
  vi.advanceTimersByTime(3000);
  rmSync(join(folder, 'file'));
  miner.flush();
  expect(existsSync(blocked)).toBe(true);
});

test.each([
  ['see you tomorrow', 'ok see you tomorrow', true],
  ['let me know when done', 'let me know your thoughts', true],
  ['let me know when', 'please let me go', false],
  ['one two three four five six seven', 'one two three four x y z', false],
])('"%s" and "%s" are similar: %s', (one, other, similar) => {
  expect(areSimilar(one, other)).toBe(similar);
  expect(areSimilar(other, one)).toBe(similar);
});

test('hashes are those of FNV-1a', () => {
  expect(phraseHash('Hello')).toBe('4f9f2cab');
});
