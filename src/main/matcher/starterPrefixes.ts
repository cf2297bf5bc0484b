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
 * The triggers of the user's own snippets, read once for each change: pages ask often, and reading a large
 * library would hold up the keys each time.
 */
export const createOwnTriggers = ({ cache, cacheEvents }: Pick<MatcherDeps, 'cache' | 'cacheEvents'>) => {
  let read: { owner: Id | null; triggers: OwnTrigger[] } | null = null;
  cacheEvents.on('cache-changed', () => {
    read = null;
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
    read ??= {
      owner,
      triggers: readAll()
        .filter(({ id }) => id !== DEMO_ID)
        .map(({ key, prefix }) => ({ key, prefix })),
    };
    return read.triggers;
  };

  return {
    ownTriggers,
    /** Whoever has just read the whole library in short steps spares the next question a read of its own. */
    *learn(rows: readonly Resource[]): Steps<void> {
      const triggers: OwnTrigger[] = [];
      yield* inPieces(rows, ({ id, key, prefix }) => {
        if (id !== DEMO_ID) triggers.push({ key, prefix });
      });
      read = { owner: cache.getCurrentUserId(), triggers };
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
