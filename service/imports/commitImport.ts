import { LIMITS } from '../accounts/accountRecord.ts';
import { countRows } from '../http/listRows.ts';
import { foldText } from '../openDatabase.ts';
import { Problem } from '../problem.ts';
import { type Service, timeText } from '../service.ts';
import { createSnippet } from '../snippets/saveSnippet.ts';
import { findSnippet } from '../snippets/snippetStore.ts';
import { trashSnippet } from '../snippets/snippetTrash.ts';
import { convertRow } from './convertRow.ts';
import { libraryTriggers } from './libraryTriggers.ts';
import { triggerOf } from './previewImport.ts';
import { readSnippetFile } from './readSnippetFile.ts';

/** What a preview read that can't be read from the file again. */
interface Pair {
  trigger: string;
  value: string;
  name?: string | null | undefined;
}

/** Finds the folder of this name or makes it; without room for another one the snippet stays loose. */
const folderFinder = (service: Service, accountId: number) => {
  const { db } = service;
  const held = { from: 'folders', where: [['user_id = ? AND destroy_time IS NULL', accountId]] } as const;
  const known = new Map(
    db
      .all<{ id: number; name: string }>(
        'SELECT id, name FROM folders WHERE user_id = ? AND destroy_time IS NULL',
        accountId,
      )
      .map(({ id, name }) => [foldText(name), id]),
  );
  return (name: string): number[] | null => {
    if (name.length < 2 || name.length > 70) return null;
    let id = known.get(foldText(name));
    if (id === undefined && countRows(db, held) < LIMITS.maxResourceFolders) {
      const now = timeText(service.now());
      id = db.insert('folders', { user_id: accountId, name, created_at: now, updated_at: now });
      known.set(foldText(name), id);
    }
    return id === undefined ? null : [id];
  };
};

/** Nothing of the user's is overwritten: only untouched starter snippets make way, into the trash. */
export const commitImport = (
  service: Service,
  accountId: number,
  source: string | readonly Pair[],
  selectedKeys: readonly string[] | undefined,
) =>
  service.db.transaction(() => {
    const { own, starters } = libraryTriggers(service, accountId);
    const folderOf = folderFinder(service, accountId);
    const selected = selectedKeys && new Set(selectedKeys);
    const seen = new Set<string>();
    const result = { imported: 0, skipped: 0, skippedExisting: 0, skippedDuplicate: 0, failed: 0 };

    const rows =
      typeof source === 'string'
        ? (readSnippetFile(source)?.rows ?? [])
        : source.map(({ trigger, value, name }) => ({ trigger, value, name, html: false }));
    for (const row of rows) {
      const converted = convertRow(row);
      if (!('fields' in converted)) continue;
      const trigger = triggerOf(converted.fields);
      const key = trigger.toLowerCase();
      if (selected && !selected.has(key)) continue;
      if (seen.has(key)) {
        result.skippedDuplicate += 1;
        continue;
      }
      seen.add(key);
      if (own.has(trigger)) {
        result.skippedExisting += 1;
        continue;
      }
      try {
        const fields = { ...converted.fields, resource_folders_ids: folderOf(converted.folder) };
        createSnippet(service, accountId, fields);
      } catch (error) {
        if (!(error instanceof Problem)) throw error;
        result.failed += 1;
        continue;
      }
      result.imported += 1;
      const starter = starters.get(trigger);
      if (starter) trashSnippet(service, findSnippet(service, accountId, starter));
    }
    result.skipped = result.skippedExisting + result.skippedDuplicate;
    return result;
  });
