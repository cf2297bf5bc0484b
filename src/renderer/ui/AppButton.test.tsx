// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import AppButton from './AppButton.tsx';

test('Enter on any button also presses the start button, unless the button has its own use for keys', () => {
  const start = vi.fn();
  const own = vi.fn();
  render(
    <>
      <AppButton className="start-button" onClick={start}>
        Start
      </AppButton>
      <AppButton />
      <AppButton onKeyUp={own}>Own</AppButton>
    </>,
  );
  fireEvent.keyUp(screen.getByText('Own'), { key: 'Enter' });
  expect(own).toHaveBeenCalledOnce();
  expect(start).not.toHaveBeenCalled();
  fireEvent.keyUp(screen.getByText('Add Text'), { key: 'Enter' });
  expect(start).toHaveBeenCalledOnce();
});
