// @vitest-environment happy-dom
import { cleanup, fireEvent, render } from '@testing-library/react';
import { createRef } from 'react';
import { Provider } from 'react-redux';
import { afterEach, expect, test, vi } from 'vitest';
import { createWindowStore, sharedSlices } from '#renderer/foundation/store.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { SnippetChooser } from './SnippetChooser.tsx';
import { createSnippetSearch, type SnippetPage } from './snippetSearch.ts';

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const late = { id: 1, key: 'late', name: 'Late', value: '<p>late</p>', type: 'text' };

test.each([
  ['one snippet, however often Enter was pressed', true, [late]],
  ['none for somebody who has left', false, []],
])('a service that takes its time inserts %s', async (_what, isHere, inserted) => {
  installFakeBridge();
  const asked: ((page: SnippetPage) => void)[] = [];
  const page = () => new Promise<SnippetPage>((resolve) => void asked.push(resolve));
  const search = createSnippetSearch({ local: async () => [], page });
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
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  search.search('late');
  for (let press = 0; press < 2; press += 1) fireEvent.keyDown(window, { key: 'Enter' });
  await vi.waitFor(() => expect(asked).toHaveLength(1));
  hasFocus.mockReturnValue(isHere);
  asked[0]?.({ rows: [late], total: 1 });
  await vi.waitFor(() => expect(search.state().loading).toBe(false));
  expect(onChoose.mock.calls.map(([row]) => row)).toEqual(inserted);
});
