import { expect, test } from 'vitest';
import { englishDate } from './englishDate.ts';
import { reasonsText, sourceLabel, starsText } from './uninstallFeedback.ts';

test('feedback reads in words, and what nobody has named shows as it is', () => {
  expect(reasonsText('too_slow, bugs,,later')).toBe('Too slow / heavy, Bugs / instability, later');
  expect([reasonsText(null), sourceLabel('manual'), sourceLabel('fax'), sourceLabel('')]).toEqual([
    '-',
    'Manual / direct link',
    'fax',
    '-',
  ]);
  expect([3, '5', 0, 7, null].map(starsText)).toEqual(['★★★☆☆', '★★★★★', '-', '-', '-']);
  expect(englishDate(new Date(2026, 2, 12, 14, 20).toISOString())).toBe('March 12, 2026 2:20 PM');
});
