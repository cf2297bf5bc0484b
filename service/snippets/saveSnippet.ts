import { LIMITS } from '../accounts/accountRecord.ts';
import { limitReached, notFound, Problem } from '../problem.ts';
import { type Service, timeText } from '../service.ts';
import { checkSnippet, type SnippetFields } from './snippetFields.ts';
import { announceChange, findSnippet, type SnippetRow, watchersOf } from './snippetStore.ts';

/** The folder that a snippet goes into: the account's own, and with room left. */
const folderFor = ({ db }: Service, accountId: number, fields: SnippetFields, current: number | null) => {
  const folderId = fields.resource_folders_ids?.[0] ?? null;
  const isTrashed = 'SELECT count(*) FROM folders WHERE id = ? AND destroy_time IS NOT NULL';
  // The form can't name a folder that lies in the trash, and its snippets come back with it.
  if (folderId === null) return current && db.value<number>(isTrashed, current) ? current : null;
  if (folderId === current) return folderId;
  const own = 'SELECT count(*) FROM folders WHERE id = ? AND user_id = ? AND destroy_time IS NULL';
  if (!db.value<number>(own, folderId, accountId)) throw notFound('This folder no longer exists.');
  const held = db.value<number>(
    'SELECT count(*) FROM snippets WHERE folder_id = ? AND destroy_time IS NULL',
    folderId,
  );
  if (held >= LIMITS.maxResourceToFolders)
    throw limitReached(`A folder holds at most ${LIMITS.maxResourceToFolders} snippets.`);
  return folderId;
};

const checkTeam = ({ db }: Service, accountId: number, teamId: number) => {
  const member = 'SELECT count(*) FROM team_access WHERE team_id = ? AND account_id = ?';
  if (!db.value<number>(member, teamId, accountId)) throw notFound('This team no longer exists.');
  const held = db.value<number>(
    'SELECT count(*) FROM snippets WHERE team_id = ? AND destroy_time IS NULL',
    teamId,
  );
  if (held >= LIMITS.maxTeamResources)
    throw limitReached(`A team holds at most ${LIMITS.maxTeamResources} snippets.`);
};

const columnsOf = ({ key, prefix, name, value, type, theme, language, tabSize }: SnippetFields) => ({
  key,
  prefix,
  name,
  value,
  type,
  theme,
  language,
  tab_size: tabSize,
});

const choicesText = ({ type, variableChoices }: SnippetFields) =>
  type === 'text' && variableChoices?.length ? JSON.stringify(variableChoices) : null;

/** For callers that have checked the fields and tell the watchers themselves. */
export const insertSnippet = (
  service: Service,
  accountId: number,
  fields: SnippetFields,
  {
    teamId = null,
    folderId = null,
    isStarter = false,
  }: { teamId?: number | null; folderId?: number | null; isStarter?: boolean },
): number => {
  const stamp = service.stamp();
  const now = timeText(stamp);
  return service.db.insert('snippets', {
    user_id: accountId,
    team_id: teamId,
    folder_id: folderId,
    ...columnsOf(fields),
    variable_choices: choicesText(fields),
    is_starter: isStarter,
    created_at: now,
    updated_at: now,
    stamp,
  });
};

export const createSnippet = (
  service: Service,
  accountId: number,
  fields: SnippetFields,
  { teamId = null, isStarter = false }: { teamId?: number | null; isStarter?: boolean } = {},
): SnippetRow =>
  service.db.transaction(() => {
    checkSnippet(fields);
    if (teamId) checkTeam(service, accountId, teamId);
    const folderId = teamId ? null : folderFor(service, accountId, fields, null);
    const id = insertSnippet(service, accountId, fields, { teamId, folderId, isStarter });
    const row = findSnippet(service, accountId, id);
    announceChange(service, watchersOf(service, row));
    return row;
  });

/** Refuses to save over a change that the form has not seen. */
export const updateSnippet = (
  service: Service,
  accountId: number,
  row: SnippetRow,
  fields: SnippetFields,
  expectedUpdatedAt: string | undefined,
): SnippetRow =>
  service.db.transaction(() => {
    if (expectedUpdatedAt && Date.parse(expectedUpdatedAt) !== Date.parse(row.updated_at))
      throw new Problem(409, 'VERSION_CONFLICT', 'This snippet was changed somewhere else in the meantime.');
    checkSnippet(fields, row.key);
    const stamp = service.stamp();
    service.db.update('snippets', row.id, {
      folder_id: row.team_id ? null : folderFor(service, accountId, fields, row.folder_id),
      ...columnsOf(fields),
      variable_choices:
        fields.variableChoices === undefined && fields.type === 'text'
          ? row.variable_choices
          : choicesText(fields),
      is_starter: false,
      // Two saves within a millisecond are still two versions.
      updated_at: timeText(Math.max(stamp, Date.parse(row.updated_at) + 1)),
      stamp,
    });
    announceChange(service, watchersOf(service, row));
    return findSnippet(service, accountId, row.id);
  });
