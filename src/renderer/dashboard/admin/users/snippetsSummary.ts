/** What administrators may know of a user's own snippets: numbers, never a trigger, a name or a text. */
type Counts = Record<string, number>;

export interface ResourcesMetaSummary {
  count: number;
  byType: Counts;
  byPrefix: Counts;
  lastCreatedAt: string | null;
  lastUpdatedAt: string | null;
}

interface SnippetMeta {
  type?: string | null;
  prefix?: string | null;
  createdAt?: string | null;
  updatedAt?: string | null;
}

export interface MetaPayload extends Partial<ResourcesMetaSummary> {
  resources?: SnippetMeta[];
  successCount?: number;
  errorCount?: number;
  demoCount?: number;
  firstRealExpansionAt?: string | null;
  starterPack?: string | null;
}

const groupOf = (prefix: string): string => {
  if (!prefix) return 'none';
  return prefix.length <= 2 && !/[\p{L}\p{N}]/u.test(prefix) ? prefix : 'other';
};

const countBy = (names: readonly string[]): Counts => {
  const counts = new Map<string, number>();
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1);
  return Object.fromEntries(counts);
};

const latestOf = (times: readonly (string | null | undefined)[]): string | null =>
  times.reduce<string | null>(
    (latest, time) => (time && (!latest || Date.parse(time) > Date.parse(latest)) ? time : latest),
    null,
  );

/** The service counts; an older one sent the list. */
export const summaryFromPayload = (payload: MetaPayload | null | undefined): ResourcesMetaSummary => {
  const { count, byType, byPrefix, lastCreatedAt, lastUpdatedAt, resources } = payload ?? {};
  if (byType || byPrefix) {
    return {
      count: Number(count) || 0,
      byType: byType ?? {},
      byPrefix: byPrefix ?? {},
      lastCreatedAt: lastCreatedAt || null,
      lastUpdatedAt: lastUpdatedAt || null,
    };
  }
  const list = Array.isArray(resources) ? resources : [];
  return {
    count: Number.isFinite(count) ? Number(count) : list.length,
    byType: countBy(list.map(({ type }) => type || 'unknown')),
    byPrefix: countBy(list.map(({ prefix }) => groupOf(prefix ?? ''))),
    lastCreatedAt: latestOf(list.map(({ createdAt }) => createdAt)),
    lastUpdatedAt: latestOf(list.map(({ updatedAt }) => updatedAt)),
  };
};

export const mostFirst = (counts: Counts): [name: string, count: number][] =>
  Object.entries(counts).sort(([, one], [, other]) => other - one);
