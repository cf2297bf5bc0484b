import { expect, test } from 'vitest';
import { type UsageState, usageAnalyticsReducer } from '#renderer/dashboard/data/usageAnalyticsReducer.ts';
import {
  compareUsageRows,
  mergeUsageRows,
  type UsageRow,
  usageCursorFor,
} from '#renderer/dashboard/data/usageRows.ts';

const at = (id: number, minute: number, more: Partial<UsageRow> = {}): UsageRow => ({
  id,
  created_at: `2026-05-01T10:${String(minute).padStart(2, '0')}:00Z`,
  ...more,
});
const ids = (rows: UsageRow[]) => rows.map(({ id }) => id);

test('news take their places between the rows that the user is looking at', () => {
  const held = [at(5, 50), at(3, 30), at(1, 10)];
  const news = [at(7, 55), at(6, 55), at(3, 30, { status: 'failed' }), at(2, 20)];
  const merged = mergeUsageRows(held, news, { mode: 'merge' });
  expect(ids(merged)).toEqual([7, 6, 5, 3, 2, 1]);
  expect(merged[3]!.status).toBe('failed');
  expect(ids(mergeUsageRows([...held].reverse(), news, { mode: 'merge', sortOrder: 'asc' }))).toEqual([
    1, 2, 3, 5, 6, 7,
  ]);
  expect(mergeUsageRows(held, [at(1, 10)])).toBe(held);
  expect(ids(mergeUsageRows(held, [at(9, 1), at(9, 1)], { mode: 'reset' }))).toEqual([9]);
  expect(compareUsageRows(at(12, 1), at(7, 1))).toBeLessThan(0);
});

test.each([
  [at(42, 0), '2026-05-01T10:00:00.000Z|42'],
  [{ id: '42', createdAt: '2026-05-01T12:00:00+02:00' }, '2026-05-01T10:00:00.000Z|42'],
  [at(0, 0), null],
  [at(1.5, 0), null],
  [at(2 ** 53, 0), null],
  [{ id: 1, created_at: 'soon' }, null],
  [undefined, null],
])('the list goes on after %j at %s', (row, cursor) => {
  expect(usageCursorFor(row)).toBe(cursor);
});

const reduce = (state: UsageState | undefined, type: string, payload: object) =>
  usageAnalyticsReducer(state, { type, payload });
const page = (data: UsageRow[], more: object = {}) => ({
  loader: false,
  data,
  pagination: { keyset: true, hasMore: true },
  totalCount: '9',
  generation: 1,
  ...more,
});

test('an answer for an earlier list changes nothing, and a refresh is neither seen loading nor failing', () => {
  const empty = reduce(undefined, 'CLEAR_USAGE_DATA', { generation: 1 });
  const loading = reduce(empty, 'GET_USER_USAGE_REQUEST', { loader: true, generation: 1, reset: true });
  expect(loading.loader).toBe(true);
  expect(reduce(loading, 'GET_USER_USAGE_SUCCESS', page([at(1, 1)], { generation: 0 }))).toBe(loading);
  const shown = reduce(loading, 'GET_USER_USAGE_SUCCESS', page([at(1, 1)], { reset: true }));
  expect(shown).toMatchObject({ loader: false, keyset: true, hasMore: true, totalCount: '9' });

  const merge = { mode: 'merge', generation: 1 };
  expect(reduce(shown, 'GET_USER_USAGE_REQUEST', { ...merge, loader: true })).toBe(shown);
  expect(reduce(shown, 'GET_USER_USAGE_ERROR', { ...merge, loader: false })).toBe(shown);
  const last = { ...merge, pagination: { keyset: true, hasMore: false }, totalCount: 0 };
  const merged = reduce(shown, 'GET_USER_USAGE_SUCCESS', page([at(2, 2)], last));
  expect(merged).toMatchObject({ hasMore: true, totalCount: '9' });
  expect(ids(merged.data)).toEqual([2, 1]);
  expect(reduce(merged, 'DELETE_USER_USAGE_SUCCESS', { deletedId: 2 })).toMatchObject({ totalCount: 8 });
  expect(reduce(merged, 'GET_USER_USAGE_ERROR', { loader: false })).toMatchObject({ error: true });
});
