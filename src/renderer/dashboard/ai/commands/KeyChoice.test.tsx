// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { KeyChoice } from './KeyChoice.tsx';

afterEach(cleanup);

test.each([
  ['k', 'Enter', 'K'],
  ['k', 'Tab', 'K'],
  ['f1', 'Enter', 'F1'],
  ['s', 'Tab', 'Space'],
  // It belongs to another command. "Space" has a "p", too.
  ['p', 'Tab', undefined],
  ['p', 'Enter', undefined],
  // The list was only looked into.
  ['', 'Tab', undefined],
])('"%s" and %s choose %s', (typed, end, chosen) => {
  const onChange = vi.fn();
  render(<KeyChoice value={null} onChange={onChange} offered={['A', 'K', 'Space', 'F1', 'F10']} />);
  const field = screen.getByRole('combobox');
  field.focus();
  fireEvent.mouseDown(field);
  if (typed) fireEvent.change(field, { target: { value: typed } });
  // False: what the browser does by itself is kept from happening. It would send the form.
  expect(fireEvent.keyDown(field, { key: end })).toBe(end === 'Tab');
  if (end === 'Tab') fireEvent.blur(field);
  expect(onChange.mock.lastCall?.[0]).toBe(chosen);
});
