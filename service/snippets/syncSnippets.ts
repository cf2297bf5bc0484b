import { joinConditions } from '../http/listRows.ts';
import { type Service, timeText } from '../service.ts';
import { SNIPPET_COLUMNS, SNIPPETS, type SnippetRow, snippetRecord, visibleTo } from './snippetStore.ts';

/**
 * What a program needs to bring its copy of the library up to date. A row that changes in the very
 * millisecond of `serverTime` is sent again next time, which does no harm; a missed one would.
 */
export const syncSnippets = (service: Service, accountId: number, since: string | undefined) => {
  const { db } = service;
  const now = service.stamp();
  // Windows set their clocks by it. After the computer's was set back it lies before the stamps of later
  // changes, so that some rows travel again and none is missed.
  const serverTime = timeText(Math.min(now, service.now()));
  const from = sinceStamp(service, accountId, since, now);
  const live = joinConditions([['s.destroy_time IS NULL'], visibleTo(accountId)]);
  const rows = (condition: string, ...values: number[]) =>
    db
      .all<SnippetRow>(
        `SELECT ${SNIPPET_COLUMNS} FROM ${SNIPPETS} WHERE ${live[0]} AND ${condition} ORDER BY s.id`,
        ...live.slice(1),
        ...values,
      )
      .map(snippetRecord);

  if (from === null) {
    const updated = rows('true');
    return {
      updated,
      deletedIds: [],
      fullSnapshot: true,
      serverTime,
      // Programs take an empty library for a fault unless they are told that it is meant.
      scopesRestricted: updated.length === 0,
    };
  }
  const joined = 's.team_id IN (SELECT team_id FROM team_access WHERE account_id = ? AND stamp >= ?)';
  return {
    updated: rows(`(s.stamp >= ? OR ${joined})`, from, accountId, from),
    deletedIds: db
      .all<{ snippet_id: number }>(
        `SELECT snippet_id FROM losses WHERE account_id = ? AND stamp >= ?
          AND snippet_id NOT IN (SELECT s.id FROM ${SNIPPETS} WHERE ${live[0]})`,
        accountId,
        from,
        ...live.slice(1),
      )
      .map(({ snippet_id }) => snippet_id),
    fullSnapshot: false,
    serverTime,
    scopesRestricted: false,
  };
};

/** Null when only the whole library will do: the time is none of ours, or from before this account. */
const sinceStamp = ({ db }: Service, accountId: number, since: string | undefined, now: number) => {
  const stamp = Date.parse(since ?? '');
  const created = db.value<string>('SELECT created_at FROM accounts WHERE id = ?', accountId);
  return stamp >= Date.parse(created) && stamp <= now ? stamp : null;
};
