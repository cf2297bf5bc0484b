import { bare, pageOf } from '../http/answer.ts';
import { listRows } from '../http/listRows.ts';
import { pathId } from '../http/queryValues.ts';
import { admin, type Route } from '../http/route.ts';
import type { Service } from '../service.ts';

interface ChurnRow {
  id: number;
  had_expanded: number;
  created_at: string;
}

const executions = ({ db }: Service, accounts: string) =>
  db.one(
    `SELECT coalesce(sum(resources_success), 0) AS totalResourcesSuccess,
      coalesce(sum(resources_error), 0) AS totalResourcesError
      FROM statistics JOIN accounts ON accounts.id = account_id WHERE ${accounts}`,
  );

/** The figures behind the administrators' screens. Nothing here comes from a web site: there is none. */
export const reportRoutes: Route[] = [
  admin('GET /secured/admin/churn-reasons', ({ service, query }) =>
    pageOf(
      listRows<ChurnRow>(
        service.db,
        {
          columns: '*',
          from: 'churn_reasons',
          id: 'id',
          where: [],
          search: ['reason_code'],
          orderBy: {
            created_at: 'created_at',
            reason_code: 'reason_code',
            os_platform: 'os_platform',
            app_version: 'app_version',
            days_alive: 'days_alive',
            expansions: 'expansions',
            snippets: 'snippets',
          },
        },
        query,
      ),
      (row) => ({ ...row, had_expanded: Boolean(row.had_expanded) }),
    ),
  ),
  admin('DELETE /secured/admin/churn-reasons/:id', ({ service, params }) => {
    const id = pathId(params.id);
    service.db.change('DELETE FROM churn_reasons WHERE id = ?', id);
    return { id };
  }),

  admin('GET /secured/admin/execution-count', ({ service }) => ({
    personal: executions(service, 'company_id IS NULL'),
    company: executions(service, 'company_id IS NOT NULL'),
  })),

  admin('GET /secured/admin/onboarding-funnel', ({ service }) =>
    service.db.one(
      `SELECT count(*) AS totalUsers, coalesce(sum(done), 0) AS tutorialDone,
          coalesce(sum(expanded), 0) AS activated, coalesce(sum(done AND NOT expanded), 0) AS tutorialNeverExpanded
        FROM (SELECT json_extract(settings, '$.resourcesTutorial') AS done,
            coalesce(resources_success, 0) > 0 AS expanded
          FROM accounts LEFT JOIN statistics ON account_id = accounts.id)`,
    ),
  ),

  admin('GET /metrics/download', () =>
    bare({
      byDay: [],
      total: 0,
      lifetime: 0,
      firstDay: null,
      byPlatform: [],
      byVersion: [],
      byLocale: [],
      bySource: [],
    }),
  ),
  admin('GET /metrics/download/records', () => bare({ rows: [], total: 0 })),
];
