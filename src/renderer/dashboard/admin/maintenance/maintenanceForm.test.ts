import { expect, test } from 'vitest';
import { minutesIn, scheduleOf } from './maintenanceForm.ts';

test('of what is typed as minutes three digits stay', () => expect(minutesIn('12a34')).toBe('123'));

test.each([
  [
    { eta: '', message: ' \n' },
    { etaMinutes: null, message: null },
  ],
  [
    { eta: '000', message: ' New disks ' },
    { etaMinutes: 0, message: 'New disks' },
  ],
])('the form %j sends %j', (form, sent) => {
  const start = '2026-03-01T10:20';
  const scheduledStartAt = new Date(2026, 2, 1, 10, 20).toISOString();
  expect(scheduleOf({ start, ...form })).toEqual({ scheduledStartAt, ...sent });
});

test('a start that is no time is never sent', () =>
  expect(() => scheduleOf({ start: '', eta: '5', message: '' })).toThrow());
