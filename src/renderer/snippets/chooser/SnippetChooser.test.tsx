// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render } from '@testing-library/react';
import { createRef } from 'react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createWindowStore, sharedSlices } from '#renderer/foundation/store.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { SnippetChooser } from './SnippetChooser.tsx';
import {
  type ChooserRow,
  createSnippetSearch,
  type SnippetPage,
  type SnippetSource,
} from './snippetSearch.ts';

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const row = (id: number): ChooserRow => ({ id, key: `k${id}`, name: `${id}`, value: '', type: 'text' });

/** The library on this computer, where a test changes it behind the list's back. */
let library: (id: number) => ChooserRow | null;
beforeEach(() => {
  library = row;
});

const open = (source: SnippetSource) => {
  const bridge = installFakeBridge({ getCachedResource: (id) => library(Number(id)) });
  const search = createSnippetSearch(source);
  const onChoose = vi.fn();
  render(
    <Provider store={createWindowStore(sharedSlices)}>
      <SnippetChooser
        id="chooser"
        className=""
        search={search}
        field={createRef()}
        label="Search"
        emptyText=""
        onChoose={onChoose}
        onClose={vi.fn()}
      />
    </Provider>,
  );
  return { search, onChoose, bridge };
};

test.each([
  ['one snippet, however often Enter was pressed', true, [row(1)]],
  ['none for somebody who has left', false, []],
])('a service that takes its time inserts %s', async (_what, isHere, inserted) => {
  const asked: ((page: SnippetPage) => void)[] = [];
  const page = () => new Promise<SnippetPage>((resolve) => void asked.push(resolve));
  const { search, onChoose } = open({ local: async () => [], page });
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  search.search('late');
  for (let press = 0; press < 2; press += 1) fireEvent.keyDown(window, { key: 'Enter' });
  await vi.waitFor(() => expect(asked).toHaveLength(1));
  hasFocus.mockReturnValue(isHere);
  asked[0]?.({ rows: [row(1)], total: 1 });
  await vi.waitFor(() => expect(search.state().loading).toBe(false));
  expect(onChoose.mock.calls.map(([chosen]) => chosen)).toEqual(inserted);
});

test('a list that has been open for long inserts what is saved by now, and nothing that is gone', async () => {
  const server = installFakeServer(() => ({ status: 404, body: { code: 'NOT_FOUND' } }));
  let rows = [row(1), row(2), { ...row(3), updatedAt: '2030-01-02' }];
  const { search, onChoose } = open({ local: async () => rows });
  const choose = async (index: number) => {
    search.select(index);
    await act(async () => void fireEvent.keyDown(window, { key: 'Enter' }));
  };
  await act(async () => search.search('k'));

  library = (id) => (id === 1 ? null : { ...row(id), value: 'newer', updatedAt: '2030-01-01' });
  await choose(1);
  // The service has told of it already, and this computer's copy follows in a moment.
  await choose(2);
  expect(onChoose.mock.calls.map(([chosen]) => chosen.value)).toEqual(['newer', '']);

  rows = rows.slice(1);
  await choose(0);
  await vi.waitFor(() => expect(document.body.textContent).toContain('This snippet no longer exists.'));
  expect(server.requests.map(({ path }) => path)).toEqual(['/secured/resources/1']);
  expect(onChoose).toHaveBeenCalledTimes(2);
  expect(search.state().rows.map(({ id }) => id)).toEqual([2, 3]);
  await act(async () => search.search('k2'));
  expect(document.body.textContent).not.toContain('no longer exists');
});

test('another list shows its highlighted row, however far the one before was scrolled', async () => {
  const bringIntoView = vi.spyOn(appUtils, 'scrollToElement').mockReturnValue();
  const { search } = open({ local: async (text) => (text === 'a' ? [row(1), row(2)] : [row(3)]) });
  await act(async () => search.search('a'));
  bringIntoView.mockClear();
  await act(async () => search.search('b'));
  expect(search.state().selected).toBe(0);
  expect(bringIntoView).toHaveBeenCalled();
});

test('a trigger in the search is no snippet, and is one again before the window goes', async () => {
  const { search, onChoose, bridge } = open({ local: async () => [row(1)] });
  const asked = () => bridge.payloadsOf('suppressMatcher');
  await act(async () => search.search('k1'));
  for (const key of 'k1') fireEvent.keyDown(window, { key });
  expect(asked()).toEqual([true]);
  onChoose.mockImplementation(asked);
  fireEvent.keyDown(window, { key: 'Enter' });
  await vi.waitFor(() => expect(onChoose).toHaveReturnedWith([true, false]));
});
