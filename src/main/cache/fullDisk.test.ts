import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { resourceCache } from './resourceCache.ts';

const disk = vi.hoisted(() => ({ isFull: false }));
vi.mock('better-sqlite3', async (original) => {
  const { default: Sqlite } = await original<{ default: typeof import('better-sqlite3') }>();
  return {
    /** As on a full disk: without room for what readers share, only who is alone may read. */
    default: class extends Sqlite {
      override pragma(source: string, options?: object) {
        if (source.startsWith('locking_mode')) disk.isFull = false;
        if (disk.isFull) throw Object.assign(new Error('disk I/O error'), { code: 'SQLITE_IOERR_SHMSIZE' });
        return super.pragma(source, options);
      }
    },
  };
});

test('the snippets can be read on a full disk', () => {
  const folder = mkdtempSync(join(tmpdir(), 'full-'));
  resourceCache.init(folder, 7);
  const updated = [{ id: 1, key: 'sig', value: 'Regards' }];
  resourceCache.applySync({ updated, deletedIds: [], serverTime: 'then', fullSnapshot: true });
  resourceCache.close();
  disk.isFull = true;
  resourceCache.init(folder, 7);
  expect(resourceCache.getResourceByKey('sig')?.value).toBe('Regards');
  expect(disk.isFull).toBe(false);
  resourceCache.close();
  rmSync(folder, { recursive: true });
});
