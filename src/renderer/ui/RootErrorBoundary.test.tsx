// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { RootErrorBoundary } from './RootErrorBoundary.tsx';

const Broken = () => {
  throw new Error('broken');
};

test('a page that can not be drawn offers to start anew at its first screen', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const reload = vi.spyOn(window.location, 'reload').mockImplementation(() => {});
  window.location.hash = '#/teams/12';
  render(
    <RootErrorBoundary>
      <Broken />
    </RootErrorBoundary>,
  );
  expect(screen.getByRole('heading').textContent).toBe('Something went wrong');
  fireEvent.click(screen.getByRole('button', { name: 'Reload' }));
  expect(window.location.hash).toBe('#/');
  expect(reload).toHaveBeenCalledOnce();
});
