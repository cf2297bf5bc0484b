/** A large library goes to the main process and back in pieces: keys wait there while it takes one in. */

import { inPieces } from '#shared/inPieces.ts';
import type { RequestAnswer } from '#shared/messages.ts';
import type { Id, Resource, ResourceSyncBatch, ResourceSyncResult } from '#shared/records.ts';
import { ask, request } from '../bridge.ts';

export const ROWS_A_PIECE = 100;
const LETTERS_A_PIECE = 250_000;

export const snippetPieces = <Row extends { value?: unknown }>(rows: readonly Row[], most = ROWS_A_PIECE) =>
  inPieces(rows, { most, letters: LETTERS_A_PIECE, lengthOf: ({ value }) => String(value ?? '').length });

type CachedRow = Resource & { user_id?: Id };

/** Or only what one author has written: other people's texts may be long. */
export const allCachedResources = async (owner?: Id): Promise<CachedRow[]> => {
  const all: CachedRow[] = [];
  for (let after = Number.MIN_SAFE_INTEGER; ; ) {
    const piece: CachedRow[] = await ask('getAllCachedResources', { after, ...(owner && { owner }) }, []);
    const last = piece.at(-1);
    if (!last || last.id <= after) return all;
    all.push(...piece);
    after = last.id;
  }
};

/** Ids that the cache has, as far as a part of a snapshot speaks of them. */
export interface Covered {
  after?: number;
  upTo?: number;
}

export const allCachedTriggers = async (covered: Covered = {}) => {
  const all: RequestAnswer<'listCachedTriggerKeys'> = [];
  for (let after = covered.after ?? 0; ; ) {
    const piece = (await request('listCachedTriggerKeys', { ...covered, after })) ?? [];
    const last = piece.at(-1);
    if (!last || last.id <= after) return all;
    all.push(...piece);
    after = last.id;
  }
};

/** What the cache holds and a snapshot of the whole library lacks. */
const idsToRemove = async (
  { updated, deletedIds, fullSnapshot }: ResourceSyncBatch,
  covered: Covered,
): Promise<Id[]> => {
  if (!fullSnapshot) return deletedIds;
  const kept = new Set(updated.map(({ id }) => Number(id)));
  const cached = await allCachedTriggers(covered);
  const gone = cached.map(({ id }) => id).filter((id) => !kept.has(id));
  return [...deletedIds, ...gone];
};

const IDS_A_PIECE = 500;

/**
 * The cache's time moves with the last piece, so that after an interruption the next sync brings all of them again. What
 * is deleted goes first: nothing old may stand beside what replaces it.
 */
export const applyInPieces = async (
  batch: ResourceSyncBatch,
  covered: Covered = {},
): Promise<ResourceSyncResult | undefined> => {
  const { userId, updated, serverTime, history, unfinished = false } = batch;
  const isPart = covered.after !== undefined || covered.upTo !== undefined;
  const rows = snippetPieces(updated);
  const fitsInOne = rows.length <= 1 && batch.deletedIds.length <= IDS_A_PIECE;
  if (fitsInOne && !(isPart && batch.fullSnapshot)) return request('applyResourceSync', batch);
  const before = (await request('getResourceCacheSyncTime')) ?? '';
  const deletedIds = await idsToRemove(batch, covered);
  const pieces: Pick<ResourceSyncBatch, 'updated' | 'deletedIds'>[] = [];
  for (let at = 0; at < deletedIds.length; at += IDS_A_PIECE) {
    pieces.push({ updated: [], deletedIds: deletedIds.slice(at, at + IDS_A_PIECE) });
  }
  const first = pieces.at(-1);
  if (first && rows[0]) first.updated = rows.shift()!;
  for (const piece of rows) pieces.push({ updated: piece, deletedIds: [] });
  const last = pieces.pop() ?? { updated: [], deletedIds: [] };
  const apply = (
    piece: typeof last,
    more: Pick<ResourceSyncBatch, 'serverTime' | 'unfinished' | 'history'>,
  ) => request('applyResourceSync', { userId, fullSnapshot: false, ...piece, ...more });
  for (const piece of pieces) await apply(piece, { serverTime: before, unfinished: true });
  const result = await apply(last, { serverTime, unfinished, ...(history && { history }) });
  return result && { ...result, inserted: updated.length };
};
