import { accentFold, foldCodePoint, isAscii } from '#shared/accentFolding.ts';
import { nfc } from '#shared/text.ts';
import { codePointBefore, startOfLast } from './codePoints.ts';
import {
  type CompiledTrigger,
  type CompiledTriggerSet,
  type CompileOptions,
  compile,
  type Shortcut,
} from './compile.ts';
import { isBoundary, isWordStartBoundary } from './delimiters.ts';
import { type ActivationContext, conditionsMatch } from './patternConditions.ts';
import type { SuffixMatch } from './reverseTrie.ts';
import { runAtOnce, type Steps } from './slices.ts';
import type { MatchEntry, SnippetRow, TriggerPattern } from './triggerPattern.ts';

export interface TriggerMatch {
  resource: MatchEntry;
  pattern: TriggerPattern;
  /** The trigger as it was typed, with its case and accents. */
  matchedString: string;
  /** In code points, with the delimiter that ended it. */
  deleteLength: number;
  /** More characters can still make a longer trigger of it. */
  extendable: boolean;
}

/** "longest" waits while a longer trigger is possible; "compat" answers at once and says so. */
export type MatchPolicy = 'compat' | 'longest';

type Candidate = SuffixMatch<CompiledTrigger>;

/** Does the typed text end with a trigger? Asked after every character that the user types anywhere. */
export class ActivationEngine {
  #policy: MatchPolicy;
  #context: ActivationContext = {};
  #triggers = runAtOnce(compile([], { fireMode: 'instant', mode: 'inline' }));
  /** What has changed since: these snippets count as they are here, or not at all. */
  #changed = new Map<number, SnippetRow | null>();
  #changedTriggers: CompiledTriggerSet | null = null;

  constructor(policy: MatchPolicy = 'compat') {
    this.#policy = policy;
  }

  /** The earlier triggers stay in force until the last step, and when a step fails. */
  *rebuildSteps(rows: SnippetRow[], options: CompileOptions): Steps<void> {
    this.#triggers = yield* compile(rows, options);
    this.#changed.clear();
    this.#changedTriggers = null;
  }

  /** A few snippets at once, until the next rebuild takes them in. */
  change(rows: SnippetRow[], removedIds: number[], options: CompileOptions): void {
    for (const id of removedIds) this.#changed.set(id, null);
    for (const row of rows) this.#changed.set(row.id, row);
    const live = [...this.#changed.values()].filter((row) => row !== null);
    this.#changedTriggers = runAtOnce(compile(live, options));
  }

  rebuild(rows: SnippetRow[], options: CompileOptions): void {
    runAtOnce(this.rebuildSteps(rows, options));
  }

  setContext(context: ActivationContext | null): void {
    this.#context = context ?? {};
  }

  setPolicy(policy: MatchPolicy): void {
    this.#policy = policy;
  }

  get typedCount(): number {
    return this.#triggers.typed.length;
  }

  get matchStrings(): string[] {
    return this.#triggers.typed.map(({ matchString }) => matchString);
  }

  canExtend(text: string): boolean {
    if (!text) return false;
    const typed = nfc(text);
    return this.#sets().some(
      ({ prefixes: { folded, exact, bare } }) =>
        folded.has(typed.toLowerCase()) || exact.has(typed) || bare.has(accentFold(typed)),
    );
  }

  onInstant(text: string): TriggerMatch | null {
    const longest = this.#policy === 'longest';
    return this.#match(
      text,
      ({ leaf }) =>
        leaf.fireMode === 'instant' &&
        leaf.pattern.kind !== 'word' &&
        !(longest && this.#isBeginning(leaf.lookupKey)),
      0,
    );
  }

  onDelimiter(text: string): TriggerMatch | null {
    return this.#match(text, ({ leaf }) => leaf.fireMode === 'delimiter' || leaf.pattern.kind === 'word', 1);
  }

  onChord(signature: string): Shortcut | null {
    const shortcuts = this.#triggers.shortcuts.get(signature) ?? [];
    return shortcuts.find(({ pattern }) => conditionsMatch(pattern.when, this.#context)) ?? null;
  }

  #isBeginning(key: string): boolean {
    return this.#sets().some(({ prefixes: { folded, exact } }) => folded.has(key) || exact.has(key));
  }

  #sets(): CompiledTriggerSet[] {
    return this.#changedTriggers ? [this.#triggers, this.#changedTriggers] : [this.#triggers];
  }

  #match(text: string, offered: (candidate: Candidate) => boolean, delimiters: number): TriggerMatch | null {
    if (this.#context.fieldClass === 'password') return null;
    const typed = nfc(text);
    let best: Candidate | null = null;
    for (const found of this.#candidates(typed)) {
      for (const candidate of found) {
        // Among equally long ones the first found wins.
        if (best && candidate.length <= best.length) continue;
        if (offered(candidate) && this.#eligible(typed, candidate)) best = candidate;
      }
    }
    if (!best) return null;
    const matchedString = typed.slice(startOfLast(typed, best.length));
    return {
      resource: best.leaf.resource,
      pattern: best.leaf.pattern,
      matchedString,
      deleteLength: best.length + delimiters,
      extendable: this.canExtend(matchedString),
    };
  }

  #candidates(typed: string): (readonly Candidate[])[] {
    const found = this.#collect(typed, this.#triggers);
    if (!this.#changedTriggers) return found;
    const unchanged = found.map((list) => list.filter(({ leaf }) => !this.#changed.has(leaf.resource.id)));
    return [...unchanged, ...this.#collect(typed, this.#changedTriggers)];
  }

  #collect(typed: string, triggers: CompiledTriggerSet): (readonly Candidate[])[] {
    const { foldedTrie, exactTrie, bareTrie } = triggers;
    return [
      foldedTrie.matchSuffixes(typed.toLowerCase()),
      exactTrie.matchSuffixes(typed),
      bareTrie.matchSuffixes(typed, foldCodePoint),
      // Text without accents gives the same as the first search.
      isAscii(typed)
        ? []
        : foldedTrie.matchSuffixes(typed, foldCodePoint).filter(({ leaf }) => leaf.foldable),
    ];
  }

  #eligible(typed: string, { leaf: { pattern }, length }: Candidate): boolean {
    if (!conditionsMatch(pattern.when, this.#context)) return false;
    const free = pattern.kind === 'raw' || pattern.kind === 'prefix';
    if (free && pattern.boundary === false) return true;
    const before = codePointBefore(typed, length);
    return pattern.kind === 'raw' ? isWordStartBoundary(before) : isBoundary(before);
  }
}
