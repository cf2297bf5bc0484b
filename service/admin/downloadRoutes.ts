/** Presses of the download buttons on a web site. That site is no part of this program: it fills the table. */
import { bare } from '../http/answer.ts';
import { type Condition, listRows } from '../http/listRows.ts';
import { admin, type Route } from '../http/route.ts';

import { type Service, timeText } from '../service.ts';

/** As the clock on this computer has it. */
const DAY = "date(created_at, 'localtime')";
const PLATFORM = "coalesce(platform, 'unknown')";
const LONGEST = 3650;

const countsBy = ({ db }: Service, column: string, [sql, ...values]: Condition) =>
  db.all(
    `SELECT ${column} AS value, count(*) AS clicks FROM downloads
     WHERE ${sql} AND ${column} IS NOT NULL GROUP BY value ORDER BY clicks DESC, value`,
    ...values,
  );

export const downloadRoutes: Route[] = [
  admin('GET /metrics/download', ({ service, query }) => {
    const { db } = service;
    const days = Math.min(Math.max(Math.trunc(Number(query.days)) || 28, 1), LONGEST);
    const period: Condition = [`${DAY} > date(?, 'localtime', ?)`, timeText(service.now()), `-${days} days`];
    const [sql, ...values] = period;
    return bare({
      byDay: db.all(
        `SELECT ${DAY} AS day, ${PLATFORM} AS platform, count(*) AS clicks FROM downloads
         WHERE ${sql} GROUP BY 1, 2 ORDER BY 1, 2`,
        ...values,
      ),
      total: db.value<number>(`SELECT count(*) FROM downloads WHERE ${sql}`, ...values),
      lifetime: db.value<number>('SELECT count(*) FROM downloads'),
      firstDay: db.value<string | null>(`SELECT min(${DAY}) FROM downloads`),
      byPlatform: countsBy(service, PLATFORM, period),
      byVersion: countsBy(service, 'version', period),
      byLocale: countsBy(service, 'locale', period),
      bySource: countsBy(service, 'source', period),
    });
  }),

  admin('GET /metrics/download/records', ({ service, query }) => {
    const where: Condition[] = [];
    if (query.day) where.push([`${DAY} = ?`, query.day]);
    if (query.platform) where.push([`${PLATFORM} = ?`, query.platform]);
    const columns = ['created_at', 'platform', 'os_version', 'source', 'version', 'locale'];
    const { rows, total } = listRows(
      service.db,
      {
        columns: `id, created_at, ${PLATFORM} AS platform, os_version, source, version, locale`,
        from: 'downloads',
        id: 'id',
        where,
        orderBy: Object.fromEntries(columns.map((column) => [column, column])),
      },
      { ...query, orderBy: query.sort, orderDirection: query.direction },
    );
    return bare({ rows: [...rows], total });
  }),
];
