// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { ErrorBoundary } from './ErrorBoundary.tsx';

const Broken = () => {
  throw new Error('broken');
};

test('a screen that can not be drawn leaves a way on, in English whatever the language', () => {
  localStorage.setItem('locale', 'de');
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const reload = vi.spyOn(window.location, 'reload').mockImplementation(() => {});
  window.location.hash = '#/teams';
  render(
    <ErrorBoundary>
      <Broken />
    </ErrorBoundary>,
  );
  expect(screen.getByRole('heading').textContent).toBe('Something went wrong');
  fireEvent.click(screen.getByRole('button', { name: 'Reload Page' }));
  expect(window.location.hash).toBe('#/');
  expect(reload).toHaveBeenCalledOnce();
});
