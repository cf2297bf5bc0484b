import { joinConditions } from '../http/listRows.ts';
import type { Service } from '../service.ts';
import { readSnippets, SNIPPETS, type SnippetRow, visibleTo } from './snippetStore.ts';

/** More than anybody chooses from; together they have to fit into one answer. */
const MOST_LETTERS = 20_000_000;

/**
 * The snippets that a typed trigger means: the whole trigger counts before the bare key, and the text as
 * typed before its lower case. The user's own come first.
 */
export const snippetsForTrigger = (service: Service, accountId: number, typed: string): SnippetRow[] => {
  const live = joinConditions([['s.destroy_time IS NULL'], visibleTo(accountId)]);
  for (const text of new Set([typed, typed.toLowerCase()]))
    for (const trigger of ["coalesce(s.prefix, '') || s.key", 's.key']) {
      // To sort them together with their texts takes seconds, and everybody else would wait.
      const found = service.db.all<{ id: number }>(
        `SELECT s.id FROM ${SNIPPETS} WHERE ${live[0]} AND ${trigger} = ?
          ORDER BY s.team_id IS NOT NULL, t.company_id IS NOT NULL, s.id`,
        ...live.slice(1),
        text,
      );
      const ids = found.map(({ id }) => id);
      const rows: SnippetRow[] = [];
      let letters = 0;
      for (const row of readSnippets(service, accountId, ids)) {
        rows.push(row);
        letters += row.value.length;
        if (letters >= MOST_LETTERS) break;
      }
      if (rows.length) return rows;
    }
  return [];
};
