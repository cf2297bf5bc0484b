import { accentFold, stripAccents } from '#shared/accentFolding.ts';
import type { ExpansionStyle } from '#shared/records.ts';
import { nfc } from '#shared/text.ts';
import { type Chord, chordSignature } from './chords.ts';
import { STARTS_WITH_WORD_CHAR } from './delimiters.ts';
import { holdsText } from './holdsText.ts';
import { PrefixSet } from './prefixSet.ts';
import { ReverseTrie } from './reverseTrie.ts';
import { inOrderSteps, inPieces, type Steps } from './slices.ts';
import {
  type MatchEntry,
  matchEntry,
  patternText,
  type SnippetRow,
  type TriggerPattern,
  triggerLiteral,
} from './triggerPattern.ts';

export interface CompileOptions {
  fireMode: ExpansionStyle;
  mode: 'inline' | 'hotkey';
  /** Fires every snippet in "hotkey" mode. */
  globalShortcut?: Chord;
}

export interface CompiledTrigger {
  pattern: TriggerPattern;
  resource: MatchEntry;
  fireMode: ExpansionStyle;
  caseSensitive: boolean;
  matchString: string;
  /** In lower case unless the trigger is case-sensitive. */
  lookupKey: string;
  /** Typed text with other accents may mean it too. */
  foldable: boolean;
}

export interface Shortcut {
  pattern: TriggerPattern;
  resource: MatchEntry;
}

export interface CompiledTriggerSet {
  foldedTrie: ReverseTrie<CompiledTrigger>;
  exactTrie: ReverseTrie<CompiledTrigger>;
  /** Triggers that fold to another key than the one in `foldedTrie`. */
  bareTrie: ReverseTrie<CompiledTrigger>;
  shortcuts: Map<string, Shortcut[]>;
  typed: CompiledTrigger[];
  /** The beginnings of the keys in the tries. */
  prefixes: { folded: PrefixSet; exact: PrefixSet; bare: PrefixSet };
}

const STARTS_WITH_SYMBOL = /^[^\p{L}\p{N}\p{M}\s]/u;

const patternsOf = (
  row: SnippetRow,
  { mode, fireMode, globalShortcut }: CompileOptions,
): TriggerPattern[] => {
  if (mode === 'hotkey') {
    return globalShortcut ? [{ id: `legacy-hotkey:${row.id}`, kind: 'shortcut', chord: globalShortcut }] : [];
  }
  if (!row.key) return [];
  const body = triggerLiteral(row);
  return [{ id: `p:${row.id}`, kind: 'raw', body, fireMode, boundary: STARTS_WITH_WORD_CHAR.test(body) }];
};

const compileTyped = (
  pattern: TriggerPattern,
  resource: MatchEntry,
  fireMode: ExpansionStyle,
): CompiledTrigger | null => {
  const matchString = nfc(patternText(pattern));
  if (!matchString) return null;
  const lower = matchString.toLowerCase();
  const caseSensitive = pattern.caseSensitive ?? matchString !== lower;
  return {
    pattern,
    resource,
    fireMode: pattern.fireMode ?? fireMode,
    caseSensitive,
    matchString,
    lookupKey: caseSensitive ? matchString : lower,
    foldable: false,
  };
};

/** Accented triggers once more without their accents, where no other trigger could be meant. */
function* accentFreeTwins(triggers: CompiledTrigger[]): Steps<CompiledTrigger[]> {
  const accented: { trigger: CompiledTrigger; bare: string }[] = [];
  yield* inPieces(triggers, (trigger) => {
    const bare = stripAccents(trigger.matchString);
    if (bare !== trigger.matchString) accented.push({ trigger, bare });
  });
  if (!accented.length) return [];
  const taken = new Set(triggers.map(({ matchString }) => matchString));
  const uses = new Map<string, number>();
  for (const { bare } of accented) uses.set(bare, (uses.get(bare) ?? 0) + 1);
  return accented
    .filter(({ bare }) => uses.get(bare) === 1 && !taken.has(bare))
    .map(({ trigger, bare }) => ({
      ...trigger,
      matchString: bare,
      lookupKey: trigger.caseSensitive ? bare : bare.toLowerCase(),
    }));
}

/** Triggers that start with a symbol also answer to other accents, where that names one trigger only. */
function* bareKeys(triggers: CompiledTrigger[]): Steps<Map<string, CompiledTrigger>> {
  const all: string[] = [];
  const members = new Map<string, CompiledTrigger | null>();
  yield* inPieces(triggers, (trigger) => {
    const key = accentFold(trigger.matchString);
    all.push(key);
    if (trigger.caseSensitive || !STARTS_WITH_SYMBOL.test(trigger.matchString)) return;
    const known = members.get(key);
    if (known === undefined) members.set(key, trigger);
    else if (known?.pattern !== trigger.pattern) members.set(key, null);
  });
  const answer = new Map<string, CompiledTrigger>();
  let longer = '';
  const ordered = yield* inOrderSteps(all);
  yield* inPieces(ordered.reverse(), (key) => {
    const trigger = members.get(key);
    if (trigger && !longer.startsWith(key)) answer.set(key, trigger);
    longer = key;
  });
  return answer;
}

export function* compilePatterns(patterns: Shortcut[], fireMode: ExpansionStyle): Steps<CompiledTriggerSet> {
  const plain: CompiledTrigger[] = [];
  const shortcuts = new Map<string, Shortcut[]>();
  const addShortcut = (shortcut: Shortcut) => {
    if (!shortcut.pattern.chord) return;
    const signature = chordSignature(shortcut.pattern.chord);
    const known = shortcuts.get(signature);
    if (known) known.push(shortcut);
    else shortcuts.set(signature, [shortcut]);
  };
  yield* inPieces(patterns, ({ pattern, resource }) => {
    if (pattern.enabled === false) return;
    if (pattern.kind === 'shortcut') {
      addShortcut({ pattern, resource });
      return;
    }
    const trigger = compileTyped(pattern, resource, fireMode);
    if (trigger) plain.push(trigger);
  });
  const typed = plain.concat(yield* accentFreeTwins(plain));
  yield;

  const foldedTrie = new ReverseTrie<CompiledTrigger>();
  const exactTrie = new ReverseTrie<CompiledTrigger>();
  const bareTrie = new ReverseTrie<CompiledTrigger>();
  const folded: string[] = [];
  const exact: string[] = [];
  yield* inPieces(typed, (trigger) => {
    (trigger.caseSensitive ? exact : folded).push(trigger.lookupKey);
    (trigger.caseSensitive ? exactTrie : foldedTrie).insert(trigger.lookupKey, trigger);
  });
  const bare = yield* bareKeys(typed);
  yield* inPieces([...bare], ([key, trigger]) => {
    trigger.foldable = true;
    if (key !== trigger.lookupKey) bareTrie.insert(key, trigger);
  });

  const prefixes = {
    folded: new PrefixSet(yield* inOrderSteps(folded)),
    exact: new PrefixSet(yield* inOrderSteps(exact)),
  };
  yield;
  return {
    foldedTrie,
    exactTrie,
    bareTrie,
    shortcuts,
    typed,
    prefixes: { ...prefixes, bare: new PrefixSet([...bare.keys()].reverse()) },
  };
}

export function* compile(rows: SnippetRow[], options: CompileOptions): Steps<CompiledTriggerSet> {
  const patterns: Shortcut[] = [];
  yield* inPieces(rows, (row) => {
    if (!holdsText(row)) return;
    const resource = matchEntry(row);
    for (const pattern of patternsOf(row, options)) patterns.push({ pattern, resource });
  });
  return yield* compilePatterns(patterns, options.fireMode);
}
