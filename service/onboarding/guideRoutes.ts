import { z } from 'zod';
import { readBody } from '../http/readBody.ts';
import { type Route, user } from '../http/route.ts';
import { conflict, invalid } from '../problem.ts';
import type { Service } from '../service.ts';
import { readSnippets, type SnippetRow } from '../snippets/snippetStore.ts';

interface GuideRow {
  step: 'create' | 'try' | 'done';
  snippet_id: number | null;
  dismissed: number;
}

const guideOf = ({ db }: Service, accountId: number) =>
  db.one<GuideRow>('SELECT * FROM guides WHERE account_id = ?', accountId);

/** What the account wrote for a team that it has left is others' by now. */
const ownSnippet = (service: Service, accountId: number, id: number) => {
  const columns = 's.name, s.key, s.prefix, s.type, s.user_id, s.destroy_time';
  for (const row of readSnippets<SnippetRow>(service, accountId, [id], columns))
    if (row.user_id === accountId && !row.destroy_time)
      return { name: row.name, key: row.key, prefix: row.prefix, type: row.type };
  return undefined;
};

/** Whoever has written a snippet already needs no guide to the first one. */
const hasOwnSnippets = ({ db }: Service, accountId: number) =>
  db.one(
    'SELECT 1 FROM snippets WHERE user_id = ? AND destroy_time IS NULL AND NOT is_starter LIMIT 1',
    accountId,
  ) !== undefined;

const isEligible = (service: Service, accountId: number, guide: GuideRow | undefined): boolean =>
  guide ? guide.step !== 'done' && !guide.dismissed : !hasOwnSnippets(service, accountId);

const guideRecord = (service: Service, accountId: number) => {
  const guide = guideOf(service, accountId);
  const id = guide?.snippet_id;
  const snippet = id ? ownSnippet(service, accountId, id) : undefined;
  return {
    eligible: isEligible(service, accountId, guide),
    resource: snippet ? { id: String(id), ...snippet } : null,
    resourceMissing: Boolean(id) && !snippet,
    progress: guide
      ? {
          version: 1,
          step: guide.step,
          resourceId: id ? String(id) : null,
          dismissed: Boolean(guide.dismissed),
        }
      : null,
  };
};

const action = z.object({
  action: z.enum(['start', 'restart', 'saved', 'complete', 'dismiss']),
  resourceId: z.coerce.number().int().positive().optional(),
});

/** Where the guide stands after an action; a step that doesn't follow from the present one is refused. */
const nextGuide = (
  service: Service,
  accountId: number,
  { action: name, resourceId }: z.output<typeof action>,
): GuideRow => {
  const guide = guideOf(service, accountId) ?? { step: 'create', snippet_id: null, dismissed: 0 };
  switch (name) {
    case 'start':
    case 'restart':
      return { step: 'create', snippet_id: null, dismissed: 0 };
    case 'saved':
      if (guide.step === 'done') throw conflict('The guide is complete already.');
      if (!resourceId || !ownSnippet(service, accountId, resourceId))
        throw invalid('This snippet is not one of yours.');
      return { step: 'try', snippet_id: resourceId, dismissed: 0 };
    case 'complete':
      if (guide.step !== 'try' || guide.snippet_id !== resourceId)
        throw conflict('The guide does not wait for this snippet.');
      return { ...guide, step: 'done' };
    case 'dismiss':
      return { ...guide, dismissed: 1 };
  }
};

export const guideRoutes: Route[] = [
  user('GET /secured/onboarding-guide', ({ service, caller }) => guideRecord(service, caller.accountId)),
  user('PATCH /secured/onboarding-guide', ({ service, caller, body }) => {
    const { step, snippet_id, dismissed } = nextGuide(service, caller.accountId, readBody(action, body));
    service.db.change(
      'INSERT OR REPLACE INTO guides (account_id, step, snippet_id, dismissed) VALUES (?, ?, ?, ?)',
      caller.accountId,
      step,
      snippet_id,
      dismissed,
    );
    return guideRecord(service, caller.accountId);
  }),
];
