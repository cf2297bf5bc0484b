// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, expect, test, vi } from 'vitest';
import { actionTypes } from '../../foundation/actionTypes.ts';
import { installFakeBridge } from '../../foundation/testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '../../foundation/testing/fakeServer.ts';
import { configureStore } from '../data/stores.ts';
import { HeaderTools } from './HeaderTools.tsx';
import { PreviewWindow } from './previewWindow.ts';

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

test('the sync button tells how this sync went', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  installFakeBridge();
  const library = { updated: [], deletedIds: [], fullSnapshot: true, scopesRestricted: true };
  const good: FakeAnswer = { body: { data: { ...library, serverTime: new Date().toISOString() } } };
  let answer = good;
  installFakeServer(({ path }) => (path === '/secured/resources/sync' ? answer : { status: 404 }));
  const store = configureStore();
  store.dispatch({ type: actionTypes.GET_USER_SUCCESS, payload: { data: { id: 7 } } });
  render(
    <Provider store={store}>
      <PreviewWindow>
        <HeaderTools />
      </PreviewWindow>
    </Provider>,
  );
  for (const [given, said] of [
    [good, 'Snippets synced successfully.'],
    [{ status: 503 }, 'Failed to sync snippets. Please try again.'],
    [good, 'Snippets synced successfully.'],
  ] as const) {
    answer = given;
    fireEvent.click(screen.getByRole('button', { name: 'Sync Snippets' }));
    await waitFor(() => expect(store.getState().snackbarReducer.message).toBe(said));
  }
});
