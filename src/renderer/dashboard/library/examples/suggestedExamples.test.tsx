// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import type { Editor } from '@tiptap/core';
import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { PendingResourceExampleModalWrapper } from './PendingResourceExampleModalWrapper.tsx';
import { ResourceExamplesListWrapper } from './ResourceExamplesListWrapper.tsx';
import { SuggestResourceExampleWrapper } from './SuggestResourceExampleWrapper.tsx';

let store: ReturnType<typeof configureStore>;
let server: ReturnType<typeof installFakeServer>;
let details: FakeAnswer;

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  installFakeBridge({});
  details = { body: { data: { id: 9, name: 'Medical' } } };
  server = installFakeServer(({ path }) => {
    if (/categories\/\d/.test(path)) return details;
    return { body: { data: path.endsWith('categories') ? [{ id: 9, name: 'Medical' }] : [] } };
  });
  store = configureStore();
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 7 } } });
});
afterEach(cleanup);

const show = (screen: ReactNode) =>
  render(
    <Provider store={store}>
      <MemoryRouter>{screen}</MemoryRouter>
    </Provider>,
  );

test('after an example was sent the form is a new one, without complaints about its empty fields', async () => {
  const user = userEvent.setup();
  show(<SuggestResourceExampleWrapper />);
  const send = await screen.findByRole('button', { name: 'Suggest Snippet Example' });
  await user.click(send);
  await screen.findByText('At least one tag is required');
  expect(server.requests.some(({ method }) => method === 'POST')).toBe(false);

  fireEvent.mouseDown(screen.getByRole('combobox', { name: /Choose a category/ }));
  await user.click(await screen.findByRole('option', { name: 'Medical' }));
  await user.type(screen.getByRole('textbox', { name: /^Name/ }), 'Dosage');
  await user.type(screen.getByRole('combobox', { name: /tag/i }), 'Pills ');
  const { editor } = document.querySelector('.ProseMirror') as Element & { editor: Editor };
  act(() => void editor.commands.insertContent('Twice a day'));
  await user.click(send);
  await vi.waitFor(() =>
    expect(store.getState().snackbarReducer.message).toBe('Snippet example created successfully.'),
  );
  expect(server.requests.find(({ method }) => method === 'POST')?.body).toMatchObject({
    name: 'Dosage',
    tag: ['pills'],
    categoryId: 9,
    resourceCategory: 9,
    status: 'pending',
  });
  expect(screen.getByRole<HTMLInputElement>('textbox', { name: /^Name/ }).value).toBe('');
  expect(screen.queryByText(/required$/)).toBeNull();
});

test('a submission opens with the keyboard in its name', async () => {
  const example = { id: 1, name: 'Dosage', type: 'text', value: '<p>x</p>', tag: ['a'], categoryId: 9 };
  const data = { example: { ...example, status: 'pending' }, onSaved: () => {} };
  store.dispatch({ type: 'TOGGLE_GLOBAL_MODAL', payload: { opened: true, data } });
  show(<PendingResourceExampleModalWrapper />);
  await vi.waitFor(() => expect((document.activeElement as HTMLInputElement).value).toBe('Dosage'));
});

test('a category whose name can’t be read doesn’t take that of the one seen before', async () => {
  const { unmount } = show(<ResourceExamplesListWrapper categoryId="9" />);
  await screen.findByText('Medical');
  unmount();
  details = 'ERR_NETWORK';
  show(<ResourceExamplesListWrapper categoryId="1" />);
  await vi.waitFor(() => expect(server.paths()).toContain('GET /secured/resource-categories/1'));
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(screen.queryByText('Medical')).toBeNull();
});
