/** The library as its screen lists it, for when the server can't be asked. */
import type { CachedListQuery } from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import type { CacheFile } from './cacheFile.ts';
import type { ResourceRow } from './resourceRow.ts';

const WHOSE = {
  own: 'team_id IS NULL AND company_id IS NULL',
  teams: 'team_id IS NOT NULL AND company_id IS NULL',
  company: 'company_id IS NOT NULL',
};

/** Ids rise with the time of creation, and are read without the texts. */
const ORDERS = new Map([
  ['updated_at', 'updated_at'],
  ['name', 'name COLLATE NOCASE'],
  ['key', 'key COLLATE NOCASE'],
  ['type', 'type'],
  ['team_name', 'team_name COLLATE NOCASE'],
]);

const MOST = 1600;

const like = (typed: string) => `%${typed.replace(/[\\%_]/g, '\\$&')}%`;

export const listingOf =
  ({ db, columns }: CacheFile) =>
  (query: CachedListQuery): { rows: ResourceRow[]; total: number } => {
    const where = [`id <> ${DEMO_ID}`, Object.hasOwn(WHOSE, query.whose) ? WHOSE[query.whose] : WHOSE.own];
    const values: (string | number)[] = [];
    const narrow = (condition: string, ...wanted: (string | number)[]) => {
      where.push(condition);
      values.push(...wanted);
    };
    if (query.teamId) narrow('team_id = ?', query.teamId);
    if (query.type) narrow('type IN (SELECT value FROM json_each(?))', JSON.stringify(query.type.split(',')));
    const typed = query.q?.trim();
    if (typed)
      narrow(
        "(name LIKE ? ESCAPE '\\' OR coalesce(prefix, '') || key LIKE ? ESCAPE '\\')",
        like(typed),
        like(typed),
      );
    const direction = query.orderDirection === 'asc' ? 'ASC' : 'DESC';
    const order = ORDERS.get(query.orderBy ?? '');
    const from = `FROM resources WHERE ${where.join(' AND ')}`;
    const pageSize = Math.min(query.pageSize, MOST);
    return {
      total:
        db
          .prepare<unknown[], number>(`SELECT count(*) ${from}`)
          .pluck()
          .get(...values) ?? 0,
      rows: db
        .prepare<unknown[], ResourceRow>(
          `SELECT ${columns.join(', ')} ${from}
           ORDER BY ${order ? `${order} ${direction}, ` : ''}id ${direction} LIMIT ? OFFSET ?`,
        )
        .all(...values, pageSize, query.page * pageSize),
    };
  };
