// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, expect, test } from 'vitest';
import { cleanedInput } from './cleanedInput.ts';

afterEach(cleanup);

const Field = () => {
  const [text, setText] = useState('');
  return <input value={text} {...cleanedInput((typed) => typed.replaceAll(' ', ''), setText)} />;
};

test('what an input method composes is cleaned once it is complete', () => {
  render(<Field />);
  const input = screen.getByRole('textbox') as HTMLInputElement;
  // Pinyin shows its syllables apart.
  fireEvent.input(input, { target: { value: 'ming zi' }, isComposing: true });
  expect(input.value).toBe('ming zi');
  fireEvent.input(input, { target: { value: '名 字' }, isComposing: true });
  fireEvent.compositionEnd(input);
  expect(input.value).toBe('名字');
  fireEvent.input(input, { target: { value: '名字 x' } });
  expect(input.value).toBe('名字x');
});
