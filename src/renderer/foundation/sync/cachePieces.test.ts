import { afterEach, expect, test, vi } from 'vitest';
import type { ResourceSyncBatch } from '#shared/records.ts';
import { installFakeBridge } from '../testing/fakeBridge.ts';
import { allCachedResources, applyInPieces, ROWS_A_PIECE } from './cachePieces.ts';

const rows = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, at) => ({ id: from + at, key: `k${from + at}` }));
const COUNT = 2 * ROWS_A_PIECE + 5;
const batch = (fullSnapshot: boolean) =>
  ({
    userId: 7,
    updated: rows(1, COUNT),
    deletedIds: [-1],
    serverTime: 'new',
    fullSnapshot,
  }) as ResourceSyncBatch;

/** A cache that takes in what it is sent, as the main process does. */
const cache = (known: number[]) => {
  const ids = new Set(known);
  let time = 'old';
  const times: string[] = [];
  const bridge = installFakeBridge({
    getResourceCacheSyncTime: () => time,
    listCachedTriggerKeys: (asked) =>
      [...ids]
        .filter((id) => id > (asked?.after ?? 0) && id <= (asked?.upTo ?? Infinity))
        .map((id) => ({ id, key: '', prefix: '' })),
    getAllCachedResources: (asked) =>
      [...ids]
        .sort((a, b) => a - b)
        .filter((id) => id > asked!.after)
        .slice(0, 150)
        .map((id) => ({ id })),
    applyResourceSync({ updated, deletedIds, serverTime }) {
      expect(updated.length).toBeLessThanOrEqual(ROWS_A_PIECE);
      for (const { id } of updated) ids.add(Number(id));
      for (const id of deletedIds) ids.delete(Number(id));
      time = serverTime;
      times.push(time);
      return { inserted: updated.length, updated: 0, deleted: 0, totalAfter: ids.size };
    },
  });
  return { ids, times, bridge };
};
afterEach(() => void vi.unstubAllGlobals());

test('a whole library goes in pieces; what it lacks goes, and its time comes with the last', async () => {
  const { ids, times } = cache([-1, 3, 5000]);
  expect(await applyInPieces(batch(true))).toMatchObject({ inserted: COUNT, totalAfter: COUNT });
  expect([...ids].sort((a, b) => a - b)).toEqual(rows(1, COUNT).map(({ id }) => id));
  expect(times).toEqual(['old', 'old', 'new']);
  expect(await allCachedResources()).toHaveLength(COUNT);
});

test('large snippets travel alone', async () => {
  const { ids, bridge } = cache([]);
  const updated = rows(1, 4).map((row) => ({ ...row, value: row.id === 2 ? 'x'.repeat(5_000_000) : 'x' }));
  await applyInPieces({ ...batch(true), updated } as ResourceSyncBatch);
  expect([...ids]).toEqual([1, 2, 3, 4]);
  expect(
    bridge.payloadsOf('applyResourceSync').map((sent) => (sent as ResourceSyncBatch).updated.length),
  ).toEqual([1, 1, 2]);
});

test('many changes leave what they do not name, and a small batch goes as it is', async () => {
  const { ids, bridge } = cache([5000]);
  await applyInPieces(batch(false));
  expect(ids.has(5000)).toBe(true);
  const small = { ...batch(true), updated: rows(1, 2) } as ResourceSyncBatch;
  await applyInPieces(small);
  expect(bridge.payloadsOf('applyResourceSync').at(-1)).toEqual(small);
});

test('what is deleted goes before the new rows come, and typed triggers wait for the last piece', async () => {
  const { bridge } = cache([5000]);
  const deletedIds = rows(6000, 7100).map(({ id }) => id);
  await applyInPieces({ ...batch(false), deletedIds });
  const sent = bridge.payloadsOf('applyResourceSync') as ResourceSyncBatch[];
  expect(sent.map(({ deletedIds, updated }) => [deletedIds.length, updated.length])).toEqual([
    [500, 0],
    [500, 0],
    [101, 100],
    [0, 100],
    [0, 5],
  ]);
  expect(sent.map(({ unfinished }) => unfinished)).toEqual([true, true, true, true, false]);
});

test('a page of a whole library only speaks of the ids that it covers', async () => {
  const { ids } = cache([1, 2, 3, 4, 5, 6]);
  const page = {
    ...batch(true),
    updated: [{ id: 4 }],
    deletedIds: [],
    unfinished: true,
  } as ResourceSyncBatch;
  await applyInPieces(page, { after: 2, upTo: 5 });
  expect([...ids]).toEqual([1, 2, 4, 6]);
});
