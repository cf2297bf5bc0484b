import { pageOf } from '../http/answer.ts';
import { listRows } from '../http/listRows.ts';
import { pathId } from '../http/queryValues.ts';
import { admin, type Route } from '../http/route.ts';
import type { Service } from '../service.ts';

interface ReportRow {
  id: number;
  created_at: string;
}

/** What people have left behind: administrators read it and throw it away. */
const reports = <Row extends ReportRow>(
  path: string,
  table: string,
  search: string[],
  sortable: string[],
  record: (row: Row) => object,
): Route[] => [
  admin(`GET ${path}`, ({ service, query }) =>
    pageOf(
      listRows<Row>(
        service.db,
        {
          columns: '*',
          from: table,
          id: 'id',
          where: [],
          search,
          orderBy: Object.fromEntries(['id', 'created_at', ...sortable].map((column) => [column, column])),
        },
        query,
      ),
      record,
    ),
  ),
  admin(`DELETE ${path}/:id`, ({ service, params }) => {
    const id = pathId(params.id);
    service.db.change(`DELETE FROM ${table} WHERE id = ?`, id);
    return { id };
  }),
];

const executions = ({ db }: Service, accounts: string) =>
  db.one(
    `SELECT coalesce(sum(resources_success), 0) AS totalResourcesSuccess,
      coalesce(sum(resources_error), 0) AS totalResourcesError
      FROM statistics JOIN accounts ON accounts.id = account_id WHERE ${accounts}`,
  );

/** The figures behind the administrators' screens. */
export const reportRoutes: Route[] = [
  ...reports<ReportRow & { had_expanded: number }>(
    '/secured/admin/churn-reasons',
    'churn_reasons',
    ['reason_code'],
    [
      ...['reason_code', 'reason_text', 'os_platform', 'app_version', 'days_alive', 'had_expanded'],
      ...['expansions', 'demo_expansions', 'snippets'],
    ],
    (row) => ({ ...row, had_expanded: Boolean(row.had_expanded) }),
  ),
  ...reports(
    '/secured/admin/uninstall-feedback',
    'uninstall_feedback',
    ['feedback_source', 'reason_codes', 'feedback_text', 'email'],
    [
      ...['feedback_source', 'rating', 'reason_codes', 'feedback_text', 'email'],
      ...['os_platform', 'app_version', 'locale'],
    ],
    (row) => row,
  ),

  admin('GET /secured/admin/execution-count', ({ service }) => ({
    personal: executions(service, 'company_id IS NULL'),
    company: executions(service, 'company_id IS NOT NULL'),
  })),

  admin('GET /secured/admin/onboarding-funnel', ({ service }) =>
    service.db.one(
      `SELECT count(*) AS totalUsers, coalesce(sum(done), 0) AS tutorialDone,
          coalesce(sum(expanded), 0) AS activated, coalesce(sum(done AND NOT expanded), 0) AS tutorialNeverExpanded
        FROM (SELECT json_extract(settings, '$.resourcesTutorial') AS done,
            -- The tutorial's own expansions say nothing about use.
            coalesce(resources_success, 0) > coalesce(json_extract(triggers_state, '$.demoExpansions'), 0)
              AS expanded
          FROM accounts LEFT JOIN statistics ON account_id = accounts.id)`,
    ),
  ),
];
