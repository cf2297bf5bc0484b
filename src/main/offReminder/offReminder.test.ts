import { expect, test } from 'vitest';
import type { OffReminderSettings } from '#shared/records.ts';
import { createOffReminder } from './offReminder.ts';
import { readRules } from './offReminderRules.ts';

const MINUTE = 60_000;
const NOON = new Date(2026, 4, 12, 12).getTime();

const open = (settings: Partial<OffReminderSettings> = {}, literals = [';sig', 'adr']) => {
  const clock = { now: NOON };
  const reminders: boolean[] = [];
  const rules = { current: readRules(settings) };
  const reminder = createOffReminder({
    rules: () => rules.current,
    literals: () => literals,
    remind: (notified) => reminders.push(notified),
    now: () => clock.now,
  });
  const type = (text: string) => {
    const before = reminders.length;
    // "<" stands for Backspace, "^" for the hotkey.
    for (const ch of Array.from(text)) {
      reminder.feed(
        ch === '<' ? { kind: 'backspace' } : ch === '^' ? { kind: 'hotkey' } : { kind: 'char', ch },
      );
    }
    return reminders.length > before;
  };
  return { clock, reminders, rules, reminder, type };
};

test.each<[typed: string, seen: boolean, how: OffReminderSettings['how'], punctuation?: boolean]>([
  [';sig', true, 'instant'],
  [';SIG', true, 'instant'],
  ['text;sig', true, 'instant'],
  ['adr', true, 'instant'],
  ['quadr', false, 'instant'],
  [';adr', true, 'instant'],
  [';si😀<g', true, 'instant'],
  [';sig', false, 'delimiter'],
  [';sig ', true, 'delimiter'],
  [';sig,', false, 'delimiter'],
  [';sig,', true, 'delimiter', true],
  [';sig', false, 'hotkey'],
  ['sig^', true, 'hotkey'],
  ['sign^', false, 'hotkey'],
  ['si g^', false, 'hotkey'],
])('"%s" reminds: %s, in the mode "%s"', (typed, seen, how, punctuation = false) => {
  expect(open({ how, punctuation }).type(typed)).toBe(seen);
});

test('every quarter of a minute at most, and three notices a day with half an hour between them', () => {
  const { clock, type, reminders } = open();
  for (const after of [0, 10_000, 5000, 29 * MINUTE, MINUTE, 30 * MINUTE, 30 * MINUTE]) {
    clock.now += after;
    type(';sig');
  }
  expect(reminders).toEqual([true, false, false, true, true, false]);
  clock.now += 24 * 60 * MINUTE;
  type(';sig');
  expect(reminders.at(-1)).toBe(true);
});

test.each([
  ['a quiet hour', { quietFrom: NOON - MINUTE, quietUntil: NOON + 59 * MINUTE }, false],
  ['a quiet time of a day', { quietFrom: NOON - MINUTE, quietUntil: NOON + 61 * MINUTE }, true],
  ['a quiet time that begins later', { quietFrom: NOON + 1, quietUntil: NOON + MINUTE }, true],
  ['"Not now"', { snoozedUntil: NOON + 5 * MINUTE }, false],
  ['a snooze that nobody could choose', { snoozedUntil: NOON + 11 * MINUTE }, true],
])('%s', (_, settings, reminds) => {
  expect(open(settings).type(';sig')).toBe(reminds);
});

test('a quiet time that was too long stays without effect, a new one counts', () => {
  const { clock, rules, type } = open({ quietFrom: NOON, quietUntil: NOON + 61 * MINUTE });
  expect(type(';sig')).toBe(true);
  clock.now += 10 * MINUTE;
  expect(type(';sig')).toBe(true);
  clock.now += MINUTE;
  rules.current = readRules({ quietFrom: NOON, quietUntil: clock.now + MINUTE });
  expect(type(';sig')).toBe(false);
});

test('what a page sends is put right', () => {
  const times = [-1, Number.NaN, 'x', ...Array.from({ length: 12 }, (_, at) => at + 1)];
  expect(
    readRules({ how: 'both', hotkey: 'x'.repeat(65), quietUntil: Number.POSITIVE_INFINITY, notified: times }),
  ).toEqual({
    mode: 'instant',
    punctuation: false,
    hotkey: null,
    quietFrom: 0,
    quietUntil: 0,
    snoozedUntil: 0,
    notified: [3, 4, 5, 6, 7, 8, 9, 10, 11, 12],
  });
});
