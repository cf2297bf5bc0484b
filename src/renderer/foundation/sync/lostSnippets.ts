/** The server has lost snippets that this computer still has: they are kept here, and go back once their owner is there. */
import type { Id, Resource, SyncedRow } from '#shared/records.ts';
import { apiClient, type Wrapped } from '../apiClient.ts';
import { authService } from '../authService.ts';
import { ask, request } from '../bridge.ts';
import { allCachedResources, snippetPieces } from './cachePieces.ts';

const ANSWER_MS = 5000;
const ROWS_A_REQUEST = 50;

const ownAddress = (): string =>
  authService.getUser().email || authService.getLocalStorageItem('email') || '';

/** How the server is told what this computer has heard last. */
export const newestHeader = async (): Promise<Record<string, string>> => {
  const newest = await ask('getNewestCachedSnippet', undefined, null);
  return newest ? { 'X-Newest-Snippet': `${newest.id} ${newest.createdAt} ${newest.updatedAt}` } : {};
};

/** Before a snapshot replaces the library: keeps what only the library has, or has in a newer version. */
export const keepWhatIsMissing = async (snapshot: readonly SyncedRow[]): Promise<void> => {
  const held = new Map(snapshot.map((row) => [Number(row.id), row]));
  const ids = (await allCachedResources())
    .filter(({ id, createdAt, updatedAt }) => {
      const row = held.get(Number(id));
      return id > 0 && (row?.createdAt !== createdAt || String(row.updatedAt) < String(updatedAt));
    })
    .map(({ id }) => id);
  if (ids.length) await request('keepLostSnippets', { email: ownAddress(), ids });
};

/**
 * Before the library of an ended session is cleared. A server that ends a session on purpose still knows the
 * snippets; one that was emptied, or can't be asked, may leave their last copy here.
 * Answers whether the library may go.
 */
export const keepLibraryIfForgotten = async (): Promise<boolean> => {
  const newest = await ask('getNewestCachedSnippet', undefined, null);
  const email = ownAddress();
  if (!newest || !email) return true;
  try {
    const reply = await apiClient.post<Wrapped<{ remembered: boolean }>>('/resources/remembered', newest, {
      timeout: ANSWER_MS,
      background: true,
      bookkeeping: true,
    });
    if (reply.data.data.remembered) return true;
  } catch {
    // Without an answer the snippets are kept: better for nothing than lost.
  }
  try {
    await request('keepLostSnippets', { email });
    return true;
  } catch (error) {
    console.error('[lostSnippets] the library could not be kept', error);
    return false;
  }
};

/** How many snippets wait here for the account. */
export const countKept = async (email: string): Promise<number> => {
  const kept = await ask('listKeptSnippets', undefined, []);
  return kept.find((entry) => entry.email === email.trim().toLowerCase())?.count ?? 0;
};

const toReturn = (row: Resource & { isOwn?: boolean }) => ({
  ...row,
  isOwn: row.isOwn === true,
  variableChoices: row.variableChoices ?? null,
});

/** Answers how many the server had really lost. What it refuses stays here. */
export const returnKept = async (email: string): Promise<number> => {
  const rows = (await request('getKeptSnippets', { email })) ?? [];
  let returned = 0;
  for (const piece of snippetPieces(rows, ROWS_A_REQUEST)) {
    const reply = await apiClient.post<Wrapped<{ returned: number; refused: Id[] }>>(
      '/secured/resources/return',
      piece.map(toReturn),
      { background: true },
    );
    const { refused, returned: count } = reply.data.data;
    returned += count;
    const ids = piece.map(({ id }) => id).filter((id) => !refused.includes(id));
    await request('dropKeptSnippets', { email, ids });
  }
  return returned;
};
