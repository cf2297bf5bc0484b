/** A large library goes to the main process and back in pieces: keys wait there while it takes one in. */

import { inPieces } from '#shared/inPieces.ts';
import type { Id, Resource, ResourceSyncBatch, ResourceSyncResult, SyncedRow } from '#shared/records.ts';
import { ask, request } from '../bridge.ts';

export const ROWS_A_PIECE = 100;
const LETTERS_A_PIECE = 1_000_000;

export const snippetPieces = <Row extends { value?: unknown }>(rows: readonly Row[], most = ROWS_A_PIECE) =>
  inPieces(rows, { most, letters: LETTERS_A_PIECE, lengthOf: ({ value }) => String(value ?? '').length });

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
  const pieces = snippetPieces(updated);
  const lastPiece = pieces.pop() ?? [];
  if (pieces.length === 0) return request('applyResourceSync', batch);
  const before = (await request('getResourceCacheSyncTime')) ?? '';
  const deletedIds = await idsToRemove(batch);
  const apply = (piece: SyncedRow[], more: Pick<ResourceSyncBatch, 'deletedIds' | 'serverTime'>) =>
    request('applyResourceSync', { userId, updated: piece, fullSnapshot: false, ...more });
  for (const piece of pieces) await apply(piece, { deletedIds: [], serverTime: before });
  const result = await apply(lastPiece, { deletedIds, serverTime });
  return result && { ...result, inserted: updated.length };
};
