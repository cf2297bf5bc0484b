// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react';
import { expect, test } from 'vitest';
import { useSendOnce } from './useSendOnce.ts';

test('what may have arrived is sent again under its key; what has been answered, or is other, gets a new one', async () => {
  const { result } = renderHook(() => useSendOnce());
  const send = async (content: string, answer?: string) => {
    let used = '';
    await result.current(content, async (key) => {
      used = key;
      return answer;
    });
    return used;
  };
  const lost = await send('Thanks');
  expect(await send('Thanks', 'saved')).toBe(lost);
  const again = await send('Thanks');
  expect(again).not.toBe(lost);
  expect(await send('Thank you')).not.toBe(again);
});
