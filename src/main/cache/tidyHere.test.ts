import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { resourceCache as cache } from './resourceCache.ts';

vi.mock('./tidy.ts', () => ({
  startTidying: () => ({ ended: Promise.resolve(new Error('no threads here')), stop() {} }),
}));

test('without its thread the cache is searched and kept small all the same', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'cache-'));
  cache.init(folder, 1);
  const updated = Array.from({ length: 300 }, (_, at) => ({
    id: at + 1,
    key: `k${at}`,
    value: 'word '.repeat(200),
  }));
  cache.applySync({ updated, deletedIds: [], serverTime: 'now', fullSnapshot: false });
  expect(cache.searchLibrary('word')).toEqual([]);
  await vi.waitFor(() => expect(cache.searchLibrary('word', 500)).toHaveLength(300), 5000);
  await vi.waitFor(() => expect(statSync(join(folder, 'resources.sqlite-wal')).size).toBe(0), 5000);
  cache.close();
  rmSync(folder, { recursive: true });
});
