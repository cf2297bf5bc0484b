import type { AdminAccount, FoundUsers } from './adminRecords.ts';

export interface FoundPage {
  data?: AdminAccount[];
  isFirstPage?: boolean;
  query?: string | null;
  totalCount?: number;
}

/** The first page of a search takes the place of the list, later ones are added. No user stands there twice. */
export const mergeFoundUsers = (state: FoundUsers, payload: FoundPage | AdminAccount[]): FoundUsers => {
  const page: FoundPage = Array.isArray(payload) ? { data: payload } : payload;
  const query = page.query ?? null;
  const isNew = page.isFirstPage !== false || (query !== null && query !== state.autocompleteUsersQuery);
  const byId = new Map((isNew ? [] : state.autocompleteUsers).map((user) => [user.id, user]));
  for (const user of Array.isArray(page.data) ? page.data : [])
    if (user.id && !byId.has(user.id)) byId.set(user.id, user);
  return {
    autocompleteUsers: [...byId.values()],
    autocompleteUsersQuery: query ?? state.autocompleteUsersQuery,
    totalAutocompleteUsers: page.totalCount || state.totalAutocompleteUsers,
  };
};
