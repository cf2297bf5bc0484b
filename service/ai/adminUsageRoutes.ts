/** All runs and all that failed, for administrators. */
import { pageOf } from '../http/answer.ts';
import { type Condition, listRows } from '../http/listRows.ts';
import { isSet, pathId } from '../http/queryValues.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { admin, type Query, type Route } from '../http/route.ts';
import type { Service } from '../service.ts';
import { between, type UsageRow, usageRecord } from './usageRecord.ts';

interface ErrorRow {
  id: number;
  created_at: string;
  updated_at: string;
}

const contains = (column: string, text: string | undefined): Condition[] =>
  text ? [[`instr(fold(${column}), fold(?))`, text]] : [];
const equals = (column: string, value: string | undefined): Condition[] =>
  value ? [[`${column} = ?`, value]] : [];

/** These lists name their order in another way than the others do. */
const ordered = (query: Query, by: string | undefined): Query => ({
  ...query,
  orderBy: by,
  orderDirection: query.sortOrder,
});

const listErrors = ({ db }: Service, query: Query, userId = query.userId) =>
  pageOf(
    listRows<ErrorRow>(
      db,
      {
        columns: 'ai_errors.*, email',
        from: 'ai_errors JOIN accounts ON accounts.id = user_id',
        id: 'ai_errors.id',
        where: [
          ...equals('user_id', userId),
          ...contains('code', query.code),
          ...contains('email', query.email),
        ],
        search: ['message'],
        orderBy: {
          id: 'ai_errors.id',
          created_at: 'ai_errors.created_at',
          user_id: 'user_id',
          email: 'email',
          message: 'message',
          code: 'code',
        },
      },
      ordered(query, query.sortBy),
    ),
    (row) => ({ ...row, ...recordTimes(row) }),
  );

/** Commands of the moment count as a feature of their own here. */
const FEATURE = `iif(command_source = 'enhance', 'ai_enhance', feature_type)`;

const SORTABLE = [
  ...[
    'user_id',
    'duration_seconds',
    'transcription_model',
    'language',
    'client_app_version',
    'billing_owner',
  ],
  ...['ai_speech_credits_consumed', 'ai_credits_consumed', 'remaining_credits_at_time', 'word_count'],
];

const listUsage = ({ db }: Service, query: Query) => {
  const page = listRows<UsageRow>(
    db,
    {
      columns: `ai_usage.*, ${FEATURE} AS feature_type, email AS user_email, full_name AS user_name,
        ai_credits AS user_ai_credits_now, ai_speech_credits AS user_ai_speech_credits_now`,
      from: 'ai_usage JOIN accounts ON accounts.id = user_id',
      id: 'ai_usage.id',
      where: [
        ...equals('user_id', query.targetUserId),
        ...equals(FEATURE, query.feature),
        ...(isSet(query.unconfirmedOnly) ? [['NOT is_active'] as const] : []),
        ...between(query, `ai_usage.${query.dateFilterType === 'updated_at' ? 'updated_at' : 'created_at'}`),
      ],
      orderBy: {
        ...Object.fromEntries(SORTABLE.map((column) => [column, column])),
        id: 'ai_usage.id',
        feature_type: FEATURE,
        created_at: 'ai_usage.created_at',
        updated_at: 'ai_usage.updated_at',
      },
      firstPage: 1,
    },
    ordered(query, query.sortField),
  );
  return pageOf(page, usageRecord, { totalCount: page.total });
};

export const adminUsageRoutes: Route[] = [
  admin('GET /secured/admin/ai-usage', ({ service, query }) => listUsage(service, query)),
  admin('GET /secured/admin/ai-errors', ({ service, query }) => listErrors(service, query)),
  admin('GET /secured/admin/ai-errors/by-user/:id', ({ service, query, params }) =>
    listErrors(service, query, String(pathId(params.id))),
  ),
  admin('DELETE /secured/admin/ai-errors/:id', ({ service, params }) => {
    const id = pathId(params.id);
    service.db.change('DELETE FROM ai_errors WHERE id = ?', id);
    return { id };
  }),
];
