// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { ChangeEvent } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BasicAutocomplete } from './BasicAutocomplete.tsx';
import { DebouncedAutocomplete } from './DebouncedAutocomplete.tsx';
import { labelOf } from './OptionPicker.tsx';
import useLoadMoreSentinel from './useLoadMoreSentinel.ts';

/** Each observed element, and how to bring it into sight. */
let watched: Map<Element, () => void>;

beforeEach(() => {
  watched = new Map();
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      #notify: (entries: { isIntersecting: boolean }[]) => void;
      constructor(notify: (entries: { isIntersecting: boolean }[]) => void) {
        this.#notify = notify;
      }
      observe(element: Element) {
        watched.set(element, () => this.#notify([{ isIntersecting: true }]));
      }
      disconnect() {
        watched.clear();
      }
    },
  );
});
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

const reveal = (text: string) => act(async () => watched.get(screen.getByText(text))?.());
const teams = ['Sales', 'Support'].map((name, id) => ({ id, name }));

test.each([
  [[], 'Ada'],
  [['fullName'], 'Ada L '],
  [['fullName', 'email'], 'Ada L (a@b.c)'],
])('named by %j an option reads "%s"', (fields, label) =>
  expect(labelOf({ name: 'Ada', fullName: 'Ada L', email: 'a@b.c' }, ...fields)).toBe(label),
);

test('the last option in sight fetches the next page, as long as there is one', async () => {
  const onFetchMore = vi.fn();
  const picker = (totalItems?: number) => (
    <BasicAutocomplete
      options={teams}
      totalItems={totalItems}
      onFetchMore={onFetchMore}
      setValue={() => {}}
    />
  );
  const { rerender } = render(picker(3));
  fireEvent.mouseDown(screen.getByRole('combobox', { name: 'Select team' }));
  await reveal('Sales');
  expect(onFetchMore).not.toHaveBeenCalled();
  await reveal('Support');
  expect(onFetchMore).toHaveBeenCalledOnce();
  for (const total of [2, undefined]) {
    rerender(picker(total));
    await reveal('Support');
  }
  expect(onFetchMore).toHaveBeenCalledOnce();
});

test('where the server searches, it hears every change and its options all show', () => {
  const searched: string[] = [];
  const searchQ = ({ target }: ChangeEvent<HTMLInputElement>) => void searched.push(target.value);
  const setValue = vi.fn();
  const picker = (serverSearch: boolean) => (
    <DebouncedAutocomplete
      serverSearch={serverSearch}
      searchQ={searchQ}
      setValue={setValue}
      options={teams}
      onFetchMore={() => {}}
    />
  );
  const { rerender } = render(picker(false));
  const type = (value: string) => fireEvent.change(screen.getByRole('combobox'), { target: { value } });
  type('zz');
  expect(searched).toEqual([]);
  rerender(picker(true));
  type('zzz');
  fireEvent.click(screen.getByRole('option', { name: 'Support' }));
  expect(searched).toEqual(['zzz']);
  expect(setValue).toHaveBeenCalledWith(teams[1]);
});

const List = (props: Parameters<typeof useLoadMoreSentinel>[0]) => {
  const [sentinel] = useLoadMoreSentinel(props);
  return <div ref={sentinel}>end</div>;
};

test('a list grows while its end is near, and rests while it loads or has failed', async () => {
  const onLoadMore = vi.fn();
  const { rerender } = render(<List onLoadMore={onLoadMore} loading hasNextPage />);
  await reveal('end');
  rerender(<List onLoadMore={onLoadMore} loading={false} hasNextPage disabled />);
  await reveal('end');
  rerender(<List onLoadMore={onLoadMore} loading={false} hasNextPage={false} />);
  await reveal('end');
  expect(onLoadMore).not.toHaveBeenCalled();
  rerender(<List onLoadMore={onLoadMore} loading={false} hasNextPage />);
  await reveal('end');
  expect(onLoadMore).toHaveBeenCalledOnce();
});
