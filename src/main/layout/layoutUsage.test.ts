import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createLayoutUsage } from './layoutUsage.ts';

const HOUR = 60 * 60 * 1000;
const DAY = 24 * HOUR;

let folder: string;
let file: string;
beforeEach(() => {
  vi.useFakeTimers();
  folder = mkdtempSync(join(tmpdir(), 'layout-usage-'));
  file = join(folder, 'layout-usage.json');
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true });
});

const open = (testMode = false) => {
  const usage = createLayoutUsage({ testMode });
  usage.initLayoutUsageStore(file);
  return usage;
};
const saved = () => JSON.parse(readFileSync(file, 'utf8'));

test('a layout is stamped once in six hours, and known after a restart', () => {
  const usage = open();
  const first = Date.now();
  usage.markLayoutUsed('1033');
  vi.advanceTimersByTime(5000);
  expect(saved()).toEqual({ v: 1, used: { 1033: first } });
  vi.advanceTimersByTime(5 * HOUR);
  usage.markLayoutUsed('1033');
  vi.advanceTimersByTime(5000);
  expect(saved().used).toEqual({ 1033: first });
  vi.advanceTimersByTime(2 * HOUR);
  usage.markLayoutUsed('1033');
  vi.advanceTimersByTime(5000);
  expect(saved().used[1033]).toBeGreaterThan(first);
  expect(open().isUsed('1033')).toBe(true);
});

test('old and damaged entries are left out', () => {
  writeFileSync(
    file,
    JSON.stringify({ v: 1, used: { a: Date.now() - 59 * DAY, b: Date.now() - 61 * DAY, c: 'x' } }),
  );
  expect(['a', 'b', 'c'].map(open().isUsed)).toEqual([true, false, false]);
  writeFileSync(file, 'no JSON');
  expect(open().isUsed('a')).toBe(false);
});

test('tests leave no trace', () => {
  open(true).markLayoutUsed('1033');
  vi.advanceTimersByTime(5000);
  expect(existsSync(file)).toBe(false);
});
