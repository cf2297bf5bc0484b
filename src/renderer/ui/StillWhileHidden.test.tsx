// @vitest-environment happy-dom
import { act, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { StillWhileHidden } from './StillWhileHidden.tsx';

test('nothing begins to move in a window that nobody sees', async () => {
  render(
    <>
      <StillWhileHidden />
      <p style={{ animation: 'turn 1s infinite' }}>text</p>
    </>,
  );
  const moves = () => getComputedStyle(screen.getByText('text')).animation;
  const become = (state: DocumentVisibilityState) =>
    act(async () => {
      vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state);
      document.dispatchEvent(new Event('visibilitychange'));
    });
  expect(moves()).toContain('turn');
  await become('hidden');
  expect(moves()).toBe('none');
  await become('visible');
  expect(moves()).toContain('turn');
});
