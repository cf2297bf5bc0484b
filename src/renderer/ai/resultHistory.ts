/** The results that the user keeps on this computer. The main process owns them; nothing goes to the server. */
import { authService } from '#renderer/foundation/authService.ts';
import { request, tell, windowBridge } from '#renderer/foundation/bridge.ts';
import type { RequestPayload } from '#shared/messages.ts';
import type { Id, NewResultHistoryEntry, ResultHistoryEntry, ResultRetention } from '#shared/records.ts';

export const RESULT_HISTORY_RETENTION_OPTIONS = ['off', '24h', '7d', '30d', 'forever'] as const;

interface Opened {
  ok: boolean;
  retention: ResultRetention;
}
const CLOSED: Opened = { ok: false, retention: 'off' };

let opening: { userId: string; answer: Promise<Opened> } | null = null;

/** Opens the file once per user: callers at the same time share the one request. */
const initResultHistory = async (): Promise<Opened> => {
  const userId = String(authService.getUserId() ?? authService.getUser().id ?? '');
  if (!userId || !windowBridge()) {
    opening = null;
    return CLOSED;
  }
  if (opening?.userId !== userId) {
    const answer = request('initResultHistoryForUser', { userId }).then((opened) => opened ?? CLOSED);
    const mine = { userId, answer };
    opening = mine;
    answer.catch(() => {
      if (opening === mine) opening = null;
    });
  }
  return opening.answer;
};

export const getResultHistoryRetention = async (): Promise<ResultRetention> => {
  try {
    await initResultHistory();
    return (await request('readResultHistoryRetention'))?.retention ?? 'off';
  } catch {
    return 'off';
  }
};

export const setResultHistoryRetention = async (retention: ResultRetention): Promise<ResultRetention> => {
  await initResultHistory();
  return (await request('writeResultHistoryRetention', { retention }))?.retention ?? 'off';
};

/** Never fails: what is being recorded matters more than its record. */
export const addResultHistoryEntry = async (
  entry: NewResultHistoryEntry,
): Promise<ResultHistoryEntry | null> => {
  try {
    const { ok } = await initResultHistory();
    if (!ok || (await getResultHistoryRetention()) === 'off') return null;
    const createdAt = entry.createdAt ?? new Date().toISOString();
    const kept = (await request('storeResultHistoryEntry', { ...entry, createdAt }))?.data ?? null;
    // A screen that lists the run already has looked for its text too early.
    if (kept) tell('relayAnalyticsUpdated', {});
    return kept;
  } catch {
    return null;
  }
};

export const listResultHistory = async (options: RequestPayload<'listResultHistoryEntries'> = {}) => {
  await initResultHistory();
  const answer = await request('listResultHistoryEntries', options);
  return { retention: answer?.retention ?? 'off', data: answer?.data ?? [] };
};

export const listSavedResultSnippets = async (
  options: RequestPayload<'listSavedResultHistoryEntries'> = {},
) => {
  await initResultHistory();
  const answer = await request('listSavedResultHistoryEntries', options);
  return { retention: answer?.retention ?? 'off', data: answer?.data ?? [] };
};

export const markResultSavedAsSnippet = async (id: Id, resourceId?: Id) => {
  await initResultHistory();
  return (await request('markResultHistoryEntrySaved', { id, resourceId }))?.data ?? null;
};

export const deleteResultHistoryEntry = async (id: Id) => {
  await initResultHistory();
  return request('removeResultHistoryEntry', { id });
};
