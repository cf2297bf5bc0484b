import { existsSync } from 'node:fs';
import { logger } from '#main/log.ts';
import { runAtOnce, runInSlices, type Steps } from '#main/triggers/slices.ts';
import type { PhraseCandidate, PhraseDigest } from '#shared/records.ts';
import { requestToken } from '#shared/requestToken.ts';
import { timerBag } from '#shared/timerBag.ts';
import {
  FEWEST_WORDS,
  noPhrases,
  OFFERED_FROM,
  PHRASE_TEXT_RETENTION_DAYS,
  partsOf,
  phraseHash,
  prunePhrases,
  readPhrases,
  writePhrases,
} from './minedPhrases.ts';
import { areSimilar, groupSimilar } from './similarPhrases.ts';

const log = logger('phraseMiner');

const WINDOW_WORDS = 16;
const LENGTH = { least: 14, most: 200 };
const WORD_GAP_MS = 5000;
const LONGEST_WORD = 24;
const SAVE_AFTER_MS = 3000;
const DIGEST_SIZE = 12;
const DAY_MS = 86_400_000;

export const EMPTY_DIGEST: PhraseDigest = { candidates: [], totalHits: 0, totalChars: 0 };

/** Notices what the user types again and again. Nothing of it leaves the computer. */
export interface PhraseMiner {
  /** Names the signed-in user's file; it is read when something is asked or fed, not before. */
  open(file: string): void;
  feed(word: string, now?: number): void;
  /** Something came between the words: no phrase spans it. */
  boundary(): void;
  /** Never offered again, whoever asks. */
  markOffered(hash: string, phrase?: string): void;
  dismiss(hash: string): boolean;
  remove(hash: string): boolean;
  digestSteps(): Steps<PhraseDigest>;
  /** Writes now what is not written yet. */
  flush(): void;
}

const scoreOf = ({ count, phrase }: PhraseCandidate) => count * phrase.length;

const isWorthCounting = (phrase: string, words: readonly string[]) =>
  phrase.length >= LENGTH.least &&
  phrase.length <= LENGTH.most &&
  words.filter((word) => word.length >= 3).length >= 2;

const holdsAny = (phrase: string, ...sets: ReadonlySet<string>[]): boolean => {
  for (const part of partsOf(phrase)) if (sets.some((hashes) => hashes.has(part))) return true;
  return false;
};

export const createPhraseMiner = (
  onCandidate: (candidate: PhraseCandidate) => void,
  mustWait: () => boolean = () => false,
): PhraseMiner => {
  const timers = timerBag();
  const saving = requestToken();
  let phrases = noPhrases();
  let words: string[] = [];
  let lastWordAt = 0;
  let path: string | null = null;
  let isRead = true;
  let onDisk = false;
  let changes = 0;
  let saved = 0;

  function* saveSteps(): Steps<void> {
    if (!path || saved === changes) return;
    const now = changes;
    // The user deleted it: what it held is not to come back.
    if (onDisk && !existsSync(path)) phrases = noPhrases();
    prunePhrases(phrases.counts, Date.now());
    yield;
    try {
      yield* writePhrases(path, phrases);
      onDisk = true;
      saved = now;
    } catch (error) {
      log.warn('save failed:', error);
    }
  }
  const save = () => {
    saving.cancel();
    runAtOnce(saveSteps());
  };
  /** While somebody types; thousands of phrases take longer than a key may wait. */
  const saveInSlices = () => void runInSlices(saveSteps(), { isWanted: saving.next(), mustWait });
  const changed = () => {
    changes += 1;
    if (!timers.has('save')) timers.after('save', SAVE_AFTER_MS, saveInSlices);
  };

  const current = () => {
    if (isRead || !path) return phrases;
    isRead = true;
    try {
      phrases = readPhrases(path);
      onDisk = existsSync(path);
      log.info(`${phrases.counts.size} phrases tracked, ${phrases.dismissed.size} dismissed`);
    } catch (error) {
      log.warn('state file is unreadable — starting empty:', error);
    }
    const expired = prunePhrases(phrases.counts, Date.now());
    if (expired > 0) {
      log.info(`${expired} phrases expired`);
      changes += 1;
      save();
    }
    return phrases;
  };

  /** Counted phrases similar to this one, as far as their text is known. */
  const similarTo = (phrase: string): string[] =>
    [...current().counts]
      .filter(([, { t }]) => t !== undefined && areSimilar(t, phrase))
      .map(([hash]) => hash);

  const forget = (hash: string) => {
    const { counts } = current();
    const text = counts.get(hash)?.t;
    counts.delete(hash);
    if (text !== undefined) for (const similar of similarTo(text)) counts.delete(similar);
    changes += 1;
    save();
  };

  const sight = (phrase: string, now: number): PhraseCandidate | null => {
    const { counts, dismissed, offered } = current();
    const hash = phraseHash(phrase);
    if (dismissed.has(hash)) return null;
    const record = counts.get(hash);
    if (!record) {
      counts.set(hash, { c: 1, f: now, l: now });
      return null;
    }
    record.c += 1;
    record.l = now;
    if (record.c < OFFERED_FROM) return null;
    record.t ??= phrase;
    // A phrase around one that was offered or refused says nothing new.
    if (holdsAny(phrase, offered, dismissed)) return null;
    return { hash, phrase: record.t, count: record.c };
  };

  return {
    open(file) {
      save();
      timers.stopAll();
      phrases = noPhrases();
      words = [];
      lastWordAt = 0;
      path = file;
      isRead = false;
      onDisk = false;
      saved = changes;
    },
    feed(given, now = Date.now()) {
      const word = given.trim();
      if (!word) return;
      const isLong = word.length > LONGEST_WORD;
      if (isLong || now - lastWordAt > WORD_GAP_MS) words = [];
      lastWordAt = now;
      if (isLong) return;
      words = [...words, word].slice(-WINDOW_WORDS);

      let best: PhraseCandidate | null = null;
      for (let count = FEWEST_WORDS; count <= words.length; count += 1) {
        const last = words.slice(-count);
        const phrase = last.join(' ');
        const candidate = isWorthCounting(phrase, last) ? sight(phrase, now) : null;
        if (candidate && candidate.phrase.length > (best?.phrase.length ?? 0)) best = candidate;
      }
      changed();
      if (!best) return;
      try {
        onCandidate(best);
      } catch {
        // The phrase is counted all the same.
      }
    },
    boundary() {
      words = [];
    },
    markOffered(hash, phrase) {
      const { offered } = current();
      offered.add(hash);
      if (phrase) for (const similar of similarTo(phrase)) offered.add(similar);
      changed();
    },
    dismiss(hash) {
      if (!hash) return false;
      const { counts, dismissed } = current();
      dismissed.add(hash);
      for (const part of partsOf(counts.get(hash)?.t ?? '')) dismissed.add(part);
      forget(hash);
      return true;
    },
    remove(hash) {
      if (!hash) return false;
      forget(hash);
      return true;
    },
    *digestSteps() {
      const { counts, dismissed } = current();
      const oldest = (lastWordAt || Date.now()) - PHRASE_TEXT_RETENTION_DAYS * DAY_MS;
      const known: PhraseCandidate[] = [];
      for (const [hash, { c, t, l }] of counts) {
        if (t === undefined || c < OFFERED_FROM || l < oldest) continue;
        if (!holdsAny(t, dismissed)) known.push({ hash, phrase: t, count: c });
        yield;
      }
      const groups = yield* groupSimilar(known, ({ phrase }) => phrase);
      const best = groups.map((group) => group.reduce((a, b) => (scoreOf(b) > scoreOf(a) ? b : a)));
      const candidates = best.sort((a, b) => scoreOf(b) - scoreOf(a)).slice(0, DIGEST_SIZE);
      return {
        candidates,
        totalHits: candidates.reduce((sum, { count }) => sum + count, 0),
        totalChars: candidates.reduce((sum, candidate) => sum + scoreOf(candidate), 0),
      };
    },
    flush: save,
  };
};
