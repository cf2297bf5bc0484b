import { administersCompany } from '../companies/companyAccess.ts';
import { type Condition, readRows } from '../http/listRows.ts';
import { recordTimes } from '../http/recordTimes.ts';
import type { Versioned } from '../http/versions.ts';
import { forbidden, notFound } from '../problem.ts';
import type { Service } from '../service.ts';
import type { SnippetType } from './snippetFields.ts';

export interface SnippetRow extends Versioned {
  id: number;
  user_id: number;
  team_id: number | null;
  team_name: string | null;
  team_leader: number | null;
  company_id: number | null;
  folder_id: number | null;
  folder_name: string | null;
  key: string;
  prefix: string | null;
  name: string;
  value: string;
  type: SnippetType;
  theme: string | null;
  language: string | null;
  tab_size: number | null;
  terminal_type: string | null;
  variable_choices: string | null;
  is_starter: number;
  created_at: string;
  destroy_time: string | null;
  stamp: number;
}

/** Enough to find out who may do what with it. What it says may be long, and stands last in the table. */
export type SnippetHead = Pick<
  SnippetRow,
  'id' | 'user_id' | 'team_id' | 'team_leader' | 'company_id' | 'folder_id' | 'destroy_time'
>;

export const SNIPPETS = `snippets s LEFT JOIN teams t ON t.id = s.team_id LEFT JOIN folders f ON f.id = s.folder_id AND f.destroy_time IS NULL`;
export const SNIPPET_COLUMNS =
  's.*, t.name AS team_name, t.user_id AS team_leader, t.company_id AS company_id, f.name AS folder_name';

export const HEAD_COLUMNS = `s.id, s.user_id, s.team_id, s.folder_id, s.destroy_time,
  t.user_id AS team_leader, t.company_id AS company_id`;

/** The one rule of who sees a snippet: its owner, or everybody in its team. */
export const visibleTo = (accountId: number): Condition => [
  `s.team_id IS NULL AND s.user_id = ?
    OR s.team_id IN (SELECT team_id FROM team_access WHERE account_id = ?)`,
  accountId,
  accountId,
];

export const snippetRecord = (row: SnippetRow) => ({
  id: row.id,
  key: row.key,
  prefix: row.prefix,
  name: row.name,
  value: row.value,
  type: row.type,
  user_id: row.user_id,
  teamId: row.team_id,
  companyId: row.company_id,
  teamName: row.team_name,
  theme: row.theme,
  language: row.language,
  tabSize: row.tab_size,
  terminal_type: row.terminal_type,
  aliases: null,
  variableChoices: row.variable_choices ? JSON.parse(row.variable_choices) : null,
  resource_folders_ids: row.folder_name === null || !row.folder_id ? null : [row.folder_id],
  folder_name: row.folder_name,
  ...recordTimes(row),
  destroyTime: row.destroy_time,
});

/** One after the other, as far as the account sees them. */
export const readSnippets = <Row extends object = SnippetRow>(
  { db }: Service,
  accountId: number,
  ids: readonly number[],
  columns = SNIPPET_COLUMNS,
): Iterable<Row> =>
  readRows<Row>(db, { columns, from: SNIPPETS, id: 's.id', where: [visibleTo(accountId)] }, ids);

const find = <Row extends object>(service: Service, accountId: number, id: number, columns: string): Row => {
  for (const row of readSnippets<Row>(service, accountId, [id], columns)) return row;
  throw notFound('This snippet no longer exists.');
};

export const findSnippet = (service: Service, accountId: number, id: number): SnippetRow =>
  find(service, accountId, id, SNIPPET_COLUMNS);
export const findHead = (service: Service, accountId: number, id: number): SnippetHead =>
  find(service, accountId, id, HEAD_COLUMNS);

/** A team's snippets are changed by their author, the team's leader and the company's administrator. */
const requireOwn = <Row extends SnippetHead>(service: Service, accountId: number, row: Row): Row => {
  if (
    row.user_id === accountId ||
    row.team_leader === accountId ||
    administersCompany(service, accountId, row.company_id)
  )
    return row;
  throw forbidden("Only the author and the team's leader can change this snippet.");
};
export const findOwnSnippet = (service: Service, accountId: number, id: number): SnippetRow =>
  requireOwn(service, accountId, findSnippet(service, accountId, id));
export const findOwnHead = (service: Service, accountId: number, id: number): SnippetHead =>
  requireOwn(service, accountId, findHead(service, accountId, id));

/** Everybody who sees the snippet. */
export const watchersOf = (
  { db }: Service,
  { user_id, team_id }: Pick<SnippetRow, 'user_id' | 'team_id'>,
): number[] =>
  team_id
    ? db
        .all<{ account_id: number }>('SELECT account_id FROM team_access WHERE team_id = ?', team_id)
        .map(({ account_id }) => account_id)
    : [user_id];

export const announceChange = (service: Service, watchers: Iterable<number>): void =>
  service.db.afterCommit(() =>
    service.events.toAccounts(watchers, 'resource_changed', { requiresFullSnapshot: false }),
  );

/** Notes for each watcher that the snippets are gone, so that their next delta says so. */
export const recordLoss = (
  service: Service,
  watchers: readonly number[],
  snippetIds: readonly number[],
): void => {
  const stamp = service.stamp();
  for (const accountId of watchers)
    service.db.change(
      `INSERT INTO losses (account_id, snippet_id, stamp) SELECT ?, value, ? FROM json_each(?) WHERE true
        ON CONFLICT DO UPDATE SET stamp = excluded.stamp`,
      accountId,
      stamp,
      JSON.stringify(snippetIds),
    );
  service.db.afterCommit(() =>
    service.events.toAccounts(watchers, 'resource_deleted', { requiresFullSnapshot: false }),
  );
};
