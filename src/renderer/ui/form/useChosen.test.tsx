// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { useChosen } from './useChosen.ts';

afterEach(cleanup);

const START = { mode: 'inline', style: 'instant' };

test('a choice shows at once and until the account holds something else, be it the old value again', () => {
  const { result, rerender } = renderHook((stored: typeof START) => useChosen(stored), {
    initialProps: START,
  });
  const shown = () => Object.values(result.current[0]).join(' ');
  act(() => result.current[1]({ mode: 'hotkey' }));
  expect(shown()).toBe('hotkey instant');
  // Another setting was changed elsewhere, while this one is still being saved.
  rerender({ ...START, style: 'delimiter' });
  expect(shown()).toBe('hotkey delimiter');
  rerender({ mode: 'hotkey', style: 'delimiter' });
  expect(shown()).toBe('hotkey delimiter');
  rerender(START);
  expect(shown()).toBe('inline instant');
});
