import { z } from 'zod';
import { describeError } from '#shared/describeError.ts';
import { created, pageOf } from '../http/answer.ts';
import { identify } from '../http/identify.ts';
import { listRows } from '../http/listRows.ts';
import { idList, isSet, pathId } from '../http/queryValues.ts';
import { readBody } from '../http/readBody.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { admin, anyone, type Route } from '../http/route.ts';
import { timeText } from '../service.ts';

interface ErrorRow {
  id: number;
  user_id: number | null;
  value: string;
  created_at: string;
  updated_at: string;
}

/** Anybody may report, so older ones make room. */
const KEPT = 1000;

export const errorMessageRoutes: Route[] = [
  anyone('POST /error-messages', async (call) => {
    const { service, body } = call;
    const { value } = readBody(z.object({ value: z.record(z.string(), z.unknown()) }), body);
    const caller = await identify(call).catch(() => null);
    const now = timeText(service.now());
    const id = service.db.insert('error_messages', {
      user_id: caller?.accountId ?? null,
      value: JSON.stringify(describeError(value)),
      created_at: now,
      updated_at: now,
    });
    service.db.change('DELETE FROM error_messages WHERE id <= ?', id - KEPT);
    return created({ id });
  }),

  admin('GET /secured/admin/error-messages', ({ service, query }) =>
    pageOf(
      listRows<ErrorRow>(
        service.db,
        {
          columns: '*',
          from: 'error_messages',
          id: 'id',
          where: [],
          search: ['value'],
          orderBy: { created_at: 'created_at', updated_at: 'updated_at', user_id: 'user_id' },
        },
        query,
      ),
      (row) => ({ id: row.id, user_id: row.user_id, value: JSON.parse(row.value), ...recordTimes(row) }),
    ),
  ),

  admin('DELETE /secured/admin/error-messages/:id', ({ service, params }) => {
    const id = pathId(params.id);
    service.db.change('DELETE FROM error_messages WHERE id = ?', id);
    return { id };
  }),

  admin('DELETE /secured/admin/error-messages', ({ service, query }) => ({
    deleted: isSet(query.clearAll)
      ? service.db.change('DELETE FROM error_messages')
      : service.db.change(
          'DELETE FROM error_messages WHERE id IN (SELECT value FROM json_each(?))',
          JSON.stringify(idList(query.ids)),
        ),
  })),
];
