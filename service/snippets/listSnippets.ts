import { breathe } from '../breathe.ts';
import { type Condition, type Listing, oneOf, searchThrough } from '../http/listRows.ts';
import { commaList, idList, isSet } from '../http/queryValues.ts';
import type { Query, SignedInCall } from '../http/route.ts';
import { createTurns } from '../http/turns.ts';
import { SNIPPET_COLUMNS, SNIPPETS, visibleTo } from './snippetStore.ts';

const scopeOf = (accountId: number, query: Query): Condition[] => {
  if (isSet(query.all)) return [];
  if (isSet(query.selfTeams)) return [['t.user_id = ? AND t.company_id IS NULL', accountId]];
  if (isSet(query.isShared)) return [['t.user_id <> ? AND t.company_id IS NULL', accountId]];
  if (query.companyId) return [['t.company_id IS NOT NULL']];
  return query.teamId ? [] : [['s.team_id IS NULL']];
};

const NAMES = ['s.name', "coalesce(s.prefix, '') || s.key"];

const listing = (accountId: number, query: Query): Listing => ({
  columns: SNIPPET_COLUMNS,
  from: SNIPPETS,
  id: 's.id',
  where: [
    [isSet(query.destroy_time) ? 's.destroy_time IS NOT NULL' : 's.destroy_time IS NULL'],
    visibleTo(accountId),
    ...scopeOf(accountId, query),
    ...(query.type ? [oneOf('s.type', commaList(query.type))] : []),
    ...(query.folderId ? [oneOf('f.id', idList(query.folderId))] : []),
    ...(query.teamId ? [oneOf('s.team_id', idList(query.teamId))] : []),
  ],
  search: NAMES,
  orderBy: {
    created_at: 's.created_at',
    updated_at: 's.updated_at',
    destroy_time: 's.destroy_time',
    name: 'fold(s.name)',
    key: 'fold(s.key)',
    type: 's.type',
    team_name: 'fold(t.name)',
    folder_name: 'fold(f.name)',
  },
});

const searches = createTurns({ atOnce: 1, waiting: 20 });

/** Among all snippets their texts are searched, too. */
export const searchedSnippets = async ({
  service,
  caller,
  query,
  hungUp,
}: SignedInCall): Promise<Listing> => {
  const list = listing(caller.accountId, query);
  const text = query.q?.trim();
  // Ten windows may ask at once, for pictures of ten megabytes each.
  await breathe();
  if (!text || !isSet(query.all)) return list;
  const search = [...NAMES, "iif(s.type = 'text', plain_text(s.value), s.value)"];
  return searches.run(caller.accountId, () => searchThrough(service.db, { ...list, search }, text, hungUp));
};

export const trashedSnippets = (accountId: number) => listing(accountId, { destroy_time: 'true' });
