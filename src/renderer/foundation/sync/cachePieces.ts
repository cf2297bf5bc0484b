/** A large library goes to the main process and back in pieces: keys wait there while it takes one in. */
import type { Id, Resource, ResourceSyncBatch, ResourceSyncResult } from '#shared/records.ts';
import { ask, request } from '../bridge.ts';

export const ROWS_A_PIECE = 100;

type CachedRow = Resource & { user_id?: Id };

export const allCachedResources = async (): Promise<CachedRow[]> => {
  const all: CachedRow[] = [];
  for (let after = Number.MIN_SAFE_INTEGER; ; ) {
    const piece: CachedRow[] = await ask('getAllCachedResources', { after }, []);
    const last = piece.at(-1);
    if (!last || last.id <= after) return all;
    all.push(...piece);
    after = last.id;
  }
};

/** What the cache holds and a snapshot of the whole library lacks. */
const idsToRemove = async ({ updated, deletedIds, fullSnapshot }: ResourceSyncBatch): Promise<Id[]> => {
  if (!fullSnapshot) return deletedIds;
  const kept = new Set(updated.map(({ id }) => Number(id)));
  const cached = await request('listCachedTriggerKeys');
  return [...deletedIds, ...(cached ?? []).map(({ id }) => id).filter((id) => !kept.has(id))];
};

/** The cache's time moves with the last piece, so that after an interruption the next sync brings all of them again. */
export const applyInPieces = async (batch: ResourceSyncBatch): Promise<ResourceSyncResult | undefined> => {
  const { userId, updated, serverTime } = batch;
  if (updated.length <= ROWS_A_PIECE) return request('applyResourceSync', batch);
  const before = (await request('getResourceCacheSyncTime')) ?? '';
  const deletedIds = await idsToRemove(batch);
  for (let at = 0; ; at += ROWS_A_PIECE) {
    const isLast = at + ROWS_A_PIECE >= updated.length;
    const result = await request('applyResourceSync', {
      userId,
      updated: updated.slice(at, at + ROWS_A_PIECE),
      deletedIds: isLast ? deletedIds : [],
      serverTime: isLast ? serverTime : before,
      fullSnapshot: false,
    });
    if (isLast) return result && { ...result, inserted: updated.length };
  }
};
