import type {
  AmbiguousResourceSet,
  CachedExecutionResource,
  ExecutedResourceEntry,
  Id,
  Resource,
} from '#shared/records.ts';
import { splitLeadingPrefix } from '#shared/snippet/triggerRules.ts';
import type { ExecutedAnswers } from './executedAnswers.ts';
import { resourceCache } from './resourceCache.ts';

/** Several snippets share the key: the user will choose. */
export const buildAmbiguousResult = (key: string, rows: Resource[]): AmbiguousResourceSet => ({
  ambiguous: true,
  key,
  resources: rows.map((row) => ({
    id: row.id,
    name: row.name,
    key: row.key,
    prefix: row.prefix,
    value: row.value,
    type: row.type,
    lastModified: row.updatedAt,
    team: Boolean(row.teamId || row.companyId),
    teamName: row.teamName || '-',
    theme: row.theme,
    language: row.language,
    tabSize: row.tabSize,
    variableChoices: row.variableChoices,
  })),
});

const executionForm = ({ id, key, value, type, updatedAt }: Resource): CachedExecutionResource => ({
  id,
  key,
  value,
  type,
  updatedAt,
});

/** The answer of a step that may fail without ending the look-up. */
const tried = <T>(step: () => T): T | null => {
  try {
    return step();
  } catch {
    return null;
  }
};

/** As typed: the key, or the whole trigger of a snippet that has a prefix. */
const rowsFor = (typed: string): Resource[] => {
  const { prefix, word } = splitLeadingPrefix(typed);
  const whole = prefix ? resourceCache.getResourcesByKey(word).filter((row) => row.prefix === prefix) : [];
  return whole.length > 0 ? whole : resourceCache.getResourcesByKey(typed);
};

/** `trigger` is the user id, a dot and the key. Asked before the server is. */
export const lookupForExecution = (
  answers: ExecutedAnswers,
  trigger: unknown,
): CachedExecutionResource | AmbiguousResourceSet | ExecutedResourceEntry | null => {
  if (typeof trigger !== 'string' || !trigger) return null;
  const dot = trigger.indexOf('.');
  if (dot < 0) return tried(() => answers.find(trigger));
  const key = trigger.slice(dot + 1);

  const demo = tried(() => resourceCache.getDemoResourceByKey(key));
  if (demo) return executionForm(demo);

  const rows = tried(() => rowsFor(key)) ?? [];
  if (rows.length > 1) return buildAmbiguousResult(key, rows);

  const answered = tried(() => answers.find(trigger));
  if (answered) return answered;

  const [row] = rows;
  if (!row) return null;
  // Only with its choices does the page take the row for complete and ask the server whether it is still new.
  return row.variableChoices
    ? { ...executionForm(row), variableChoices: row.variableChoices }
    : executionForm(row);
};

/** Asked when the server is out of reach; answers only from the asking user's own cache. */
export const lookupOffline = (request: {
  userId: Id;
  key: string;
}): CachedExecutionResource | AmbiguousResourceSet | null =>
  tried(() => {
    const { key, userId } = request;
    const owner = resourceCache.getCurrentUserId();
    if (typeof key !== 'string' || !key || owner === null || String(userId ?? '') !== String(owner)) {
      return null;
    }
    const lower = key.toLowerCase();
    const exact = rowsFor(key);
    const [used, rows] = exact.length > 0 || lower === key ? [key, exact] : [lower, rowsFor(lower)];
    if (rows.length > 1) return buildAmbiguousResult(used, rows);
    const [row] = rows;
    if (!row) return null;
    return { ...executionForm(row), lastModified: row.updatedAt, variableChoices: row.variableChoices };
  });
