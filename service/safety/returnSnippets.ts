import { z } from 'zod';
import { breathe } from '../breathe.ts';
import type { Condition } from '../http/listRows.ts';
import { isChangedSince } from '../http/versions.ts';
import { Problem } from '../problem.ts';
import type { Service } from '../service.ts';
import { createSnippet, updateSnippet } from '../snippets/saveSnippet.ts';
import { type SnippetFields, snippetFields } from '../snippets/snippetFields.ts';
import { findOwnSnippet, type SnippetRow, visibleTo } from '../snippets/snippetStore.ts';
import { lostAfter } from './history.ts';

export const returnedSnippet = snippetFields.extend({
  id: z.number().int(),
  createdAt: z.string(),
  updatedAt: z.string(),
  /** Only what the account has written itself may become its own. */
  isOwn: z.boolean(),
  teamId: z.number().int().nullish(),
  teamName: z.string().nullish(),
  /** The last place in the server's history that the library was told; older programs kept none. */
  history: z.string().max(100).nullish(),
});
type Returned = z.output<typeof returnedSnippet>;

/** What was changed before the loss was known here, and went on purpose. */
const isLost = ({ db }: Service, { history, updatedAt }: Returned): boolean => {
  if (!history) return true;
  const stamp = lostAfter(db, history);
  return stamp !== null && Date.parse(updatedAt) > stamp;
};

interface Return {
  snippet_id: number;
  version: string;
  returned_at: string;
}

/** What has become of it if another computer has brought it back already. */
const findReturn = ({ db }: Service, accountId: number, { id, createdAt }: Returned) => {
  const [visible, ...values] = visibleTo(accountId);
  return db.one<Return>(
    `SELECT r.* FROM returned r JOIN snippets s ON s.id = r.snippet_id
      WHERE r.lost_id = ? AND r.lost_created_at = ? AND (${visible}) ORDER BY r.version DESC LIMIT 1`,
    id,
    createdAt,
    ...values,
  );
};

/** The version that the server still has, for the same snippet and not another one that got its number. */
const olderVersion = (service: Service, accountId: number, { id, createdAt }: Returned) => {
  const same = service.db.value<number>(
    'SELECT count(*) FROM snippets WHERE id = ? AND created_at = ? AND destroy_time IS NULL',
    id,
    createdAt,
  );
  return same ? findOwnSnippet(service, accountId, id) : undefined;
};

/** The number alone could be another team's by now. */
const teamOf = ({ db }: Service, accountId: number, { teamId, teamName }: Returned): number | null =>
  db.value<number | undefined>(
    `SELECT id FROM teams WHERE id = ? AND name = ?
      AND id IN (SELECT team_id FROM team_access WHERE account_id = ?)`,
    teamId ?? 0,
    teamName ?? '',
    accountId,
  ) ?? null;

const withSameTrigger = (
  { db }: Service,
  accountId: number,
  fields: Pick<SnippetFields, 'key' | 'prefix'>,
  teamId: number | null,
  [which, ...values]: Condition,
) =>
  // Each of them by its own index: one condition for both would read everybody's snippets.
  db.one<SnippetRow>(
    `SELECT * FROM snippets WHERE ${teamId ? 'team_id = ?' : 'user_id = ? AND team_id IS NULL'}
      AND destroy_time IS NULL AND key = ? AND prefix IS ? AND ${which} ORDER BY id LIMIT 1`,
    teamId ?? accountId,
    fields.key,
    fields.prefix,
    ...values,
  );

type Fields = Omit<SnippetFields, 'resource_folders_ids'>;

const addLost = (service: Service, accountId: number, fields: Fields, teamId: number | null) => {
  const find = (which: Condition) => withSameTrigger(service, accountId, fields, teamId, which);
  // Pictures make texts long: of those with another length not even the text is read. With AND it would be.
  const isSame = 'iif(octet_length(value) = octet_length(?), value = ?, false)';
  if (find([isSame, fields.value, fields.value])) return undefined;
  const starter = find(['is_starter']);
  return starter
    ? updateSnippet(service, accountId, starter, fields)
    : createSnippet(service, accountId, { ...fields, resource_folders_ids: null }, { teamId });
};

/**
 * What was changed here since the loss stays, such as a new name, and all else becomes as it was. Of a text that was
 * written anew there are two then: nobody can tell which of them is still wanted.
 */
const renew = (service: Service, accountId: number, held: SnippetRow, fields: Fields, known: number) => {
  const isNewHere = (name: string) => isChangedSince(held, name, known);
  if (isNewHere('value') && held.value !== fields.value)
    return addLost(service, accountId, fields, held.team_id);
  const older = Object.entries(fields).filter(([name]) => !isNewHere(name));
  const renewed = updateSnippet(service, accountId, held, Object.fromEntries(older));
  return renewed.updated_at === held.updated_at ? undefined : renewed;
};

const returnOne = (service: Service, accountId: number, row: Returned): boolean => {
  const { id, createdAt, updatedAt, history, isOwn } = row;
  if (!isLost(service, row)) return false;
  const earlier = findReturn(service, accountId, row);
  if (earlier && earlier.version >= updatedAt) return false;
  const held = earlier
    ? findOwnSnippet(service, accountId, earlier.snippet_id)
    : olderVersion(service, accountId, row);
  if (held?.updated_at === updatedAt || (held && !history && held.updated_at > updatedAt)) return false;
  // Its folder was named only in the lost row.
  const { resource_folders_ids: _, ...fields } = snippetFields.parse(row);
  const teamId = held ? held.team_id : teamOf(service, accountId, row);
  if (!held && !teamId && !isOwn) return false;
  const known = Math.max(Date.parse(updatedAt), Date.parse(earlier?.returned_at ?? updatedAt));
  const back = held
    ? renew(service, accountId, held, fields, known)
    : addLost(service, accountId, fields, teamId);
  if (!back) return false;
  service.db.change(
    `INSERT OR REPLACE INTO returned (lost_id, lost_created_at, snippet_id, version, returned_at)
      VALUES (?, ?, ?, ?, ?)`,
    id,
    createdAt,
    back.id,
    updatedAt,
    back.updated_at,
  );
  return true;
};

/**
 * Takes back what the server has lost and a computer still has. Answers how many it had really lost. After a restore
 * all programs send theirs at once, so others are served between the rows.
 */
export const returnSnippets = async (service: Service, accountId: number, rows: readonly Returned[]) => {
  let returned = 0;
  const refused: number[] = [];
  for (const row of rows) {
    try {
      if (service.db.transaction(() => returnOne(service, accountId, row))) returned += 1;
    } catch (error) {
      // A snippet that no longer fits must not keep the others out.
      if (!(error instanceof Problem)) throw error;
      refused.push(row.id);
    }
    await breathe();
  }
  return { returned, refused };
};
