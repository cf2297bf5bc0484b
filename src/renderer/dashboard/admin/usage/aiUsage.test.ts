import { expect, test } from 'vitest';
import { aiUsageQuery, FIRST_FILTERS } from './aiUsageQuery.ts';
import { creditText, durationText, spokenLanguage } from './aiUsageTexts.ts';

test('credits and durations read as people count them', () => {
  const credits = [0, 0.004, -0.004, 0.005, '1.5', null, undefined, ''];
  expect(credits.map(creditText)).toEqual(['0.00', '<0.01', '>-0.01', '0.01', '1.50', '—', '—', '—']);
  expect([0, 12.5, 61, 119, 119.7].map(durationText)).toEqual(['-', '12.50s', '1m 1s', '1m 59s', '2m 0s']);
  const spoken = (feature_type: string, language: string) =>
    spokenLanguage({ id: 1, user_id: 1, feature_type, language }, 'Auto-detect');
  expect([spoken('whisper', 'AUTO'), spoken('whisper', 'de'), spoken('ai_command', 'de')]).toEqual([
    'Auto-detect',
    'DE',
    '-',
  ]);
});

test('the time window bounds the list, and days count as they are here', () => {
  const page = { page: 2, pageSize: 10, q: '', orderBy: 'created_at', orderDirection: 'desc' as const };
  const now = new Date(2026, 4, 12, 10).getTime();
  const asked = (change: object) => aiUsageQuery({ ...page, ...FIRST_FILTERS, ...change }, now);
  expect(asked({})).toEqual({
    page: 3,
    pageSize: 10,
    startDate: new Date(2026, 4, 11, 10).toISOString(),
    dateFilterType: 'created_at',
    sortField: 'created_at',
    sortOrder: 'desc',
  });
  const days = { startDay: '2026-05-01', endDay: '2026-05-02' };
  expect(asked({ ...days, range: 'custom' })).toMatchObject({
    startDate: new Date(2026, 4, 1).toISOString(),
    endDate: new Date(2026, 4, 2, 23, 59, 59, 999).toISOString(),
  });
  expect(asked({ ...days, range: 'all', unconfirmedOnly: true, feature: 'whisper' })).toEqual({
    page: 3,
    pageSize: 10,
    feature: 'whisper',
    unconfirmedOnly: 1,
    dateFilterType: 'created_at',
    sortField: 'created_at',
    sortOrder: 'desc',
  });
});
