import { LIMITS } from '../accounts/accountRecord.ts';
import { readChange } from '../http/readBody.ts';
import { nextVersion } from '../http/versions.ts';
import { limitReached, notFound } from '../problem.ts';
import { type Service, timeText } from '../service.ts';
import { checkSnippet, type SnippetFields, snippetFields } from './snippetFields.ts';
import { announceChange, findSnippet, type SnippetRow, snippetRecord, watchersOf } from './snippetStore.ts';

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

/** Whatever the form doesn't send stays as it is, and what it has not seen is not replaced. */
export const updateSnippet = (
  service: Service,
  accountId: number,
  row: SnippetRow,
  body: unknown,
): SnippetRow =>
  service.db.transaction(() => {
    const change = readChange(snippetFields, body);
    const current = snippetRecord(row);
    const version = nextVersion({ service, body, row, current, change });
    const fields = { ...current, ...change };
    checkSnippet(fields, current);
    service.db.update('snippets', row.id, {
      folder_id: row.team_id ? null : folderFor(service, accountId, fields, row.folder_id),
      ...columnsOf(fields),
      variable_choices: choicesText(fields),
      is_starter: false,
      ...version,
      stamp: service.stamp(),
    });
    announceChange(service, watchersOf(service, row));
    return findSnippet(service, accountId, row.id);
  });
