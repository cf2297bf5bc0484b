import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createSyncRequests } from './syncRequests.ts';

let passes: { fullResync: boolean; scope: string; end: (result: string | null) => void }[] = [];
let requestSync: ReturnType<typeof createSyncRequests<string>>;

beforeEach(() => {
  vi.useFakeTimers();
  passes = [];
  requestSync = createSyncRequests<string>(
    (_, fullResync, scope) => new Promise((end) => void passes.push({ fullResync, scope, end })),
  );
});
afterEach(() => void vi.useRealTimers());

test('each wish puts the pass off, and all of them get its result', async () => {
  const first = requestSync(7);
  await vi.advanceTimersByTimeAsync(100);
  const second = requestSync('7', { fullResync: true });
  await vi.advanceTimersByTimeAsync(499);
  expect(passes).toHaveLength(0);
  await vi.advanceTimersByTimeAsync(1);
  expect(passes).toMatchObject([{ fullResync: true, scope: 'all' }]);
  passes[0]?.end('done');
  expect(await Promise.all([first, second])).toEqual(['done', 'done']);
});

test('an impatient wish makes a waiting pass run at once', async () => {
  void requestSync(7);
  void requestSync(7, { delayMs: 0 });
  await vi.advanceTimersByTimeAsync(0);
  expect(passes).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(1000);
  expect(passes).toHaveLength(1);
});

test('wishes during a pass share exactly one more, even after a failure', async () => {
  void requestSync(7, { delayMs: 0, scope: 'own' });
  await vi.advanceTimersByTimeAsync(0);
  const later = [requestSync(7, { scope: 'own' }), requestSync(7, { fullResync: true }), requestSync(7)];
  passes[0]?.end(null);
  await vi.advanceTimersByTimeAsync(499);
  expect(passes).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(passes).toHaveLength(2);
  expect(passes[1]).toMatchObject({ fullResync: true, scope: 'all' });
  passes[1]?.end('more');
  expect(await Promise.all(later)).toEqual(['more', 'more', 'more']);
});

test('users do not wait for each other, and nobody is nobody', async () => {
  void requestSync(7, { delayMs: 0 });
  void requestSync(8, { delayMs: 0 });
  await vi.advanceTimersByTimeAsync(0);
  expect(passes).toHaveLength(2);
  expect(await requestSync(null)).toBeNull();
});
