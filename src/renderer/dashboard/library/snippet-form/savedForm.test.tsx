// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import CreateResourceModal from './CreateResourceModal.tsx';

/** What the service answers to the next creations; after them it answers at once. */
let answers: (() => Promise<FakeAnswer>)[];
/** As another computer has changed it meanwhile. */
const theirs = {
  id: 5,
  key: 'gru',
  name: 'Theirs',
  type: 'text',
  value: '<p>Their text</p>',
  prefix: null,
  createdAt: '2026-01-01',
  updatedAt: '2026-01-02',
  destroyTime: null,
};
let server: ReturnType<typeof installFakeServer>;
let store: ReturnType<typeof configureStore>;

const saved = (body: unknown): FakeAnswer => ({
  status: 200,
  body: { data: { ...(body as object), id: 5, createdAt: '2026-01-01', updatedAt: '2026-01-01' } },
});

beforeEach(() => {
  installFakeBridge({ getAllCachedResources: [], listCachedTriggerKeys: [] });
  answers = [];
  server = installFakeServer(({ method, path, body }) => {
    if (method === 'GET' && path === '/secured/resources/5') return { body: { data: theirs } };
    if (method === 'GET' || !path.includes('/secured/resources')) return { body: { data: [] } };
    return answers.shift()?.() ?? saved(body);
  });
  store = configureStore();
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 7 } } });
  store.dispatch({
    type: 'TOGGLE_GLOBAL_MODAL',
    payload: { opened: true, data: { prefill: { name: 'Greeting', key: 'gru', value: 'Hello' } } },
  });
  render(
    <Provider store={store}>
      <CreateResourceModal />
    </Provider>,
  );
});
afterEach(cleanup);

const type = (field: RegExp, text: string) =>
  fireEvent.change(screen.getByRole('textbox', { name: field }), { target: { value: text } });
const button = () => screen.getByRole('button', { name: 'Create' });
const save = () => fireEvent.click(button());
const isDone = () =>
  vi.waitFor(() => expect(store.getState().snackbarReducer.message).toBe('Snippet added successfully.'));
const changes = () =>
  server.requests.filter(({ method, path }) => method !== 'GET' && path.includes('/secured/resources'));

test('what is typed while the service is slow is saved, too', async () => {
  const slow = Promise.withResolvers<FakeAnswer>();
  answers = [() => slow.promise];
  save();
  await vi.waitFor(() => expect(changes()).toHaveLength(1));
  type(/^Name/, 'Greeting to Ada');
  slow.resolve(saved(changes()[0]?.body));
  await isDone();
  expect(changes()).toMatchObject([
    { method: 'POST', body: { name: 'Greeting' } },
    { method: 'PUT', body: { name: 'Greeting to Ada' } },
  ]);
});

test('a second try whose first one had arrived after all saves what the form holds now', async () => {
  answers = [async () => 'ERR_NETWORK', async () => saved(changes()[0]?.body)];
  save();
  await vi.waitFor(() => expect(button().getAttribute('aria-disabled')).toBe('false'));
  type(/^Prefix/, '//');
  save();
  await isDone();
  const [first, second, last] = changes();
  expect(second?.headers['Idempotency-Key']).toBe(first?.headers['Idempotency-Key']);
  expect(last).toMatchObject({ method: 'PUT', path: '/secured/resources/5', body: { prefix: '//' } });
});

test('another computer’s text is never replaced unseen when the answer to the first try got lost', async () => {
  const inTrash = { ...theirs, updatedAt: '2026-01-03', destroyTime: '2026-01-02' };
  answers = [
    async () => 'ERR_NETWORK',
    async () => ({ status: 201, body: { data: theirs } }),
    async () => ({ status: 409, body: { code: 'VERSION_CONFLICT', current: theirs } }),
    async () => ({ body: { data: inTrash } }),
  ];
  save();
  await vi.waitFor(() => expect(button().getAttribute('aria-disabled')).toBe('false'));
  type(/^Name/, 'Mine');
  save();
  await screen.findByText('Their text');
  save();
  await isDone();
  const change = { id: 5, name: 'Mine', alreadySavedKeyIdentifier: 'gru' };
  expect(changes().slice(2)).toMatchObject([
    { method: 'PUT', body: { ...change, expectedUpdatedAt: theirs.createdAt } },
    { method: 'PUT', body: { ...change, expectedUpdatedAt: theirs.updatedAt } },
    // It was deleted there: whoever saves it wants to have it.
    { method: 'POST', path: '/secured/resources-restore/5' },
  ]);
  expect(changes()[2]?.body).not.toHaveProperty('value');
});

test('a sign that no abbreviation may have leaves the cursor where it is', async () => {
  const user = userEvent.setup();
  for (const [name, typed, left] of [
    [/^Abbreviation/, '1 2', '12gru'],
    [/^Prefix/, '/a=', '/=;'],
  ] as const) {
    const field = screen.getByRole<HTMLInputElement>('textbox', { name });
    if (!field.value) type(name, ';');
    await user.type(field, typed, { initialSelectionStart: 0, initialSelectionEnd: 0 });
    expect(field.value).toBe(left);
  }
});
