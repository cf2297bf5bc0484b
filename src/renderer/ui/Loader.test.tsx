// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import Loader from './Loader.tsx';

test('the spinner has its size, and the room around it can be changed', () => {
  const { container, rerender } = render(<Loader />);
  const spinner = () => screen.getByRole('progressbar', { name: 'Loading…' }).style;
  const room = () => (container.firstElementChild as HTMLElement).style.padding;
  expect([spinner().width, spinner().height, room()]).toEqual(['4rem', '4rem', '5rem']);
  rerender(<Loader width="2rem" padding="1rem" style={{ padding: 0 }} />);
  expect([spinner().width, room()]).toEqual(['2rem', '0px']);
});
