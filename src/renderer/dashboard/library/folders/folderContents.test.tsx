// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { FolderSelectedResources } from './FolderSelectedResources.tsx';
import { useFolderContents } from './useFolderContents.ts';

/** What the service answers to the list of each folder. */
let lists: Record<number, () => FakeAnswer | Promise<FakeAnswer>>;
let saved: unknown[];

const folder = (id: number) => ({ id, name: `Folder ${id}`, user_id: 7, createdAt: '', updatedAt: '' });
const holding = (...ids: number[]): FakeAnswer => ({
  body: { data: ids.map((id) => ({ id, name: `Snippet ${id}` })) },
});

const Pane = ({ id }: { id: number }) => (
  <FolderSelectedResources folder={folder(id)} contents={useFolderContents(folder(id))} />
);

const store = configureStore();
const Folders = ({ id }: { id: number }) => (
  <Provider store={store}>
    <Pane key={id} id={id} />
  </Provider>
);

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  saved = [];
  installFakeServer(({ method, params, body }) => {
    if (method === 'GET') return lists[Number(params?.folderId)]!();
    saved.push(body);
    return { body: { data: [] } };
  });
});
afterEach(cleanup);

test('the list of a folder that was left does not show in the next one, nor is it saved there', async () => {
  const slow = Promise.withResolvers<FakeAnswer>();
  lists = { 1: () => slow.promise, 2: () => holding(2, 3) };
  const { rerender } = render(<Folders id={1} />);
  rerender(<Folders id={2} />);
  await screen.findByText('Snippet 2');
  slow.resolve(holding(1));
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(screen.queryByText('Snippet 1')).toBeNull();
  fireEvent.click(screen.getByRole('button', { name: 'Take out of the folder: Snippet 2' }));
  await vi.waitFor(() => expect(saved).toEqual([{ removed: [2] }]));
});

test('a folder whose list could not be read is not called empty', async () => {
  lists = { 3: () => 'ERR_NETWORK' };
  render(<Folders id={3} />);
  const reload = await screen.findByRole('button', { name: 'Reload' });
  expect(screen.queryByText('This folder has no snippets, yet.')).toBeNull();
  lists[3] = () => ({ body: { data: [] } });
  fireEvent.click(reload);
  await screen.findByText('This folder has no snippets, yet.');
});
