// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { Provider } from 'react-redux';
import { afterEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { FolderPicker } from './FolderPicker.tsx';
import type { FolderChoice } from './snippetDraft.ts';

afterEach(cleanup);

const Picker = ({ onChoice }: { onChoice(folder: FolderChoice | null): void }) => {
  const [folder, setFolder] = useState<FolderChoice | null>(null);
  const choose = (next: FolderChoice | null) => {
    setFolder(next);
    onChoice(next);
  };
  return <FolderPicker folder={folder} onChange={choose} />;
};

test('Enter takes the folder whose name was begun, and makes a new one of any other name', async () => {
  installFakeBridge();
  const folders = ['Old customers', 'Customers', 'Private'].map((name, index) => ({ id: index + 1, name }));
  installFakeServer(() => ({ body: { data: folders } }));
  const store = configureStore();
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 7 } } });
  const onChoice = vi.fn();
  render(
    <Provider store={store}>
      <Picker onChoice={onChoice} />
    </Provider>,
  );
  const user = userEvent.setup();
  const field = () => screen.getByRole<HTMLInputElement>('combobox');
  await vi.waitFor(() => expect(store.getState().resourcesReducer.generalResourceFolders).toHaveLength(3));

  await user.type(field(), 'cus{Enter}');
  expect(onChoice).toHaveBeenLastCalledWith(folders[1]);
  await user.clear(field());
  expect(onChoice).toHaveBeenLastCalledWith(null);
  await user.type(field(), 'tomers{Enter}');
  expect(screen.getByRole<HTMLInputElement>('textbox', { name: 'Add New Folder' }).value).toBe('tomers');
});
