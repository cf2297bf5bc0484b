import { apiClient, type Wrapped } from '#renderer/foundation/apiClient.ts';
import { appConfig } from '#renderer/foundation/appConfig.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import type { ResourceListQuery, Snippet } from '#renderer/snippets/snippetRecords.ts';
import { EVERY_TYPE } from '#shared/snippet/snippetTypes.ts';
import type { ChooserRow, SnippetPage } from './snippetSearch.ts';

const FOUND_HERE = 20;
/** Without a text: what was used last, for as long as the service is away. */
const USED_LAST = 100;

/** What this computer's copy of the library says to a text. */
export const searchHere = async (text: string): Promise<ChooserRow[]> => {
  const q = text.trim();
  return (await ask('searchCachedResources', { q, limit: q ? FOUND_HERE : USED_LAST })) ?? [];
};

/** A page of the service's list, the newest first. */
export const servicePage = async (q: string, page: number): Promise<SnippetPage | undefined> => {
  const userId = authService.getUserId();
  if (!authService.userIsAuthenticated() || !userId) return undefined;
  const query: ResourceListQuery = {
    page,
    pageSize: appConfig.quickAccessPageSize,
    q,
    orderDirection: 'desc',
    orderBy: 'created_at',
    userId,
    type: EVERY_TYPE,
    all: true,
    reset: page === 0,
  };
  // This computer's copy serves as well: nobody needs to hear that the service is away.
  const { data, headers } = await apiClient.get<Wrapped<Snippet[]>>(
    '/secured/resources',
    { ...query },
    { background: true },
  );
  return { rows: data.data, total: Number(headers['x-total-count']) || data.data.length };
};
