import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { UsageRow } from '#renderer/dashboard/data/usageRows.ts';
import type { ResultHistoryEntry } from '#shared/records.ts';
import { staticT, type Translate } from '#shared/translate.ts';
import { assignLocalResults } from './localResults.ts';
import {
  formatCreditsLabel,
  groupRowsByDate,
  modelTierLabel,
  startDateForRange,
  totalCredits,
  usageDescription,
  usageStatus,
  usageTitle,
} from './usageDisplay.ts';

const t = (...[key, values]: Parameters<Translate>) => staticT('en', key, values);

beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 2, 3, 12), toFake: ['Date'] }));
afterEach(() => void vi.useRealTimers());

test.each([
  [0.004, 'No credits'],
  ['many', 'No credits'],
  [1, '1 credit'],
  [1.5, '1.50 credits'],
  [2.999, '3.00 credits'],
])('%s credits read "%s"', (credits, text) => {
  expect(formatCreditsLabel(credits, t)).toBe(text);
});

test.each([
  [{ status: 'pending' }, 'pending'],
  [{}, 'completed'],
  [{ error_occurred: true, error_type: 'user_canceled' }, 'cancelled'],
  [{ error_occurred: true, error_type: 'TIMEOUT' }, 'failed'],
])('%j is %s', (row, status) => {
  expect(usageStatus({ id: 1, ...row })).toBe(status);
});

test.each([
  [
    { feature_type: 'whisper', duration_seconds: 75.4, word_count: 9 },
    'Converted 1m 15s of speech into 9 words',
  ],
  [
    { feature_type: 'whisper', duration_seconds: 12.34, word_count: 9 },
    'Converted 12.3s of speech into 9 words',
  ],
  [
    { feature_type: 'whisper', duration_seconds: 59.97, word_count: 9 },
    'Converted 1m 0s of speech into 9 words',
  ],
  [
    { feature_type: 'whisper', duration_seconds: 119.6, word_count: 9 },
    'Converted 2m 0s of speech into 9 words',
  ],
  [{ feature_type: 'whisper', duration_seconds: 9 }, 'No speech detected'],
  [{ feature_type: 'whisper', status: 'failed', error_type: 'NO_AUDIO' }, 'No speech detected'],
  [
    { feature_type: 'whisper', status: 'failed', error_type: 'OUTSIDE_FAILED' },
    'DU Ruvavo is unavailable right now. Please try again in a few minutes.',
  ],
  [{ feature_type: 'whisper', status: 'cancelled' }, 'Cancelled'],
  [{ feature_type: 'ai_command', command_text: 'Shorten' }, 'Shorten'],
])('%j is told as "%s"', (row, text) => {
  expect(usageDescription({ id: 1, ...row }, t)).toBe(text);
});

test('names, qualities and sums take what the service tells', () => {
  expect(
    usageTitle({ id: 1, feature_type: 'ai_command', command_source: 'enhance', command_name: 'X' }, t),
  ).toBe('AI Enhance');
  expect(
    ['GPT-5.1-mini', 'gpt-5', 'gpt-4o-mini', 'whisper-1'].map((model) => modelTierLabel(model, t)),
  ).toEqual(['Best quality', 'Standard', 'Fast', '']);
  expect(totalCredits({ id: 1, ai_speech_credits_consumed: 2, credits: 3 })).toBe(5);
});

test('days begin at the local midnight', () => {
  expect(startDateForRange('7d')).toBe(new Date(2026, 1, 25).toISOString());
  expect(startDateForRange('all')).toBeNull();
  const times = [
    new Date(2026, 2, 3, 0, 1),
    new Date(2026, 2, 2, 23, 59),
    new Date(2026, 0, 2),
    new Date(2025, 0, 2),
  ];
  const rows = times.map((time, id) => ({ id, created_at: time.toISOString() }));
  expect(groupRowsByDate(rows, t, 'en').map(({ label }) => label)).toEqual([
    'Today',
    'Yesterday',
    'January 2',
    'January 2, 2025',
  ]);
});

const used = (id: number, second: number, more: Partial<UsageRow> = {}): UsageRow => ({
  id,
  feature_type: 'ai_command',
  created_at: new Date(2026, 2, 3, 10, 0, second).toISOString(),
  ...more,
});
const kept = (id: number, second: number, more: Partial<ResultHistoryEntry> = {}) =>
  ({
    id,
    featureType: 'ai_command',
    createdAt: new Date(2026, 2, 3, 10, 0, second).toISOString(),
    ...more,
  }) as ResultHistoryEntry;

test.each<[string, UsageRow[], ResultHistoryEntry[], object]>([
  ['the nearer run only', [used(1, 0), used(2, 8)], [kept(9, 10)], { 2: 9 }],
  ['each its own', [used(1, 0), used(2, 30)], [kept(8, 31), kept(9, 1)], { 1: 9, 2: 8 }],
  ['the run that it names', [used(1, 0), used(2, 30)], [kept(9, 30, { usageId: 1 })], { 1: 9 }],
  ['nothing five minutes away', [used(1, 0)], [kept(9, 301)], {}],
  ['nothing of another kind', [used(1, 0)], [kept(9, 0, { featureType: 'whisper' })], {}],
  ['nothing of another price', [used(1, 0, { ai_credits_consumed: 2 })], [kept(9, 0, { credits: 3 })], {}],
  ['nothing asked otherwise', [used(1, 0, { command_text: 'a' })], [kept(9, 0, { commandText: 'b' })], {}],
  [
    'a prompt that the service has cut',
    [used(1, 0, { command_text: 'a'.repeat(300) })],
    [kept(9, 0, { commandText: ` ${'a'.repeat(400)}` })],
    { 1: 9 },
  ],
])('a kept result belongs to %s', (_, rows, entries, found) => {
  const pairs = [...assignLocalResults(rows, entries)].map(([id, entry]) => [id, entry.id]);
  expect(Object.fromEntries(pairs)).toEqual(found);
});
