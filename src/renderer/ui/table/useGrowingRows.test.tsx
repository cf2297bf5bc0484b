// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import { useGrowingRows } from './useGrowingRows.ts';

interface Row {
  id: number;
}

/** The end of the list comes into sight; null while nobody looks for it. */
let seeEnd: (() => void) | null;
beforeEach(() => {
  seeEnd = null;
  vi.stubGlobal('IntersectionObserver', function observer(see: (entries: object[]) => void) {
    return {
      observe: () => {
        seeEnd = () => see([{ isIntersecting: true }]);
      },
      disconnect: () => {
        seeEnd = null;
      },
    };
  });
});
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

const reply = (ids: number[], total: number) =>
  ({
    data: { data: ids.map((id) => ({ id })) },
    headers: { 'x-total-count': String(total) },
  }) as unknown as Reply<Wrapped<Row[]>>;

type Load = Parameters<typeof useGrowingRows<Row>>[0];
const List = ({ load }: { load: Load }) => {
  const { rows, endRef, refresh } = useGrowingRows<Row>(load);
  return (
    <>
      <button type="button" onClick={() => void refresh()} />
      <output>{rows.map(({ id }) => id).join(' ')}</output>
      <div ref={endRef} />
    </>
  );
};

const open = (answers: (ReturnType<typeof reply> | undefined)[]) => {
  const pages: number[] = [];
  const load = async (page: number) => {
    pages.push(page);
    return answers.shift();
  };
  render(<List load={load} />);
  return pages;
};
const shown = () => screen.getByRole('status').textContent;
const scroll = () =>
  act(async () => {
    window.dispatchEvent(new Event('scroll'));
  });
const reachEnd = () => act(async () => seeEnd?.());

test('a page that failed is asked for again, and not before the user scrolls', async () => {
  const pages = open([reply([1, 2], 4), undefined, reply([2, 3], 4), reply([], 4)]);
  await act(async () => {});
  await reachEnd();
  expect(pages).toEqual([0, 1]);
  expect(seeEnd).toBeNull();
  await scroll();
  await reachEnd();
  // Somebody new has moved the rows by one.
  expect([pages, shown()]).toEqual([[0, 1, 1], '1 2 3']);
  await reachEnd();
  // Nothing more comes, whatever was counted.
  expect([pages.length, seeEnd]).toEqual([4, null]);
});

test('all pages that are there come anew, and a failure takes none of them away', async () => {
  const pages = open([reply([1, 2], 4), reply([3, 4], 4), reply([2], 3), reply([3, 5], 3), undefined]);
  await act(async () => {});
  await reachEnd();
  const refresh = () => act(async () => screen.getByRole('button').click());
  await refresh();
  expect([pages, shown()]).toEqual([[0, 1, 0, 1], '2 3 5']);
  await refresh();
  expect(shown()).toBe('2 3 5');
});
