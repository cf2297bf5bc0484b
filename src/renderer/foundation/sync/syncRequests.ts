/**
 * Gathers the many wishes for a sync: one pass at a time for each user, and at most one more behind it.
 * Everybody who joined a pass gets its result.
 */
import type { Id } from '#shared/records.ts';

const DELAY_MS = 500;

export interface SyncOptions {
  fullResync?: boolean;
  delayMs?: number;
  scope?: string;
}

interface Pass<Result> extends PromiseWithResolvers<Result | null> {
  fullResync: boolean;
  scope: string;
  timer?: ReturnType<typeof setTimeout>;
  /** What to do once this running pass has ended. */
  following?: PromiseWithResolvers<Result | null> & { fullResync: boolean };
  running: boolean;
}

const mergeScopes = (held: string, wished: string): string =>
  held === 'all' || wished === 'all' ? 'all' : held || wished || 'all';

export const createSyncRequests = <Result>(
  run: (userId: Id, fullResync: boolean, scope: string) => Promise<Result | null>,
) => {
  const passes = new Map<string, Pass<Result>>();

  const start = async (userId: Id, pass: Pass<Result>): Promise<void> => {
    pass.running = true;
    const result = await run(userId, pass.fullResync, pass.scope).catch(() => null);
    passes.delete(String(userId));
    pass.resolve(result);
    const { following, scope } = pass;
    if (following) following.resolve(requestSync(userId, { fullResync: following.fullResync, scope }));
  };

  const requestSync = (
    userId: Id | null | undefined,
    { fullResync = false, delayMs, scope = 'all' }: SyncOptions = {},
  ): Promise<Result | null> => {
    if (!userId) return Promise.resolve(null);
    const held = passes.get(String(userId));
    if (held?.running) {
      held.following ??= { ...Promise.withResolvers<Result | null>(), fullResync: false };
      held.following.fullResync ||= fullResync;
      held.scope = mergeScopes(held.scope, scope);
      return held.following.promise;
    }
    const pass: Pass<Result> = held ?? {
      ...Promise.withResolvers<Result | null>(),
      fullResync: false,
      scope,
      running: false,
    };
    passes.set(String(userId), pass);
    clearTimeout(pass.timer);
    pass.fullResync ||= fullResync;
    pass.scope = mergeScopes(pass.scope, scope);
    const delay = Number.isFinite(delayMs) ? delayMs : DELAY_MS;
    pass.timer = setTimeout(() => void start(userId, pass), delay);
    return pass.promise;
  };

  return requestSync;
};
