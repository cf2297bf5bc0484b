import { logger } from '#main/log.ts';
import { runAtOnce, type Steps } from '#main/triggers/slices.ts';
import { triggerLiteral } from '#main/triggers/triggerPattern.ts';
import type { Id, Resource, SuggestionItem } from '#shared/records.ts';
import { DEFAULT_TUNING, normalizeTuning, type SuggestTuning } from '#shared/suggest/suggestTuning.ts';
import { codePoints, countCodePoints, countGraphemes, nfc } from '#shared/text.ts';
import { foldedWords, foldText } from './foldText.ts';
import { PhraseIndex } from './phraseIndex.ts';
import { previewOf, valueWordsOf } from './snippetText.ts';
import { type TypedSpan, typedSpans, withOwnSigns } from './typedSpans.ts';

const log = logger('suggestions');

const MOST_ROWS = 5;
/** How many texts each search may find: some of them may be in the list already. */
const ENOUGH_TEXTS = 2 * MOST_ROWS;
const OPENING_WORDS = 12;
const VALUE_WORDS = 2000;
/** Words of the content that many snippets share tell nothing; in a small library none is common. */
const CONTENT_DF_MAX_RATIO = 0.2;
const CONTENT_DF_MIN_LIBRARY = 10;
const RECALL_GRAPHEMES = 40;
const OPENING_UNITS = 9;
const RUN_UNITS = 5;

export type SuggestRow = Pick<Resource, 'id' | 'key' | 'prefix' | 'name' | 'value' | 'aliases'>;

export interface SuggestResult {
  /** The word before the caret, as typed. */
  word: string;
  items: SuggestionItem[];
}

export interface RecallRow {
  id: Id;
  name: string;
  preview: string;
  /** The typed text that the snippet replaces. */
  matchedTail: string;
}

interface Entry {
  id: Id;
  /** The number of its text among names and contents. */
  text: number;
  prefix: string;
  prefixLength: number;
  literal: string;
  literalFolded: string;
  keyFolded: string;
  name: string;
  nameWords: string[];
  preview: string;
  opening: string;
  uses: number;
  valueLength: number;
}

let madeCollator: Intl.Collator | undefined;
const collate = (one: string, other: string): number => {
  madeCollator ??= new Intl.Collator();
  return madeCollator.compare(one, other);
};

const byLiteral = (a: Entry, b: Entry) =>
  a.literal.length - b.literal.length || b.uses - a.uses || collate(a.literal, b.literal);
const byName = (a: Entry, b: Entry) => b.uses - a.uses || collate(a.name, b.name);

/** The first few of a stable sort, without sorting the thousands behind them. */
const firstRows = (entries: Entry[], count: number, compare: (a: Entry, b: Entry) => number): Entry[] => {
  const first: Entry[] = [];
  for (const entry of entries) {
    let at = first.length;
    while (at > 0 && compare(entry, first[at - 1] as Entry) < 0) at -= 1;
    if (at >= count) continue;
    first.splice(at, 0, entry);
    if (first.length > count) first.pop();
  }
  return first;
};

const itemOf =
  (matchKind: SuggestionItem['matchKind']) =>
  ({ id, literal, name, preview }: Entry): SuggestionItem => ({ id, literal, name, preview, matchKind });

type Usage = ReadonlyMap<number, number> | undefined;

const newIndex = () => ({
  /** In the library's order. */
  entries: [] as Entry[],
  byId: new Map<number, Entry>(),
  /** By the number of their text: one that has changed since stands behind the others. */
  entryOf: [] as Entry[],
  /** How many snippets have each; also the tutorial's demo snippet, which is never proposed. */
  literals: new Map<string, number>(),
  /** Of snippets and their aliases, where they are long enough to be recognised. */
  openings: new PhraseIndex(),
  openingsOf: [] as Entry[],
  names: new PhraseIndex(),
  values: new PhraseIndex(),
});
type Index = ReturnType<typeof newIndex>;

/** A snippet as the index takes it in. */
interface ReadRow {
  literalFolded: string;
  /** Null for the tutorial's demo snippet. */
  entry: Entry | null;
  openings: string[][];
  words: string[];
}

/** Null for a snippet that has nothing to propose. */
const readRow = (row: SuggestRow, usage: Usage): ReadRow | null => {
  const key = nfc(String(row.key ?? ''));
  const value = String(row.value ?? '');
  const preview = key && previewOf(value);
  if (!preview) return null;
  const prefix = nfc(String(row.prefix ?? ''));
  const literal = triggerLiteral({ prefix, key });
  const literalFolded = literal.toLowerCase();
  if (Number(row.id) < 0) return { literalFolded, entry: null, openings: [], words: [] };

  const name = String(row.name ?? '').trim();
  const words = valueWordsOf(value);
  const opening = words.slice(0, OPENING_WORDS);
  const aliases = (Array.isArray(row.aliases) ? row.aliases : []).map((alias) => foldedWords(String(alias)));
  const entry: Entry = {
    id: row.id,
    text: -1,
    prefix,
    prefixLength: codePoints(prefix).length,
    literal,
    literalFolded,
    keyFolded: key.toLowerCase(),
    name,
    nameWords: foldedWords(name),
    preview,
    opening: opening.join(' '),
    uses: usage?.get(Number(row.id)) ?? 0,
    valueLength: countCodePoints(value),
  };
  const openings = [opening, ...aliases].filter((text) => text.length >= 3);
  return { literalFolded, entry, openings, words: words.slice(0, VALUE_WORDS) };
};

/** Into an index that is being built, or one that stands and has room. */
const putRow = (index: Index, { literalFolded, entry, openings, words }: ReadRow, how: 'add' | 'append') => {
  index.literals.set(literalFolded, (index.literals.get(literalFolded) ?? 0) + 1);
  if (!entry) return;
  entry.text = index.entryOf.push(entry) - 1;
  index.byId.set(Number(entry.id), entry);
  for (const text of openings) {
    index.openings[how](text);
    index.openingsOf.push(entry);
  }
  index.names[how](entry.nameWords);
  index.values[how](words);
};

const forget = (index: Index, entry: Entry) => {
  const { literals, openingsOf, byId } = index;
  const sharing = (literals.get(entry.literalFolded) ?? 1) - 1;
  if (sharing > 0) literals.set(entry.literalFolded, sharing);
  else literals.delete(entry.literalFolded);
  byId.delete(Number(entry.id));
  // They stand side by side.
  for (let at = openingsOf.indexOf(entry); at >= 0 && openingsOf[at] === entry; at += 1)
    index.openings.erase(at);
  index.names.erase(entry.text);
  index.values.erase(entry.text);
};

/** Which snippets the typed text could mean. Pure computation over an index that is replaced as a whole. */
export class SuggestionEngine {
  #index = newIndex();
  #tuning: SuggestTuning;

  constructor(tuning: unknown = DEFAULT_TUNING) {
    this.#tuning = normalizeTuning(tuning);
  }

  get size(): number {
    return this.#index.entries.length;
  }

  getTuning(): SuggestTuning {
    return { ...this.#tuning };
  }

  setTuning(tuning: unknown): void {
    this.#tuning = normalizeTuning(tuning);
  }

  /** The earlier index answers until the last step. */
  *rebuildSteps(rows: readonly SuggestRow[], usage?: Usage): Steps<void> {
    const next = newIndex();
    for (const row of rows) {
      const read = this.#read(row, usage);
      if (read) putRow(next, read, 'add');
      // Others get their turn after each snippet: one may be a hundred thousand characters long.
      yield;
    }
    for (const words of [next.openings, next.names, next.values]) yield* words.finish();
    next.entries = next.entryOf.slice();
    this.#index = next;
  }

  #read(row: SuggestRow, usage: Usage): ReadRow | null {
    try {
      return readRow(row, usage);
    } catch (error) {
      log.warn(`snippet ${row?.id} is left out:`, error);
      return null;
    }
  }

  /**
   * Takes in a few snippets that have changed or gone: to read a large library again costs seconds. Answers false when
   * that has to be done all the same.
   */
  *changeSteps(changes: ReadonlyMap<number, SuggestRow | null>, usage?: Usage): Steps<boolean> {
    const index = this.#index;
    const read = new Map<number, ReadRow | null>();
    for (const [id, row] of changes) {
      if (id < 0) return false;
      read.set(id, row && this.#read(row, usage));
      yield;
    }
    const rows = [...read.values()].filter((row) => row !== null);
    const hasRoom =
      index.openings.hasRoomFor(rows.flatMap(({ openings }) => openings)) &&
      index.names.hasRoomFor(rows.map(({ entry }) => entry?.nameWords ?? [])) &&
      index.values.hasRoomFor(rows.map(({ words }) => words));
    if (!hasRoom) return false;

    const { entries, byId } = index;
    for (const [id, row] of read) {
      const old = byId.get(id);
      const at = old ? entries.indexOf(old) : entries.length;
      if (old) forget(index, old);
      if (row) putRow(index, row, 'append');
      entries.splice(at, old ? 1 : 0, ...(row?.entry ? [row.entry] : []));
    }
    for (const [id, uses] of usage ?? []) {
      const entry = byId.get(id);
      if (entry) entry.uses = uses;
    }
    return true;
  }

  rebuild(rows: readonly SuggestRow[], usage?: Usage): void {
    runAtOnce(this.rebuildSteps(rows, usage));
  }

  clear(): void {
    this.#index = newIndex();
  }

  #entry(id: Id): Entry | undefined {
    return this.#index.byId.get(Number(id));
  }

  /** In code points, as stored; 0 for an unknown snippet. */
  valueLengthOf(id: Id): number {
    return this.#entry(id)?.valueLength ?? 0;
  }

  query(typed: string): SuggestResult | null {
    const word = nfc(typed);
    if (codePoints(word).length < 2) return null;
    const lower = word.toLowerCase();
    // The matcher fires it by itself.
    if (this.#index.literals.has(lower)) return null;
    const { minLetters, matchContent, nameStartOnly, symbolExempt } = this.#tuning;
    const folded = foldText(word);
    const length = codePoints(folded).length;
    const longEnough = length >= minLetters;

    const matchesKey = (entry: Entry): boolean => {
      const { prefixLength, literalFolded, keyFolded } = entry;
      if (prefixLength === 0 && !longEnough) return false;
      if (
        literalFolded.startsWith(lower) &&
        (!prefixLength || symbolExempt || length - prefixLength >= minLetters)
      )
        return true;
      return prefixLength > 0 && longEnough && keyFolded.startsWith(lower);
    };
    const { entries, entryOf, values } = this.#index;
    const keyed = entries.filter(matchesKey);
    const items = firstRows(keyed, MOST_ROWS, byLiteral).map(itemOf('key'));

    if (longEnough && items.length < MOST_ROWS) {
      const taken = new Set(keyed);
      const add = (found: Entry[]) => {
        items.push(...firstRows(found, MOST_ROWS - items.length, byName).map(itemOf('name')));
        for (const entry of found) taken.add(entry);
      };
      const named = ({ nameWords }: Entry) =>
        nameStartOnly ? nameWords[0]?.startsWith(folded) : nameWords.some((part) => part.startsWith(folded));
      add(entries.filter((entry) => named(entry) && !taken.has(entry)));
      if (matchContent && items.length < MOST_ROWS) {
        const most =
          entries.length < CONTENT_DF_MIN_LIBRARY ? entries.length : entries.length * CONTENT_DF_MAX_RATIO;
        add(
          values
            .textsWith(folded, most)
            .map((at) => entryOf[at] as Entry)
            .filter((entry) => !taken.has(entry)),
        );
      }
    }
    return items.length > 0 ? { word, items } : null;
  }

  /** The end of the typed text that this snippet stands for; null when its content was not typed. */
  typedSpanFor(id: Id, tail: string): string | null {
    const { values } = this.#index;
    const entry = this.#entry(id);
    if (!tail || !entry?.opening) return null;
    for (const { text, words } of typedSpans(tail, 1)) {
      const opens = `${entry.opening} `.startsWith(`${words.join(' ')} `);
      if (opens || (words.length > 1 && values.holdsRun(entry.text, words))) {
        return withOwnSigns(tail.trimEnd(), text, entry.prefix);
      }
    }
    return null;
  }

  /** The typed word with the signs before it that belong to this snippet's trigger. */
  visibleWordFor(id: Id, tail: string, word: string): string {
    return withOwnSigns(tail, word, this.#entry(id)?.prefix ?? '');
  }

  /** Snippets whose content the user is typing out by hand. */
  queryPhrases(tail: string, word: string, most = MOST_ROWS): RecallRow[] {
    if (!tail || this.#index.literals.has(nfc(word).toLowerCase())) return [];
    const rows = new Map<Entry, RecallRow>();
    for (const [entry, span] of this.#recalled(tail)) {
      if (rows.has(entry)) continue;
      const { id, name, literal, preview } = entry;
      rows.set(entry, { id, name: name || literal, preview, matchedTail: span.text });
      if (rows.size >= most) break;
    }
    return [...rows.values()];
  }

  queryPhrase(tail: string, word: string): RecallRow | null {
    return this.queryPhrases(tail, word, 1)[0] ?? null;
  }

  /** Best first, with repeats. */
  *#recalled(tail: string): Generator<[Entry, TypedSpan], void> {
    const { entryOf, openings, openingsOf, names, values } = this.#index;
    const { recallMinWords } = this.#tuning;
    const spans = [...typedSpans(tail, 2)].filter(
      ({ text }) => text.length >= RUN_UNITS && countGraphemes(text) <= RECALL_GRAPHEMES,
    );

    for (const span of spans) {
      if (span.tokens < Math.max(3, recallMinWords) || span.text.length < OPENING_UNITS) continue;
      for (const at of openings.textsBeginning(span.words, ENOUGH_TEXTS))
        yield [openingsOf[at] as Entry, span];
    }
    for (const span of spans) {
      const complete = span.words.slice(0, -1);
      const partial = span.words.at(-1) ?? '';
      const hasContext = complete.length >= 2 || complete.join('').length >= 4;
      if (partial.length < (hasContext ? 1 : 2)) continue;
      const found = function* (index: PhraseIndex): Generator<[Entry, TypedSpan], void> {
        for (const at of index.textsContinuing(complete, partial, span.before, ENOUGH_TEXTS)) {
          yield [entryOf[at] as Entry, span];
        }
      };
      yield* found(names);
      if (span.tokens >= Math.max(2, recallMinWords)) yield* found(values);
    }
  }
}
