// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import CreateResourceModal from './CreateResourceModal.tsx';

afterEach(cleanup);

test.each([
  [['Support'], 'Support'],
  [['Support', 'Sales'], ''],
])('a form opened before the teams %j are known chooses "%s"', async (names, chosen) => {
  installFakeBridge({ getAllCachedResources: [], listCachedTriggerKeys: [] });
  const teams = names.map((name, at) => ({ id: at + 1, name }));
  const server = installFakeServer(({ path }) => ({ body: { data: path.includes('team') ? teams : [] } }));
  const store = configureStore();
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 7 } } });
  store.dispatch({
    type: 'TOGGLE_GLOBAL_MODAL',
    payload: { opened: true, data: { teams: true, selfTeams: true, team: null } },
  });
  render(
    <Provider store={store}>
      <CreateResourceModal />
    </Provider>,
  );
  const field = screen.getByRole<HTMLInputElement>('combobox', { name: /Select team/ });
  expect(field.value).toBe('');
  await vi.waitFor(() => expect(store.getState().teamsReducer.modalTeams).toMatchObject({ data: teams }));
  expect(server.requests.length).toBeGreaterThan(0);
  await vi.waitFor(() => expect(field.value).toBe(chosen));
});
