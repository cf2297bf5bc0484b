/** What a user's runs have cost, for the user to look through. */
import { requireCompanyAdministrator } from '../companies/companyAccess.ts';
import { Answer, bare } from '../http/answer.ts';
import { type Condition, joinConditions } from '../http/listRows.ts';
import { pathId } from '../http/queryValues.ts';
import { type Route, type SignedInCall, user } from '../http/route.ts';
import { notFound } from '../problem.ts';
import { asFiltered, usagePage } from './usageRecord.ts';

const MAX_ROWS = 200;

const numberWithin = (text: string | undefined, fallback: number, [least, most]: [number, number]) => {
  const value = Math.trunc(Number(text));
  return text && Number.isFinite(value) ? Math.min(Math.max(value, least), most) : fallback;
};

const sizeOf = (text: string | undefined, fallback: number) => numberWithin(text, fallback, [1, MAX_ROWS]);

const own = ({ caller }: SignedInCall): Condition => ['user_id = ?', caller.accountId];

const listOf = (
  call: SignedInCall,
  wanted: Parameters<typeof usagePage>[1],
  place: Record<string, unknown>,
) => {
  const { data, hasMore, total } = usagePage(call.service.db, wanted);
  const pagination = { total, ...place, hasMore, keyset: true };
  return new Answer(200, { data, pagination }, { 'x-total-count': String(total) });
};

export const usageRoutes: Route[] = [
  user('GET /secured/ai-usage/my-usage', (call) => {
    const { query } = call;
    const pageSize = sizeOf(query.pageSize, 20);
    const page = numberWithin(query.page, 1, [1, 1_000_000]);
    return listOf(
      call,
      {
        where: [own(call), ...asFiltered(query)],
        offset: (page - 1) * pageSize,
        pageSize,
        direction: query.sortOrder?.toUpperCase() === 'ASC' ? 'ASC' : 'DESC',
        cursor: query.cursor,
      },
      { page, pageSize },
    );
  }),

  user('GET /secured/ai-usage/my-stats', (call) => {
    const [sql, ...values] = joinConditions([own(call), ...asFiltered(call.query)]);
    return call.service.db.all(
      `SELECT count(*) AS session_count,
        coalesce(sum(ai_speech_credits_consumed), 0) AS total_speech_credits,
        coalesce(sum(ai_credits_consumed), 0) AS total_ai_credits
      FROM ai_usage WHERE ${sql}`,
      ...values,
    );
  }),

  user('GET /secured/ai-usage/company-usage', (call) => {
    const { service, caller, query } = call;
    const companyId = requireCompanyAdministrator(service, caller);
    const limit = sizeOf(query.limit, 50);
    const offset = numberWithin(query.offset, 0, [0, 1_000_000_000]);
    const where: Condition[] = [['company_id = ?', companyId], ...asFiltered({ feature: query.feature })];
    return listOf(
      call,
      { where, offset, pageSize: limit },
      { page: Math.floor(offset / limit) + 1, pageSize: limit },
    );
  }),

  user('DELETE /secured/ai-usage/my-usage/:id', ({ service, caller, params }) => {
    const id = pathId(params.id);
    if (!service.db.change('DELETE FROM ai_usage WHERE id = ? AND user_id = ?', id, caller.accountId))
      throw notFound();
    service.events.toAccounts([caller.accountId], 'analytics_updated', { id });
    return bare({ success: true });
  }),
];
