import { apiClient, type Wrapped } from '#renderer/foundation/apiClient.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import type { ChooserRow } from './snippetSearch.ts';

/** Somebody waits for their text. */
const LATE_MS = 3000;

/**
 * The snippet as it is saved by now, since its list may have been open for hours; nothing once it was deleted or
 * withdrawn.
 */
export const savedNow = async (listed: ChooserRow): Promise<ChooserRow | null> => {
  const here = await ask('getCachedResource', listed.id);
  // The service's list may be ahead of this computer's copy for a moment.
  if (here) return (listed.updatedAt ?? '') > (here.updatedAt ?? '') ? listed : here;
  const reply = await apiClient
    .get<Wrapped<Snippet>>(`/secured/resources/${listed.id}`, undefined, {
      bookkeeping: true,
      timeout: LATE_MS,
    })
    .catch(() => undefined);
  const saved = reply?.data.data;
  return saved && !saved.destroyTime ? saved : null;
};
