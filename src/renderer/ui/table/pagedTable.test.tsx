// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { PagedTable } from './PagedTable.tsx';
import { SearchField } from './SearchField.tsx';
import { sortAfter, type TableQuery, useTableQuery } from './tableQuery.ts';

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const byName = { orderBy: 'name', orderDirection: 'desc' } as const;

it('a new search, filter or sort starts on the first page; a new page keeps them', () => {
  const { result } = renderHook(() => useTableQuery({ ...byName, type: 'all' }));
  const change = (next: object) => act(() => result.current[1](next));
  change({ page: 3 });
  expect(result.current[0]).toMatchObject({ page: 3, type: 'all' });
  change({ type: 'code' });
  expect(result.current[0]).toMatchObject({ page: 0, type: 'code', ...byName });
});

let shown: TableQuery;

const Names = () => {
  const [query, setQuery] = useTableQuery(byName);
  shown = query;
  return (
    <PagedTable
      label="Names"
      columns={[{ field: 'name' }]}
      rows={[{ id: query.page, name: 'Ada' }]}
      total={25}
      loading={false}
      query={query}
      onQuery={setQuery}
      emptyTitle=""
    />
  );
};

it('the next page stays, and a new order begins on the first one', async () => {
  render(<Names />);
  const settled = () => act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  fireEvent.click(screen.getByRole('button', { name: /next page/ }));
  await settled();
  expect(shown).toMatchObject({ page: 1, ...byName });
  fireEvent.click(screen.getByRole('columnheader'));
  await settled();
  expect(shown).toMatchObject({ page: 0, orderDirection: 'asc' });
});

it.each([
  ['flips', { orderBy: 'key', orderDirection: 'desc' }],
  ['goes back', byName],
] as const)('a cleared sort %s', (cleared, sort) => {
  expect(sortAfter({ orderBy: 'key', orderDirection: 'asc' }, null, byName, cleared)).toEqual(sort);
});

it('searches when the typing pauses, or at Enter, and never twice', () => {
  vi.useFakeTimers();
  const onSearch = vi.fn();
  const draw = (value: string) => (
    <SearchField value={value} onSearch={onSearch} label="Search" delayMs={600} />
  );
  const { rerender } = render(draw(''));
  const field = screen.getByRole('searchbox');
  fireEvent.change(field, { target: { value: 'a' } });
  act(() => vi.advanceTimersByTime(500));
  fireEvent.change(field, { target: { value: 'ab' } });
  act(() => vi.advanceTimersByTime(500));
  expect(onSearch).not.toHaveBeenCalled();
  fireEvent.keyDown(field, { key: 'Enter' });
  rerender(draw('ab'));
  act(() => vi.advanceTimersByTime(1000));
  expect(onSearch.mock.calls).toEqual([['ab']]);
});
