import { z } from 'zod';
import { LIMITS } from '../accounts/accountRecord.ts';
import { csvText } from '../csvText.ts';
import { announce } from '../events/announce.ts';
import { created, csv, listOf, pageOf } from '../http/answer.ts';
import { countRows, type Listing, listRows } from '../http/listRows.ts';
import { idList, isSet, pathId } from '../http/queryValues.ts';
import { readBody, textBetween } from '../http/readBody.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { type Query, type Route, type SignedInCall, user, userLarge } from '../http/route.ts';
import { nextVersion, type Versioned } from '../http/versions.ts';
import { conflict, invalid, limitReached, notFound } from '../problem.ts';
import { type Service, timeText } from '../service.ts';
import { announceChange, findHead, readSnippets, snippetRecord } from '../snippets/snippetStore.ts';

interface FolderRow extends Versioned {
  id: number;
  user_id: number;
  name: string;
  created_at: string;
  destroy_time: string | null;
}

const folderRecord = (row: FolderRow) => ({
  id: row.id,
  name: row.name,
  user_id: row.user_id,
  ...recordTimes(row),
});

const listing = (accountId: number, query: Query): Listing => ({
  columns: '*',
  from: 'folders',
  id: 'id',
  where: [
    ['user_id = ?', accountId],
    [isSet(query.destroy_time) ? 'destroy_time IS NOT NULL' : 'destroy_time IS NULL'],
  ],
  search: ['name'],
  orderBy: {
    created_at: 'created_at',
    updated_at: 'updated_at',
    destroy_time: 'destroy_time',
    name: 'fold(name)',
  },
});

const findFolder = ({ service, caller }: SignedInCall, id: number): FolderRow => {
  const row = service.db.one<FolderRow>(
    'SELECT * FROM folders WHERE id = ? AND user_id = ?',
    id,
    caller.accountId,
  );
  if (!row) throw notFound('This folder no longer exists.');
  return row;
};

const checkName = ({ service: { db }, caller }: SignedInCall, name: string, folderId: number | null) => {
  const others = db.value<number>(
    `SELECT count(*) FROM folders WHERE user_id = ? AND destroy_time IS NULL AND id IS NOT ?
      AND lower_text(name) = lower_text(?)`,
    caller.accountId,
    folderId,
    name,
  );
  if (others) throw conflict('You already have a folder with this name.');
};

const checkRoom = ({ service, caller }: SignedInCall) => {
  if (countRows(service.db, listing(caller.accountId, {})) >= LIMITS.maxResourceFolders)
    throw limitReached(`You can have at most ${LIMITS.maxResourceFolders} folders.`);
};

/** Snippets carry their folder's name, so a change of the folder is a change of theirs. */
const touchSnippets = (service: Service, accountId: number, change: string, folderId: number) => {
  const touched = service.db.change(
    `UPDATE snippets SET ${change} stamp = ? WHERE folder_id = ?`,
    service.stamp(),
    folderId,
  );
  if (touched) announceChange(service, [accountId]);
};

const announceFolders = ({ service, caller }: SignedInCall) =>
  announce(service, 'folders_changed', [caller.accountId]);

const emptyFolder = (service: Service, { id, user_id }: FolderRow) =>
  touchSnippets(service, user_id, 'folder_id = NULL,', id);

const deleteFolder = (service: Service, row: FolderRow) => {
  emptyFolder(service, row);
  service.db.change('DELETE FROM folders WHERE id = ?', row.id);
};

/** Emptying the trash must never reach a folder that was restored meanwhile. */
const requireTrashed = (rows: readonly FolderRow[]) => {
  if (rows.some(({ destroy_time }) => !destroy_time))
    throw invalid('One of these folders is not in the trash.');
  return rows;
};

const folderBody = z.object({ name: textBetween('The name', 2, 70) });

const snippetId = z.number().int().positive();
const membership = z.union([
  z.array(z.object({ id: snippetId })),
  z.object({ added: z.array(snippetId).default([]), removed: z.array(snippetId).default([]) }),
]);

/** Only a change leaves alone what another computer has put there or taken out meanwhile. */
const wantedIn = ({ db }: Service, { id }: FolderRow, wish: z.output<typeof membership>): number[] => {
  if (Array.isArray(wish)) return [...new Set(wish.map((row) => row.id))];
  const held = db.all<{ id: number }>(
    'SELECT id FROM snippets WHERE folder_id = ? AND destroy_time IS NULL',
    id,
  );
  const removed = new Set(wish.removed);
  return [...new Set([...held.map((row) => row.id), ...wish.added])].filter(
    (snippet) => !removed.has(snippet),
  );
};

export const folderRoutes: Route[] = [
  user('GET /secured/resource-folders', ({ service, caller, query }) =>
    pageOf(listRows<FolderRow>(service.db, listing(caller.accountId, query), query), folderRecord),
  ),

  user('GET /secured/resource-folders-count', ({ service, caller, query }) =>
    countRows(service.db, listing(caller.accountId, query)),
  ),

  user('POST /secured/resource-folders', (call) => {
    const { service, caller, body } = call;
    const { name } = readBody(folderBody, body);
    checkName(call, name, null);
    checkRoom(call);
    const now = timeText(service.now());
    const id = service.db.insert('folders', {
      user_id: caller.accountId,
      name,
      created_at: now,
      updated_at: now,
    });
    announceFolders(call);
    return created(folderRecord(findFolder(call, id)));
  }),

  user('PUT /secured/resource-folders/:id', (call) => {
    const { service, caller, params, body } = call;
    const { name } = readBody(folderBody, body);
    const row = findFolder(call, pathId(params.id));
    const { id } = row;
    checkName(call, name, id);
    return service.db.transaction(() => {
      const version = nextVersion({ service, body, row, current: folderRecord(row), change: { name } });
      service.db.update('folders', id, { name, ...version });
      touchSnippets(service, caller.accountId, '', id);
      announceFolders(call);
      return folderRecord(findFolder(call, id));
    });
  }),

  user('DELETE /secured/resource-folders/:id', (call) => {
    const { service, params, query } = call;
    const row = findFolder(call, pathId(params.id));
    service.db.transaction(() => {
      announceFolders(call);
      if (isSet(query.force)) {
        for (const trashed of requireTrashed([row])) deleteFolder(service, trashed);
        return;
      }
      // Its snippets keep it, and stand without a folder while it lies in the trash.
      touchSnippets(service, row.user_id, '', row.id);
      const now = timeText(service.now());
      service.db.update('folders', row.id, { destroy_time: now, updated_at: now });
    });
    return { id: row.id };
  }),

  user('POST /secured/resource-folders-restore/:id', (call) => {
    const { service, params } = call;
    const row = findFolder(call, pathId(params.id));
    if (row.destroy_time) {
      checkName(call, row.name, row.id);
      checkRoom(call);
      service.db.transaction(() => {
        service.db.update('folders', row.id, { destroy_time: null, updated_at: timeText(service.now()) });
        touchSnippets(service, row.user_id, '', row.id);
        announceFolders(call);
      });
    }
    return folderRecord(findFolder(call, row.id));
  }),

  user('DELETE /secured/delete-multiple-resource-folders', (call) => {
    const { service, caller, query } = call;
    const rows = isSet(query.clearAll)
      ? [...listRows<FolderRow>(service.db, listing(caller.accountId, { destroy_time: 'true' }), {}).rows]
      : requireTrashed(idList(query.resourceIds).map((id) => findFolder(call, id)));
    service.db.transaction(() => {
      for (const row of rows) deleteFolder(service, row);
      announceFolders(call);
    });
    return { deleted: rows.length };
  }),

  user('POST /secured/resource-folders/export', ({ service, caller }) =>
    csv(
      csvText([
        ['Name', 'Created', 'Snippets'],
        ...service.db
          .all<{ name: string; created_at: string; held: number }>(
            `SELECT name, created_at, (SELECT count(*) FROM snippets
                WHERE folder_id = folders.id AND destroy_time IS NULL) AS held
              FROM folders WHERE user_id = ? AND destroy_time IS NULL ORDER BY id`,
            caller.accountId,
          )
          .map(({ name, created_at, held }) => [name, created_at, held]),
      ]),
    ),
  ),

  // A list of rows is the folder's whole new membership. Only their ids count: the window's copies may be old.
  userLarge('PUT /secured/bulk-resources-to-folder/:id', (call) => {
    const { service, caller, params, body } = call;
    const { db } = service;
    const wish = readBody(membership, body);
    const folder = findFolder(call, pathId(params.id));
    if (folder.destroy_time) throw notFound('This folder is in the trash.');
    return db.transaction(() => {
      const live: number[] = [];
      for (const id of wantedIn(service, folder, wish)) {
        const { user_id, team_id, destroy_time } = findHead(service, caller.accountId, id);
        if (user_id !== caller.accountId || team_id) throw invalid('Folders hold only your own snippets.');
        // Deleted meanwhile: they keep the folder that they will come back to.
        if (!destroy_time) live.push(id);
        // Others would wait while the rest of a long list is read.
        if (live.length > LIMITS.maxResourceToFolders)
          throw limitReached(`A folder holds at most ${LIMITS.maxResourceToFolders} snippets.`);
      }
      const wanted = JSON.stringify(live);
      const stamp = service.stamp();
      db.change(
        `UPDATE snippets SET folder_id = NULL, stamp = ? WHERE folder_id = ? AND destroy_time IS NULL
          AND id NOT IN (SELECT value FROM json_each(?))`,
        stamp,
        folder.id,
        wanted,
      );
      db.change(
        `UPDATE snippets SET folder_id = ?, stamp = ? WHERE folder_id IS NOT ?
          AND id IN (SELECT value FROM json_each(?))`,
        folder.id,
        stamp,
        folder.id,
        wanted,
      );
      announceChange(service, [caller.accountId]);
      return listOf(readSnippets(service, caller.accountId, live), snippetRecord);
    });
  }),
];
