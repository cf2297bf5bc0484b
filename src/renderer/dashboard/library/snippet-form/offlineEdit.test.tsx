// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import EditResourceModal from './EditResourceModal.tsx';

afterEach(cleanup);

test('without the server a snippet opens as this computer has it, and is saved once the server is back', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const row = { id: 5, key: 'gru', prefix: ';', name: 'Greeting', value: 'Hello', type: 'terminal' };
  const copy = {
    ...row,
    userId: 7,
    updatedAt: '2026-01-01T00:00:00.000Z',
    createdAt: '2026-01-01T00:00:00.000Z',
  };
  installFakeBridge({ getAllCachedResources: [copy as never], listCachedTriggerKeys: [] });
  let isAway = true;
  const onServer = { ...copy, resource_folders_ids: [3], folder_name: 'Work' };
  const server = installFakeServer(({ path, method, body }) => {
    if (isAway) return 'ERR_NETWORK';
    if (path !== '/secured/resources/5') return { body: { data: [] } };
    return { body: { data: method === 'GET' ? onServer : { ...onServer, ...(body as object) } } };
  });
  const store = configureStore();
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 7 } } });
  store.dispatch({ type: 'TOGGLE_GLOBAL_MODAL', payload: { opened: true, data: { resourceId: 5 } } });
  render(
    <Provider store={store}>
      <EditResourceModal />
    </Provider>,
  );
  const name = await screen.findByRole('textbox', { name: /^Name/ });
  fireEvent.change(name, { target: { value: 'New name' } });
  const save = () => fireEvent.click(screen.getByRole('button', { name: 'Save' }));
  save();
  const changes = () => server.requests.filter(({ method }) => method === 'PUT').map(({ body }) => body);
  await vi.waitFor(() => expect(changes()).toHaveLength(1));

  isAway = false;
  const button = await screen.findByRole('button', { name: 'Save' });
  await vi.waitFor(() => expect(button.hasAttribute('disabled')).toBe(false));
  save();
  await vi.waitFor(() => expect(changes()).toHaveLength(2));
  // Its folder is known to the server alone, and stays.
  const { id, updatedAt: expectedUpdatedAt } = copy;
  expect(changes()[1]).toEqual({
    id,
    name: 'New name',
    alreadySavedKeyIdentifier: 'gru',
    expectedUpdatedAt,
  });
});
