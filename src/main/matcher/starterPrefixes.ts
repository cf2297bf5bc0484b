import { inPieces, runAtOnce, type Steps } from '#main/triggers/slices.ts';
import type { Id, Resource } from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { codePoints } from '#shared/text.ts';
import type { MatcherDeps } from './matcherDeps.ts';

/** The symbols that the program itself proposes to start a trigger with. */
export const STARTER_PREFIXES: readonly string[] = [';', ',', '=', '/'];

export const isStarterPrefix = (text: string): boolean => STARTER_PREFIXES.includes(text);

/** A snippet as far as its trigger goes. */
export type OwnTrigger = Pick<Resource, 'key' | 'prefix'>;

/**
 * The triggers of the user's own snippets, read once and kept in step with each change: pages ask often, and
 * reading a large library would hold up the keys each time.
 */
export const createOwnTriggers = ({ cache, cacheEvents }: Pick<MatcherDeps, 'cache' | 'cacheEvents'>) => {
  let read: { owner: Id | null; byId: Map<number, OwnTrigger>; list: OwnTrigger[] | null } | null = null;
  /** Answers whether that is another trigger than before. */
  const note = (byId: Map<number, OwnTrigger>, { id, key, prefix }: OwnTrigger & { id: number }): boolean => {
    const known = byId.get(id);
    if (id === DEMO_ID || (known?.key === key && known.prefix === prefix)) return false;
    byId.set(id, { key, prefix });
    return true;
  };
  cacheEvents.on('cache-changed', (news) => {
    if (!news || !read) {
      read = null;
      return;
    }
    // Most changes are to texts, and whoever has looked through the list keeps what they found.
    for (const id of news.removed) if (read.byId.delete(id)) read.list = null;
    for (const row of news.changed) if (note(read.byId, row)) read.list = null;
  });
  const readAll = (): Pick<Resource, 'id' | 'key' | 'prefix'>[] =>
    cache.triggerKeySteps ? runAtOnce(cache.triggerKeySteps()) : cache.getAllResources();

  const ownTriggers = (): OwnTrigger[] => {
    // Signing out empties the cache without an event.
    if (!cache.hasAny()) {
      read = null;
      return [];
    }
    const owner = cache.getCurrentUserId();
    if (read?.owner !== owner) read = null;
    if (!read) {
      read = { owner, byId: new Map(), list: null };
      for (const row of readAll()) note(read.byId, row);
    }
    read.list ??= [...read.byId.values()];
    return read.list;
  };

  return {
    ownTriggers,
    /** Whoever has just read the whole library in short steps spares the next question a read of its own. */
    *learn(rows: readonly Resource[]): Steps<void> {
      const byId = new Map<number, OwnTrigger>();
      yield* inPieces(rows, (row) => void note(byId, row));
      read = { owner: cache.getCurrentUserId(), byId, list: null };
    },
  };
};

/** Older snippets keep the symbol inside their key. */
export const prefixInKey = ({ key }: OwnTrigger): string | null => {
  const [first = ''] = codePoints(key ?? '');
  return isStarterPrefix(first) ? first : null;
};

/** Remembers what it has found in a list: the same large one is asked about again and again. */
export const oncePerList = <Found>(find: (rows: OwnTrigger[]) => Found) => {
  const known = new WeakMap<OwnTrigger[], { found: Found }>();
  return (rows: OwnTrigger[]): Found => {
    let answer = known.get(rows);
    if (!answer) {
      answer = { found: find(rows) };
      known.set(rows, answer);
    }
    return answer.found;
  };
};

const prefixesIn = oncePerList((rows) => {
  const found = new Set<string>();
  for (const row of rows) {
    const prefix = row.prefix && isStarterPrefix(row.prefix) ? row.prefix : prefixInKey(row);
    if (prefix) found.add(prefix);
  }
  return [...found];
});

/** The starter prefixes that the user's triggers carry, each once; null without snippets. */
export const rowStarterPrefixes = (ownTriggers: () => OwnTrigger[]): string[] | null => {
  try {
    const rows = ownTriggers();
    return rows.length === 0 ? null : prefixesIn(rows);
  } catch {
    return null;
  }
};
