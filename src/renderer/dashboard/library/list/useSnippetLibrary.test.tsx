// @vitest-environment happy-dom
import { cleanup, renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { afterEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { useSnippetLibrary } from './useSnippetLibrary.ts';

afterEach(cleanup);

test('what was searched for while a deletion was on its way stays on the screen after it', async () => {
  installFakeServer(({ params }) => ({
    body: { data: [{ id: 1, name: String(params?.q ?? ''), key: 'k', value: '' }] },
  }));
  const store = configureStore();
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 7 } } });
  const { result, rerender } = renderHook(
    ({ q }) => useSnippetLibrary({ q, type: '', orderBy: 'name', orderDirection: 'asc' }),
    {
      initialProps: { q: 'farewell' },
      wrapper: ({ children }: { children: ReactNode }) => <Provider store={store}>{children}</Provider>,
    },
  );
  const shows = (name: string) => vi.waitFor(() => expect(result.current.rows).toMatchObject([{ name }]));
  await shows('farewell');
  const afterDeletion = result.current.refresh;
  rerender({ q: 'answer' });
  await shows('answer');
  await afterDeletion();
  await shows('answer');
});
