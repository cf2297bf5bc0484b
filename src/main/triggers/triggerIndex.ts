import { bareFold } from '#shared/accentFolding.ts';
import type { Resource } from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { nfc } from '#shared/text.ts';
import { codePointBefore } from './codePoints.ts';
import { isWhiteSpace, isWordStartBoundary, SOFT_DELIMITERS, STARTS_WITH_WORD_CHAR } from './delimiters.ts';
import { holdsText } from './holdsText.ts';
import { ReverseTrie } from './reverseTrie.ts';
import { inPieces, type Steps } from './slices.ts';
import { type MatchEntry, matchEntry, type SnippetRow, triggerLiteral } from './triggerPattern.ts';

export interface FoundSnippets {
  literal: string;
  entries: MatchEntry[];
}

/** Decides which snippets a typed trigger fires; the engine only tells where one ends. */
export interface TriggerIndex {
  readonly size: number;
  readonly hasDemo: boolean;
  /** Characters that end a word elsewhere and are typed inside some trigger. */
  readonly delimitersInTriggers: ReadonlySet<string>;
  lookUp(typed: string): FoundSnippets | null;
  /** Whether a "." or "," at the end of the text belongs to a trigger such as "e.g". */
  standsInsideTrigger(text: string): boolean;
  /** The earlier snippets stay until the last step. */
  rebuildSteps(rows: SnippetRow[]): Steps<void>;
  /** A few snippets at once. Answers whether a trigger came, went or changed. */
  change(rows: SnippetRow[], removedIds: number[]): boolean;
  /** Learns from the triggers as the engine matches them. */
  learnPunctuation(matchStrings: string[]): Steps<void>;
  clear(): void;
}

export const snippetRow = (row: Resource): SnippetRow => ({
  id: row.id,
  key: row.key ?? '',
  prefix: row.prefix,
  value: String(row.value ?? ''),
  type: row.type,
  name: row.name ?? '',
  team_id: row.teamId ?? null,
  company_id: row.companyId ?? null,
  teamName: row.teamName ?? null,
  variableChoices: row.variableChoices ?? null,
});

/** Names without accents, as far as they mean one trigger only. */
function* accentFreeNames(
  keys: string[],
  isTaken: (name: string) => boolean,
): Steps<Map<string, string | null>> {
  const names = new Map<string, string | null>();
  yield* inPieces(keys, (key) => {
    const name = bareFold(key);
    if (name !== key && !isTaken(name)) names.set(name, names.has(name) ? null : key);
  });
  return names;
}

export const createTriggerIndex = (): TriggerIndex => {
  let index = new Map<string, MatchEntry[]>();
  let literals = new Map<number, string>();
  let delimitersInTriggers = new Set<string>();
  let punctuationStarts = new ReverseTrie<{ startsWord: boolean }>();

  /** The trigger's name without accents leads to the same list. */
  const setEntries = (literal: string, entries: MatchEntry[]) => {
    const before = index.get(literal);
    for (const name of [bareFold(literal), literal]) {
      if (name !== literal && (!before || index.get(name) !== before)) continue;
      if (entries.length > 0) index.set(name, entries);
      else index.delete(name);
    }
  };
  const ownEntries = (literal: string) =>
    // The tutorial's snippet may have two triggers.
    (index.get(literal) ?? []).filter(({ id }) => id === DEMO_ID || literals.get(id) === literal);
  const takeOut = (id: number): string | undefined => {
    const literal = literals.get(id);
    if (literal === undefined) return undefined;
    const left = ownEntries(literal).filter((entry) => entry.id !== id);
    setEntries(literal, left);
    literals.delete(id);
    return literal;
  };

  return {
    get size() {
      return index.size;
    },
    get hasDemo() {
      for (const entries of index.values()) if (entries.some(({ id }) => id === DEMO_ID)) return true;
      return false;
    },
    get delimitersInTriggers() {
      return delimitersInTriggers;
    },
    lookUp(typed) {
      const lower = nfc(typed).toLowerCase();
      for (const literal of [typed, nfc(typed), lower, bareFold(lower)]) {
        const entries = index.get(literal);
        if (entries) return { literal, entries };
      }
      return null;
    },
    standsInsideTrigger(text) {
      const typed = nfc(text).toLowerCase();
      return punctuationStarts
        .matchSuffixes(typed)
        .some(({ leaf, length }) => !leaf.startsWord || isWordStartBoundary(codePointBefore(typed, length)));
    },
    *rebuildSteps(rows) {
      const next = new Map<string, MatchEntry[]>();
      const nextLiterals = new Map<number, string>();
      yield* inPieces(rows, (row) => {
        if (!row.key || !holdsText(row)) return;
        const literal = nfc(triggerLiteral(row));
        nextLiterals.set(row.id, literal);
        const entries = next.get(literal);
        if (entries) entries.push(matchEntry(row));
        else next.set(literal, [matchEntry(row)]);
      });
      const names = yield* accentFreeNames([...next.keys()], (name) => next.has(name));
      for (const [name, key] of names) if (key !== null) next.set(name, next.get(key) ?? []);
      index = next;
      literals = nextLiterals;
    },
    change(rows, removedIds) {
      let changed = false;
      for (const id of removedIds) if (takeOut(id) !== undefined) changed = true;
      for (const row of rows) {
        const literal = row.key && holdsText(row) ? nfc(triggerLiteral(row)) : undefined;
        if (literal !== undefined && literals.get(row.id) === literal) {
          setEntries(
            literal,
            ownEntries(literal).map((entry) => (entry.id === row.id ? matchEntry(row) : entry)),
          );
          continue;
        }
        const before = takeOut(row.id);
        if (before !== literal) changed = true;
        if (literal === undefined) continue;
        const entries = [...ownEntries(literal), matchEntry(row)];
        setEntries(
          literal,
          entries.sort((a, b) => a.id - b.id),
        );
        literals.set(row.id, literal);
      }
      return changed;
    },
    *learnPunctuation(matchStrings) {
      const delimiters = new Set<string>();
      const starts = new ReverseTrie<{ startsWord: boolean }>();
      const known = new Set<string>();
      yield* inPieces(matchStrings, (matchString) => {
        for (const char of matchString) {
          if (SOFT_DELIMITERS.has(char) && !isWhiteSpace(char)) delimiters.add(char);
        }
        if (!/.[.,]/s.test(matchString)) return;
        const text = matchString.toLowerCase();
        const startsWord = STARTS_WITH_WORD_CHAR.test(text);
        for (const { index: at } of text.matchAll(/[.,]/g)) {
          const start = text.slice(0, at + 1);
          if (at === 0 || known.has(start)) continue;
          known.add(start);
          starts.insert(start, { startsWord });
        }
      });
      delimitersInTriggers = delimiters;
      punctuationStarts = starts;
    },
    clear() {
      index = new Map();
      literals = new Map();
    },
  };
};
