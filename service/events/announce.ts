import type { Service } from '../service.ts';

/** What the computers of an account read again once they hear of it. */
type News = 'account_updated' | 'ai_commands_changed' | 'folders_changed' | 'teams_changed';

/** After the commit, and once for all that a request changes. */
export const announce = ({ db, events }: Service, news: News, accountIds: Iterable<number>): void => {
  for (const id of accountIds) db.afterCommit(() => events.toAccounts([id], news), `${news} ${id}`);
};
