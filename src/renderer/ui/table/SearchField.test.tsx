// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SearchField } from './SearchField.tsx';

let setQuery: (text: string) => void;
const onSearch = vi.fn();

const Owner = ({ delayMs }: { delayMs: number }) => {
  const [query, set] = useState('');
  setQuery = set;
  return <SearchField value={query} onSearch={onSearch} label="Search" delayMs={delayMs} />;
};

beforeEach(() => {
  vi.useFakeTimers();
  onSearch.mockReset();
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const field = () => screen.getByRole<HTMLInputElement>('searchbox');
const type = (value: string) => fireEvent.change(field(), { target: { value } });

test('whoever types on while the search begins keeps every letter', () => {
  render(<Owner delayMs={600} />);
  type('ab');
  act(() => vi.advanceTimersByTime(600));
  type('abc');
  // On a busy computer the owner has drawn the search only now.
  act(() => setQuery('ab'));
  expect(field().value).toBe('abc');
  act(() => vi.advanceTimersByTime(600));
  expect(onSearch.mock.calls).toEqual([['ab'], ['abc']]);
});

test('the owner can clear the field', () => {
  onSearch.mockImplementation((text) => setQuery(text));
  render(<Owner delayMs={0} />);
  type('ab');
  act(() => setQuery(''));
  expect(field().value).toBe('');
});

test('a letter goes in where the cursor is', async () => {
  vi.useRealTimers();
  onSearch.mockImplementation((text) => setQuery(text));
  render(<Owner delayMs={0} />);
  const user = userEvent.setup();
  await user.type(field(), 'abc');
  await user.type(field(), 'xy', { initialSelectionStart: 0, initialSelectionEnd: 0 });
  expect(field().value).toBe('xyabc');
});
