import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  type ChooserRow,
  createSnippetSearch,
  type SnippetPage,
  type SnippetSource,
} from './snippetSearch.ts';

const row = (id: number): ChooserRow => ({ id, key: `k${id}`, name: `${id}`, value: '', type: 'text' });
const rows = (...ids: number[]) => ids.map(row);

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const settled = () => vi.advanceTimersByTimeAsync(0);

/** A service whose answers are given by hand, and this computer's rows by text. */
const open = (here: Record<string, ChooserRow[]>, options: Partial<SnippetSource> = {}) => {
  const asked: { text: string; page: number; answer(page?: SnippetPage): Promise<unknown> }[] = [];
  const search = createSnippetSearch({
    local: async (text) => here[text] ?? [],
    page: (text, page) =>
      new Promise((resolve) => {
        asked.push({
          text,
          page,
          answer(found) {
            resolve(found);
            return settled();
          },
        });
      }),
    ...options,
  });
  const ids = () => search.state().rows.map(({ id }) => id);
  const texts = () => asked.map(({ text, page }) => `${text}:${page}`);
  return { search, asked, ids, texts };
};

test('rows of this computer show at each key, and the service is asked only without any', async () => {
  const { search, texts, ids, asked } = open({ a: rows(1, 2), ab: rows(2) }, { localSuffices: true });
  search.search('a');
  await settled();
  expect(ids()).toEqual([1, 2]);
  search.search('ab');
  await vi.advanceTimersByTimeAsync(1000);
  expect([ids(), texts()]).toEqual([[2], []]);
  search.search('abc');
  await vi.advanceTimersByTimeAsync(599);
  expect([ids(), texts()]).toEqual([[], []]);
  await vi.advanceTimersByTimeAsync(1);
  await asked[0]?.answer({ rows: rows(7), total: 1 });
  expect([ids(), texts()]).toEqual([[7], ['abc:0']]);
});

test('Enter takes a row of what the field says now, or none', async () => {
  const { search, asked } = open({ a: rows(1) }, { localSuffices: true });
  search.search('a');
  await settled();
  search.search('b');
  const chosen = search.chosen();
  await settled();
  // At once, not after the pause in the typing.
  await asked[0]?.answer({ rows: rows(5), total: 1 });
  expect(await chosen).toEqual(row(5));

  search.search('c');
  const overtaken = search.chosen();
  await settled();
  search.search('a');
  await asked[1]?.answer({ rows: rows(6), total: 1 });
  expect(await overtaken).toBeUndefined();
  expect(await search.chosen()).toEqual(row(1));
});

test('an answer to an older text is dropped, and the present one is asked for', async () => {
  const { search, asked, texts, ids } = open({});
  search.search('a');
  await vi.advanceTimersByTimeAsync(600);
  search.search('');
  await asked[0]?.answer({ rows: rows(1), total: 1 });
  expect([ids(), texts()]).toEqual([[], ['a:0', ':0']]);
  await asked[1]?.answer({ rows: rows(2), total: 1 });
  expect([ids(), search.state().loading]).toEqual([[2], false]);
});

test('further pages follow while the list is scrolled, one at a time', async () => {
  const { search, asked, texts, ids } = open({});
  search.search('');
  search.more();
  await asked[0]?.answer({ rows: rows(1, 2), total: 4 });
  search.more();
  search.more();
  await asked[1]?.answer({ rows: rows(2, 3, 4), total: 4 });
  search.more();
  expect([ids(), texts()]).toEqual([
    [1, 2, 3, 4],
    [':0', ':1'],
  ]);
});

test('with the service away the list is what this computer holds', async () => {
  const { search, asked, ids } = open({ '': rows(8, 9) }, { localSuffices: true });
  search.search('');
  await asked[0]?.answer(undefined);
  expect(ids()).toEqual([8, 9]);
  search.search('nothing');
  await vi.advanceTimersByTimeAsync(600);
  await asked[1]?.answer(undefined);
  expect([ids(), search.state().loading, await search.chosen()]).toEqual([[], false, undefined]);
});

test('a slow service keeps nothing from the list, and its late answer moves nothing', async () => {
  const { search, asked, ids } = open({ '': rows(8, 9) }, { localSuffices: true });
  search.search('');
  const chosen = search.chosen();
  await vi.advanceTimersByTimeAsync(999);
  expect(ids()).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect([ids(), await chosen]).toEqual([[8, 9], row(8)]);
  await asked[0]?.answer({ rows: rows(1, 2, 3), total: 3 });
  expect([ids(), search.state().loading]).toEqual([[8, 9], false]);
});

test("the highlighted snippet stays so when the service's order differs", async () => {
  const { search, asked, ids } = open({ a: rows(1, 2) });
  search.search('a');
  await settled();
  search.select(1);
  search.select(2);
  await vi.advanceTimersByTimeAsync(600);
  await asked[0]?.answer({ rows: rows(3, 2, 1), total: 3 });
  expect([ids(), search.state().selected]).toEqual([[3, 2, 1], 1]);
  expect(await search.chosen()).toEqual(row(2));
});

test('a reset forgets the text, and what was on its way for it', async () => {
  const { search, asked, ids } = open({});
  search.search('a');
  await vi.advanceTimersByTimeAsync(600);
  search.reset();
  search.search('');
  await asked[0]?.answer({ rows: rows(1), total: 1 });
  await asked[1]?.answer({ rows: rows(2), total: 1 });
  expect([search.state().text, ids()]).toEqual(['', [2]]);
});
