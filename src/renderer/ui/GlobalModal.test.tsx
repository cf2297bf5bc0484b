// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { lazy } from 'react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '../dashboard/data/stores.ts';
import { toggleGlobalModal } from '../foundation/actions/modalActions.ts';
import type { ModalState } from '../foundation/slices/modalReducer.ts';
import { useShared } from '../foundation/storeHooks.ts';
import { FormDialog } from './form/FormDialog.tsx';
import { GlobalModal } from './GlobalModal.tsx';

const Greeting = () => <p>{String(useShared((state) => state.modalReducer.data?.text))}</p>;
const LazyGreeting = lazy(async () => ({ default: Greeting }));

const saved = Promise.withResolvers<boolean>();
const SlowForm = () => (
  <FormDialog title="Slow" submitLabel="Send" firstField="none" onSubmit={() => saved.promise}>
    {null}
  </FormDialog>
);

let store: ReturnType<typeof configureStore>;
const toggle = (change: ModalState) => act(() => store.dispatch(toggleGlobalModal(change)));

beforeEach(() => {
  store = configureStore();
  render(
    <Provider store={store}>
      <div id="app-container" />
      <GlobalModal />
    </Provider>,
  );
});
afterEach(cleanup);

test('the last dialog asked for shows, with what it was given, until it is closed', async () => {
  await toggle({ opened: true, component: LazyGreeting, data: { text: 'first' } });
  await screen.findByText('first');
  await toggle({ opened: true, component: Greeting, data: { text: 'second' } });
  expect(screen.getByRole('dialog').textContent).toBe('second');
  await toggle({ opened: false });
  expect(screen.queryByRole('dialog')).toBeNull();
  expect(store.getState().modalReducer.data).toBeUndefined();
});

test('Escape closes a dialog that allows it', async () => {
  const pressEscape = () => fireEvent.keyDown(screen.getByRole('dialog'), { key: 'Escape' });
  await toggle({ opened: true, component: Greeting, data: {}, preventEscapeKeyDown: true });
  pressEscape();
  expect(store.getState().modalReducer.opened).toBe(true);
  await toggle({ opened: true, component: Greeting, data: {} });
  pressEscape();
  expect(store.getState().modalReducer.opened).toBe(false);
});

test('a form that was closed before the service answered leaves the next dialog open', async () => {
  await toggle({ opened: true, component: SlowForm, data: {} });
  fireEvent.click(screen.getByRole('button', { name: 'Send' }));
  await toggle({ opened: false });
  await toggle({ opened: true, component: Greeting, data: { text: 'next' } });
  await act(async () => saved.resolve(true));
  expect(screen.getByRole('dialog').textContent).toBe('next');
});

test('a closed dialog leaves no lock on the page', async () => {
  await toggle({ opened: true, component: Greeting, data: {} });
  const app = document.getElementById('app-container')!;
  vi.useFakeTimers();
  await toggle({ opened: false });
  document.body.style.overflow = 'hidden';
  app.setAttribute('aria-hidden', 'true');
  vi.runAllTimers();
  vi.useRealTimers();
  expect(document.body.style.overflow).toBe('');
  expect(app.hasAttribute('aria-hidden')).toBe(false);
});
