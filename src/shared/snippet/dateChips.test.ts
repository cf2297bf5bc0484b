import { expect, test } from 'vitest';
import {
  chipFormatFromTag,
  formatTandrivelDate,
  pickTandrivelDateValues,
  tandrivelChipValue,
  tandrivelDateExamplesFrom,
  tandrivelDateFillValues,
  usableDateLocale,
} from './dateChips.ts';

const endOfJanuary = new Date(2025, 0, 31, 14, 5, 9);

test('each chip shows its day in every form', () => {
  const { today, tomorrow, ...later } = tandrivelDateExamplesFrom(
    tandrivelDateFillValues(endOfJanuary, 'en-US'),
  );
  expect(today).toMatchObject({
    medium: 'Jan 31, 2025',
    long: 'January 31, 2025',
    full: 'Friday, January 31, 2025',
    iso: '2025-01-31',
  });
  expect(today.short).toBe(
    endOfJanuary.toLocaleDateString(undefined, { year: 'numeric', month: 'numeric', day: 'numeric' }),
  );
  expect([tomorrow.iso, later['date-plus-7'].iso, later['date-plus-30'].iso]).toEqual([
    '2025-02-01',
    '2025-02-07',
    '2025-03-02',
  ]);
});

test('the date locale decides the long forms, and a refused one falls back', () => {
  expect(formatTandrivelDate(endOfJanuary, 'full', 'de-DE')).toBe('Freitag, 31. Januar 2025');
  expect(formatTandrivelDate(endOfJanuary, 'long', '-')).toBe(
    formatTandrivelDate(endOfJanuary, 'long', undefined),
  );
});

test.each([
  ['de_DE.UTF-8', 'de-DE'],
  ['sr_RS@latin', 'sr-RS'],
  ['C.UTF-8', undefined],
  ['POSIX', undefined],
  ['not a locale', undefined],
  [null, undefined],
])('system locale %j', (name, locale) => {
  expect(usableDateLocale(name)).toBe(locale);
});

test.each([
  ['data-format="full"', 'full form'],
  ['data-format = " ISO "', 'iso form'],
  ['data-format="SHORT "', 'short form'],
  ['data-format="bogus"', 'short form'],
  ['', 'short form'],
])('a chip with %j', (attribute, text) => {
  const values = { today: 'short form', 'today|full': 'full form', 'today|iso': 'iso form' };
  expect(tandrivelChipValue(values, 'today', `<span ${attribute}>Today</span>`)).toBe(text);
});

test('names that every object has are no placeholders', () => {
  expect(tandrivelChipValue({}, 'constructor', '<span>')).toBeUndefined();
  expect(chipFormatFromTag('<span>text data-format="full"</span>')).toBeNull();
});

test('only date texts are taken over from outside', () => {
  expect(
    pickTandrivelDateValues({ today: '1', 'today|iso': 2, email: 'x', __proto__: { tomorrow: '3' } }),
  ).toEqual({ today: '1' });
  expect(pickTandrivelDateValues('today')).toEqual({});
});
