/** The server has lost snippets that this computer still has: they are kept here, and go back once their owner is there. */
import type { Id, LastHeard, Resource, SyncedRow } from '#shared/records.ts';
import { apiClient, type Wrapped } from '../apiClient.ts';
import { authService } from '../authService.ts';
import { ask, request } from '../bridge.ts';
import { allCachedResources, snippetPieces } from './cachePieces.ts';

const ANSWER_MS = 5000;
const ROWS_A_REQUEST = 50;

const ownAddress = (): string =>
  authService.getUser().email || authService.getLocalStorageItem('email') || '';

const NOTHING: LastHeard = { history: null, newest: null };

/** How the server is told what this computer has heard last. */
export const lastHeardHeaders = async (): Promise<Record<string, string>> => {
  const { history, newest } = (await ask('getLastHeard', undefined, NOTHING)) ?? NOTHING;
  return {
    ...(history && { 'X-Known-History': history }),
    // For servers that tell no history.
    ...(newest && { 'X-Newest-Snippet': `${newest.id} ${newest.createdAt} ${newest.updatedAt}` }),
  };
};

/** Before a snapshot replaces the library: keeps what only the library has, or has in a newer version. */
export const keepWhatIsMissing = async (snapshot: readonly SyncedRow[], since?: string): Promise<void> => {
  const held = new Map(snapshot.map((row) => [Number(row.id), row]));
  const isLost = ({ id, createdAt, updatedAt }: Resource) => {
    const row = held.get(Number(id));
    if (id <= 0 || (since && String(updatedAt) <= since)) return false;
    if (row?.createdAt !== createdAt) return true;
    // A newer version there was made of an older one, when it is known that this one was lost.
    return since ? row.updatedAt !== updatedAt : String(row.updatedAt) < String(updatedAt);
  };
  const ids = (await allCachedResources()).filter(isLost).map(({ id }) => id);
  if (ids.length) await request('keepLostSnippets', { email: ownAddress(), ids });
};

/**
 * Before the library of an ended session is cleared. A server that ends a session on purpose still knows the
 * snippets; one that was emptied, or can't be asked, may leave their last copy here.
 * Answers whether the library may go.
 */
export const keepLibraryIfForgotten = async (): Promise<boolean> => {
  const { history, newest } = (await ask('getLastHeard', undefined, NOTHING)) ?? NOTHING;
  const email = ownAddress();
  if (!newest || !email) return true;
  let since: string | undefined;
  try {
    const reply = await apiClient.post<Wrapped<{ remembered: boolean; forgottenSince?: string }>>(
      '/resources/remembered',
      { ...newest, history },
      { timeout: ANSWER_MS, background: true, bookkeeping: true },
    );
    if (reply.data.data.remembered) return true;
    since = reply.data.data.forgottenSince;
  } catch {
    // Without an answer the snippets are kept: better for nothing than lost.
  }
  try {
    await request('keepLostSnippets', { email, ...(since && { since }) });
    return true;
  } catch (error) {
    console.error('[lostSnippets] the library could not be kept', error);
    return false;
  }
};

/** How many snippets wait here for the account. */
export const countKept = (email: string): Promise<number> => ask('countKeptSnippets', { email }, 0);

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
