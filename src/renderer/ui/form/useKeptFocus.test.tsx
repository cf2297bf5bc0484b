// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react';
import { useRef } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useKeptFocus } from './useKeptFocus.ts';

const Screen = ({ open }: { open: boolean }) => (
  <>
    <input aria-label="Search" />
    {open && <Form />}
  </>
);
const Form = () => {
  const form = useRef<HTMLFormElement>(null);
  useKeptFocus(form, 'name');
  return (
    <form ref={form}>
      <input name="name" aria-label="Name" />
    </form>
  );
};

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

test('the form takes the keyboard as it opens, and leaves it to who has chosen another field since', () => {
  const { rerender } = render(<Screen open={false} />);
  const search = screen.getByLabelText('Search');
  search.focus();
  rerender(<Screen open />);
  vi.advanceTimersByTime(0);
  expect(document.activeElement).toBe(screen.getByLabelText('Name'));
  search.focus();
  vi.advanceTimersByTime(1000);
  expect(document.activeElement).toBe(search);
});
