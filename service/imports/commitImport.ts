import { LIMITS } from '../accounts/accountRecord.ts';
import { breathe } from '../breathe.ts';
import { announce } from '../events/announce.ts';
import { countRows } from '../http/listRows.ts';
import { lowerText } from '../openDatabase.ts';
import { Problem } from '../problem.ts';
import { type Service, timeText } from '../service.ts';
import { insertSnippet } from '../snippets/saveSnippet.ts';
import { announceChange, findHead } from '../snippets/snippetStore.ts';
import { trashSnippet } from '../snippets/snippetTrash.ts';
import type { PlaceholderNames } from './content/parts.ts';
import { triggerOf } from './convertFile.ts';
import { inImportThread } from './inImportThread.ts';
import { libraryFor } from './libraryTriggers.ts';
import type { ImportPlan, Pair, PlannedSnippet } from './planImport.ts';

/** Finds the folder of this name or makes it; without room the snippet stays loose. */
const folderFinder = (service: Service, accountId: number) => {
  const { db, now } = service;
  const held = { from: 'folders', where: [['user_id = ? AND destroy_time IS NULL', accountId]] } as const;
  const folders = new Map(
    db
      .all<{ id: number; name: string; count: number }>(
        `SELECT id, name, (SELECT count(*) FROM snippets
            WHERE folder_id = folders.id AND destroy_time IS NULL) AS count
          FROM folders WHERE user_id = ? AND destroy_time IS NULL`,
        accountId,
      )
      .map((folder) => [lowerText(folder.name), folder]),
  );
  return (name: string): number | null => {
    if (name.length < 2 || name.length > 70) return null;
    let folder = folders.get(lowerText(name));
    if (!folder) {
      if (countRows(db, held) >= LIMITS.maxResourceFolders) return null;
      const time = timeText(now());
      const id = db.insert('folders', { user_id: accountId, name, created_at: time, updated_at: time });
      folder = { id, name, count: 0 };
      announce(service, 'folders_changed', [accountId]);
      folders.set(lowerText(name), folder);
    }
    if (folder.count >= LIMITS.maxResourceToFolders) return null;
    folder.count += 1;
    return folder.id;
  };
};

const trashStarter = (service: Service, accountId: number, id: number) => {
  try {
    trashSnippet(service, findHead(service, accountId, id));
  } catch (error) {
    // The trash is full: then both snippets stay.
    if (!(error instanceof Problem)) throw error;
  }
};

/** As many as a window would show. */
const MAX_NAMED = 100;

const read = <Value>(bytes: Uint8Array): Value => JSON.parse(new TextDecoder().decode(bytes)) as Value;

/**
 * Saves piece by piece, and others are answered in between. Whoever asks again after a broken connection
 * finds what was saved already there.
 */
export const commitImport = async (
  service: Service,
  accountId: number,
  source: string | readonly Pair[],
  selectedKeys: readonly string[] | undefined,
  names: PlaceholderNames,
) => {
  const library = await libraryFor(service, accountId, source);
  const [first, ...pieces] = await inImportThread({ kind: 'plan', source, selectedKeys, library, names });
  const { skippedExisting, skippedDuplicate } = read<Omit<ImportPlan, 'snippets'>>(first!);
  const result = {
    imported: 0,
    skipped: skippedExisting + skippedDuplicate,
    skippedExisting,
    skippedDuplicate,
    failed: 0,
    failedTriggers: [] as string[],
  };
  let folderOf = folderFinder(service, accountId);
  for (const piece of pieces) {
    const snippets = read<PlannedSnippet[]>(piece);
    try {
      service.db.transaction(() => {
        for (const { fields, folder, replaces } of snippets) {
          insertSnippet(service, accountId, fields, { folderId: folderOf(folder) });
          if (replaces) trashStarter(service, accountId, replaces);
        }
      });
      result.imported += snippets.length;
    } catch (error) {
      service.log(`Snippets of an import could not be saved: ${String(error)}`);
      // Folders made for this piece are gone with it.
      folderOf = folderFinder(service, accountId);
      result.failed += snippets.length;
      result.failedTriggers.push(
        ...snippets.map(({ fields }) => triggerOf(fields)).slice(0, MAX_NAMED - result.failedTriggers.length),
      );
    }
    await breathe();
  }
  if (result.imported) announceChange(service, [accountId]);
  return result;
};
