// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { MemoryRouter, Route, Routes } from 'react-router';
import { expect, test } from 'vitest';
import { toggleGlobalModal } from '../../foundation/actions/modalActions.ts';
import { configureStore } from '../data/stores.ts';
import NoticesPage from './NoticesPage.tsx';

test('the notices are never covered by a dialog, and Escape leads back', () => {
  const store = configureStore();
  void store.dispatch(toggleGlobalModal({ opened: true }));
  render(
    <Provider store={store}>
      <MemoryRouter initialEntries={['/notices']}>
        <Routes>
          <Route path="/notices" element={<NoticesPage />} />
          <Route path="/" element="home" />
        </Routes>
      </MemoryRouter>
    </Provider>,
  );
  expect(store.getState().modalReducer.opened).toBe(false);
  screen.getByRole('row', { name: /^react MIT react\.dev/ });
  fireEvent.keyDown(document.body, { key: 'Escape' });
  screen.getByText('home');
});
