// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import type { TableQuery } from './tableQuery.ts';
import { useServerTable } from './useServerTable.ts';

afterEach(cleanup);

type Answer = Reply<Wrapped<string[]>> | undefined;
const reply = (rows: string[], total: number): Answer =>
  ({ data: { data: rows }, headers: { 'x-total-count': String(total) } }) as unknown as Answer;

/** A table whose loads the test answers one by one. */
const open = () => {
  const loads: { query: TableQuery; answer(with_: Answer): Promise<void> }[] = [];
  const { result } = renderHook(() =>
    useServerTable<string>({
      first: { orderBy: 'name', orderDirection: 'asc' },
      load: (query) =>
        new Promise((resolve) => {
          loads.push({ query, answer: (with_) => act(async () => resolve(with_)) });
        }),
    }),
  );
  return { loads, table: () => result.current.table, reload: () => act(() => void result.current.reload()) };
};

it('only the answer to the latest query counts, and the old rows stay until then', async () => {
  const { loads, table } = open();
  await loads[0]!.answer(reply(['old'], 1));
  act(() => table().onQuery({ q: 'a' }));
  act(() => table().onQuery({ q: 'ab' }));
  await loads[1]!.answer(reply(['a'], 1));
  expect(table()).toMatchObject({ rows: ['old'], loading: true });
  await loads[2]!.answer(reply(['ab'], 1));
  expect(table()).toMatchObject({ rows: ['ab'], loading: false });
});

it.each([
  ['of which the last one is gone', 20, 1],
  ['while the total is still the old one', 21, 1],
  ['of which none is left', 0, 0],
])('an empty third page gives way to one with rows, %s', async (_, total, page) => {
  const { loads, table } = open();
  await loads[0]!.answer(reply(['first'], 21));
  act(() => table().onQuery({ page: 2 }));
  await loads[1]!.answer(reply([], total));
  expect(loads[2]!.query.page).toBe(page);
  await loads[2]!.answer(reply(['there'], total));
  expect(table()).toMatchObject({ rows: ['there'], loading: false });
});

it('a search that fails shows no rows of the one before', async () => {
  const { loads, table } = open();
  await loads[0]!.answer(reply(['old'], 1));
  act(() => table().onQuery({ q: 'a' }));
  await loads[1]!.answer(undefined);
  expect(table()).toMatchObject({ rows: [], onRetry: expect.any(Function) });
});

it('a failed load keeps the rows and offers another try', async () => {
  const { loads, table, reload } = open();
  await loads[0]!.answer(reply(['kept'], 1));
  reload();
  await loads[1]!.answer(undefined);
  expect(table()).toMatchObject({ rows: ['kept'], loading: false });
  act(() => table().onRetry!());
  await loads[2]!.answer(reply(['new'], 1));
  expect(table()).toMatchObject({ rows: ['new'], onRetry: undefined });
});
