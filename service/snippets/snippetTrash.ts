import { LIMITS } from '../accounts/accountRecord.ts';
import { invalid, limitReached } from '../problem.ts';
import { type Service, timeText } from '../service.ts';
import {
  announceChange,
  findSnippet,
  recordLoss,
  type SnippetHead,
  type SnippetRow,
  watchersOf,
} from './snippetStore.ts';

const roomInTrash = ({ db }: Service, { user_id, team_id, company_id }: SnippetHead) => {
  const held = team_id
    ? db.value<number>(
        'SELECT count(*) FROM snippets WHERE team_id = ? AND destroy_time IS NOT NULL',
        team_id,
      )
    : db.value<number>(
        'SELECT count(*) FROM snippets WHERE user_id = ? AND team_id IS NULL AND destroy_time IS NOT NULL',
        user_id,
      );
  const limit = company_id
    ? LIMITS.maxDeletedCompanyTeamsResources
    : team_id
      ? LIMITS.maxDeletedTeamsResources
      : LIMITS.maxDeletedResources;
  return held < limit;
};

export const trashSnippet = (service: Service, row: SnippetHead): void => {
  if (row.destroy_time) return;
  if (!roomInTrash(service, row)) throw limitReached('The trash is full. Delete some of its snippets first.');
  service.db.transaction(() => {
    service.db.update('snippets', row.id, { destroy_time: timeText(service.now()), stamp: service.stamp() });
    recordLoss(service, watchersOf(service, row), [row.id]);
  });
};

/** The folder may have been filled up meanwhile. */
const hasRoomIn = ({ db }: Service, folderId: number | null) =>
  folderId !== null &&
  db.value<number>('SELECT count(*) FROM snippets WHERE folder_id = ? AND destroy_time IS NULL', folderId) <
    LIMITS.maxResourceToFolders;

export const restoreSnippet = (service: Service, accountId: number, row: SnippetHead): SnippetRow =>
  service.db.transaction(() => {
    service.db.update('snippets', row.id, {
      destroy_time: null,
      folder_id: hasRoomIn(service, row.folder_id) ? row.folder_id : null,
      stamp: service.stamp(),
    });
    announceChange(service, watchersOf(service, row));
    return findSnippet(service, accountId, row.id);
  });

export const deleteSnippets = (service: Service, rows: readonly SnippetHead[]): void =>
  service.db.transaction(() => {
    for (const { id } of rows) service.db.change('DELETE FROM snippets WHERE id = ?', id);
    // Told at once for all that the same people see, not for each.
    for (const same of Map.groupBy(rows, ({ team_id, user_id }) => team_id ?? -user_id).values())
      recordLoss(
        service,
        watchersOf(service, same[0]!),
        same.map(({ id }) => id),
      );
  });

/** Emptying the trash must never reach a snippet that was restored meanwhile. */
export const requireTrashed = (rows: readonly SnippetHead[]): readonly SnippetHead[] => {
  if (rows.some(({ destroy_time }) => !destroy_time))
    throw invalid('One of these snippets is not in the trash.');
  return rows;
};
