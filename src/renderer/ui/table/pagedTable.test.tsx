// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { SearchField } from './SearchField.tsx';
import { sortAfter, useTableQuery } from './tableQuery.ts';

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
