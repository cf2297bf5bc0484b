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
  const note = (byId: Map<number, OwnTrigger>, { id, key, prefix }: OwnTrigger & { id: number }) => {
    if (id !== DEMO_ID) byId.set(id, { key, prefix });
  };
  cacheEvents.on('cache-changed', (news) => {
    if (!news || !read) {
      read = null;
      return;
    }
    for (const id of news.removed) read.byId.delete(id);
    for (const row of news.changed) note(read.byId, row);
    read.list = null;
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
      yield* inPieces(rows, (row) => note(byId, row));
      read = { owner: cache.getCurrentUserId(), byId, list: null };
    },
  };
};

/** Older snippets keep the symbol inside their key. */
export const prefixInKey = ({ key }: OwnTrigger): string | null => {
  const [first = ''] = codePoints(key ?? '');
  return isStarterPrefix(first) ? first : null;
};

/** The starter prefixes that the user's triggers carry, each once; null without snippets. */
export const rowStarterPrefixes = (ownTriggers: () => OwnTrigger[]): string[] | null => {
  try {
    const rows = ownTriggers();
    if (rows.length === 0) return null;
    const found = rows.map((row) =>
      row.prefix && isStarterPrefix(row.prefix) ? row.prefix : prefixInKey(row),
    );
    return [...new Set(found.filter((prefix) => prefix !== null))];
  } catch {
    return null;
  }
};
