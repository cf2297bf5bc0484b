// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import {
  endOffPeriod,
  markOffLaunchNotice,
  markOffTypedNotice,
  markOwnOff,
  OFF_TIMES_KEY,
  offLaunchNoticeDue,
  offQuietUntilFor,
  offTypedNotices,
  takeOffLaunchCheck,
  takeOffNoteTurn,
} from './offTimes.ts';

const MINUTE = 60_000;
const at = (day: number, hour: number, minute = 0) => new Date(2026, 4, day, hour, minute).getTime();
const stored = () => JSON.parse(localStorage.getItem(OFF_TIMES_KEY) ?? 'null');

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

test('whoever switched off themselves is left in peace for half an hour', () => {
  const now = at(12, 10);
  expect(markOwnOff(7, now)).toBe(now + 30 * MINUTE);
  expect(offQuietUntilFor(7, now)).toBe(now + 30 * MINUTE);
  expect(offLaunchNoticeDue(7, now + 10 * MINUTE)).toBe(false);
  expect(offLaunchNoticeDue(7, now + 31 * MINUTE)).toBe(true);
  endOffPeriod(7);
  expect([offQuietUntilFor(7, now), stored()]).toEqual([0, []]);
  expect(markOwnOff(null, now)).toBe(now + 30 * MINUTE);
  expect(stored()).toEqual([]);
});

test.each([
  [at(12, 23, 30), false],
  [at(13, 1), false],
  [at(13, 4), true],
])('after a notice at ten in the evening, at %d another one is due: %s', (now, due) => {
  markOffLaunchNotice(7, at(12, 22));
  expect(offLaunchNoticeDue(7, now)).toBe(due);
});

test('the last three typed triggers are known, in their order and once each', () => {
  const now = at(12, 10);
  for (const time of [now - 1, now - 4, now - 3, now - 1, now + MINUTE, now - 2])
    markOffTypedNotice(7, time, now);
  expect(offTypedNotices(7, now)).toEqual([now - 2, now - 1, now]);
});

test('what can not be true is thrown away: a time to come, a list that is none', () => {
  const now = at(12, 10);
  const rows = [null, { id: 7 }, { id: '7', ownOffAt: now + 1, typed: 'x', launchAt: 5 }];
  localStorage.setItem(OFF_TIMES_KEY, JSON.stringify(rows));
  expect([offQuietUntilFor(7, now), offTypedNotices(7, now)]).toEqual([0, []]);
  expect(stored()).toEqual([{ id: '7', launchAt: 5 }]);
  localStorage.setItem(OFF_TIMES_KEY, '{');
  expect(offLaunchNoticeDue(7, now)).toBe(true);
});

test('twenty accounts are remembered, and each reads the note once', () => {
  for (let id = 1; id <= 21; id += 1) {
    markOwnOff(id, at(12, 10));
    expect(takeOffNoteTurn(id)).toBe(true);
  }
  expect(stored()).toHaveLength(20);
  expect([takeOffNoteTurn(21), takeOffNoteTurn(1)]).toEqual([false, true]);
  expect([takeOffLaunchCheck(), takeOffLaunchCheck()]).toEqual([true, false]);
});
