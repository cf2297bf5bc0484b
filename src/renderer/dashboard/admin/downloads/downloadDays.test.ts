import { expect, test } from 'vitest';
import { bestDayOf, clicksText, dayLabel, daysOf, weekdayOf } from './downloadDays.ts';

/** The clocks change within these days in much of the world. */
const TODAY = new Date(2026, 2, 30, 0, 10);

test('a period has one row for each calendar day and ends today, whatever the clocks do', () => {
  const byDay = [
    { day: '2026-03-29', platform: 'mac', clicks: 2 },
    { day: '2026-03-29', platform: 'amiga', clicks: '3' },
    { day: '2026-03-28', platform: 'windows', clicks: 5 },
    { day: '2026-02-01', platform: 'windows', clicks: 99 },
  ];
  const days = daysOf(byDay, 28, TODAY);
  expect([days.length, days[0]?.day, days.at(-1)?.day]).toEqual([28, '2026-03-03', '2026-03-30']);
  expect(new Set(days.map(({ day }) => day)).size).toBe(28);
  expect(days.at(-2)).toEqual({ day: '2026-03-29', total: 5, byPlatform: { mac: 2, amiga: 3 } });
  // Two days are equal: the earlier one is the best.
  expect(bestDayOf(days)?.day).toBe('2026-03-28');
  expect(daysOf(undefined, 3650, TODAY)[0]?.day).toBe('2016-04-02');
  expect(bestDayOf(daysOf([], 28, TODAY))).toBeNull();
});

test('days are named as people read them', () => {
  expect([dayLabel('2026-03-09'), weekdayOf('2026-03-09'), weekdayOf('2026-03-08')]).toEqual(['09.03', 0, 6]);
  const text = (total: number) => clicksText({ day: '2026-03-09', total, byPlatform: {} });
  expect([text(0), text(1)]).toEqual(['2026-03-09 — 0 clicks', '2026-03-09 — 1 click']);
});
