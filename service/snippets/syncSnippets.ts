import { Readable } from 'node:stream';
import { breathe } from '../breathe.ts';
import { Answer } from '../http/answer.ts';
import { type Condition, joinConditions } from '../http/listRows.ts';
import { type LastHeard, whatIsForgotten } from '../safety/forgotten.ts';
import { placeInHistory } from '../safety/history.ts';
import { type Service, timeText } from '../service.ts';
import { SNIPPET_COLUMNS, SNIPPETS, type SnippetRow, snippetRecord, visibleTo } from './snippetStore.ts';

/** Read and written at once; others are served before the next ones. */
const SLICE = 500;
const LETTERS_A_SLICE = 1_000_000;

/** By way of the indexes: what has changed since is little, whatever the library holds. */
const CHANGED = `s.id IN (
  SELECT id FROM snippets WHERE user_id = ? AND stamp >= ?
  UNION ALL SELECT c.id FROM team_access a JOIN snippets c ON c.team_id = a.team_id AND c.stamp >= ?
    WHERE a.account_id = ?
  UNION ALL SELECT c.id FROM team_access a JOIN snippets c ON c.team_id = a.team_id
    WHERE a.account_id = ? AND a.stamp >= ?)`;

/** How far a program has come with a library that it gets page by page; it hands this back in place of a time. */
interface Progress {
  serverTime: string;
  /** Rows up to this id have arrived. */
  after: number;
  /** Null for the whole library. */
  from: number | null;
}

const readProgress = (since = ''): Progress | null => {
  const [, serverTime, after, from] = /^(\S+) (\d{1,15}) (\d{1,15}|all)$/.exec(since) ?? [];
  if (!serverTime) return null;
  return { serverTime, after: Number(after), from: from === 'all' ? null : Number(from) };
};

const writeProgress = ({ serverTime, after, from }: Progress) => `${serverTime} ${after} ${from ?? 'all'}`;

/**
 * What a program needs to bring its copy of the library up to date. A row that changes in the very
 * millisecond of `serverTime` is sent again next time, which does no harm; a missed one would. So may rows
 * change while a large library is read: the next answer has them once more.
 *
 * With `inPages` an answer ends after about a megabyte and says in `next` how to go on, so that a slow line which
 * breaks loses little. `after` and `upTo` are the ids between which a page is complete.
 */
export const syncSnippets = (
  service: Service,
  accountId: number,
  { since, heard = {}, inPages = false }: { since: string | undefined; heard?: LastHeard; inPages?: boolean },
): Answer => {
  const { db } = service;
  const now = service.stamp();
  // Windows set their clocks by it. After the computer's was set back it lies before the stamps of later
  // changes, so that some rows travel again and none is missed.
  const lost = whatIsForgotten(service, heard);
  const forgotten = lost.forgotten === true;
  const asked = forgotten ? null : readProgress(since);
  const isKnownTime = asked && sinceStamp(service, accountId, asked.serverTime, now) !== null;
  const progress = isKnownTime ? asked : null;
  const serverTime = progress?.serverTime ?? timeText(Math.min(now, service.now()));
  const from = progress ? progress.from : forgotten ? null : sinceStamp(service, accountId, since, now);
  // What a program keeps of a library that was lost here it finds by comparing everything.
  const endsEarly = inPages && !forgotten;
  const [live, ...liveValues] = joinConditions([['s.destroy_time IS NULL'], visibleTo(accountId)]);
  const [changed, ...changedValues]: Condition =
    from === null ? ['true'] : [CHANGED, accountId, from, from, accountId, accountId, from];

  let isLast = false;
  const readSlice = (after: number) => {
    let letters = 0;
    const slice = db.until<SnippetRow>(
      ({ value }) => {
        letters += value.length;
        return letters >= LETTERS_A_SLICE;
      },
      `SELECT ${SNIPPET_COLUMNS} FROM ${SNIPPETS}
        WHERE ${live} AND ${changed} AND s.id > ? ORDER BY s.id LIMIT ${SLICE}`,
      ...liveValues,
      ...changedValues,
      after,
    );
    isLast = slice.length < SLICE && letters < LETTERS_A_SLICE;
    return slice;
  };

  const lostIds = () =>
    db
      .all<{ snippet_id: number }>(
        `SELECT snippet_id FROM losses WHERE account_id = ? AND stamp >= ?
          AND NOT EXISTS (SELECT 1 FROM ${SNIPPETS} WHERE s.id = snippet_id AND ${live})`,
        accountId,
        from,
        ...liveValues,
      )
      .map(({ snippet_id }) => snippet_id);

  async function* write(first: SnippetRow[]) {
    let upTo: number | undefined;
    yield '{"data":{"updated":[';
    for (let slice = first; slice.length > 0; slice = readSlice(slice.at(-1)!.id)) {
      const text = slice.map((row) => JSON.stringify(snippetRecord(row))).join();
      yield slice === first ? text : `,${text}`;
      if (isLast) break;
      if (endsEarly) {
        upTo = slice.at(-1)!.id;
        break;
      }
      await breathe();
    }
    const rest = {
      // With the first page, so that nothing old stands beside what replaces it.
      deletedIds: from === null || progress ? [] : lostIds(),
      fullSnapshot: from === null,
      serverTime,
      // Read after the rows: none of them may be newer.
      history: placeInHistory(db),
      // Programs take an empty library for a fault unless they are told that it is meant.
      scopesRestricted: from === null && first.length === 0 && !progress,
      ...(upTo !== undefined && { upTo, next: writeProgress({ serverTime, after: upTo, from }) }),
      ...(progress && { after: progress.after }),
      // The program keeps what only it still has.
      ...lost,
    };
    yield `],${JSON.stringify(rest).slice(1)}}`;
  }
  // The first rows are read before the answer begins, so that a fault can still be said.
  return new Answer(200, Readable.from(write(readSlice(progress?.after ?? 0))), {
    'content-type': 'application/json; charset=utf-8',
  });
};

/** Null when only the whole library will do: the time is none of ours, or from before this account. */
const sinceStamp = ({ db }: Service, accountId: number, since: string | undefined, now: number) => {
  const stamp = Date.parse(since ?? '');
  const created = db.value<string>('SELECT created_at FROM accounts WHERE id = ?', accountId);
  return stamp >= Date.parse(created) && stamp <= now ? stamp : null;
};
