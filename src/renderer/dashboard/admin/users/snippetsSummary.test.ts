import { expect, test } from 'vitest';
import { summaryFromPayload } from './snippetsSummary.ts';

test('a list is counted without telling what anybody types', () => {
  const prefixes = ['', null, ';', ';;', ';;;', 'x', 'é', '1', '/'];
  const resources = prefixes.map((prefix, day) => ({ prefix, createdAt: `2026-01-0${day + 1}` }));
  expect(summaryFromPayload({ resources })).toEqual({
    count: 9,
    byType: { unknown: 9 },
    byPrefix: { none: 2, ';': 1, ';;': 1, '/': 1, other: 4 },
    lastCreatedAt: '2026-01-09',
    lastUpdatedAt: null,
  });
});

test('what the service has counted stands as it is', () => {
  expect(summaryFromPayload({ byPrefix: { ';': 3 }, count: 3 })).toMatchObject({ count: 3, byType: {} });
  expect(summaryFromPayload(null)).toMatchObject({ count: 0, byPrefix: {} });
});
