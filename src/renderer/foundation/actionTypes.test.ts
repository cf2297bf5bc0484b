import { expect, test } from 'vitest';
import { actionTypes } from './actionTypes.ts';

test('each name is its own value, so that literal texts reach the same slices', () => {
  const entries = Object.entries(actionTypes);
  expect(entries).toHaveLength(551);
  for (const [name, value] of entries) expect(value).toBe(name);
  expect(actionTypes.REFRESH_MESSAGES_ERROR).toBe('REFRESH_MESSAGES_ERROR');
});
