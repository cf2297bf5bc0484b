import { setImmediate as breathe } from 'node:timers/promises';
import { z } from 'zod';
import { Problem } from '../problem.ts';
import type { Service } from '../service.ts';
import { createSnippet, updateSnippet } from '../snippets/saveSnippet.ts';
import { type SnippetFields, snippetFields } from '../snippets/snippetFields.ts';
import { findOwnSnippet, type SnippetRow } from '../snippets/snippetStore.ts';

export const returnedSnippet = snippetFields.extend({
  id: z.number().int(),
  createdAt: z.string(),
  updatedAt: z.string(),
  /** Only what the account has written itself may become its own. */
  isOwn: z.boolean(),
  teamId: z.number().int().nullish(),
  teamName: z.string().nullish(),
});
type Returned = z.output<typeof returnedSnippet>;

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
) =>
  // Each of them by its own index: one condition for both would read everybody's snippets.
  db.all<SnippetRow>(
    `SELECT * FROM snippets WHERE ${teamId ? 'team_id = ?' : 'user_id = ? AND team_id IS NULL'}
      AND destroy_time IS NULL AND key = ? AND prefix IS ?`,
    teamId ?? accountId,
    fields.key,
    fields.prefix,
  );

const returnOne = (service: Service, accountId: number, row: Returned): boolean => {
  // Its folder was named only in the lost row.
  const { resource_folders_ids: _, ...fields } = snippetFields.parse(row);
  const held = olderVersion(service, accountId, row);
  if (held) {
    if (held.updated_at >= row.updatedAt) return false;
    updateSnippet(service, accountId, held, fields);
    return true;
  }
  const teamId = teamOf(service, accountId, row);
  if (!teamId && !row.isOwn) return false;
  const others = withSameTrigger(service, accountId, fields, teamId);
  // Another computer has brought the snippet back already.
  if (others.some(({ value }) => value === fields.value)) return false;
  const starter = others.find(({ is_starter }) => is_starter);
  if (starter) updateSnippet(service, accountId, starter, fields);
  else createSnippet(service, accountId, { ...fields, resource_folders_ids: null }, { teamId });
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
