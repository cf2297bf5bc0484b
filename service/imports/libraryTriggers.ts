import { createHash } from 'node:crypto';
import { isOwnExport } from '#shared/snippet/importFile.ts';
import { breathe } from '../breathe.ts';
import type { Service } from '../service.ts';
import type { SnippetFields } from '../snippets/snippetFields.ts';

export interface LibraryTriggers {
  own: Set<string>;
  /** Untouched starter snippets by their trigger: an imported one may take their place. */
  starters: Map<string, number>;
  /** How often the library has each snippet, for a file in which several may share a trigger. */
  contents?: Map<string, number>;
}

type Content = Pick<SnippetFields, 'prefix' | 'key' | 'name' | 'type' | 'value'>;

export const contentOf = ({ prefix, key, name, type, value }: Content): string =>
  createHash('sha1')
    .update(JSON.stringify([prefix, key, name, type, value]))
    .digest('base64');

export const libraryTriggers = ({ db }: Service, accountId: number): LibraryTriggers => {
  const rows = db.all<{ id: number; trigger: string; is_starter: number }>(
    `SELECT id, coalesce(prefix, '') || key AS trigger, is_starter FROM snippets
      WHERE user_id = ? AND team_id IS NULL AND destroy_time IS NULL`,
    accountId,
  );
  return {
    own: new Set(rows.filter(({ is_starter }) => !is_starter).map(({ trigger }) => trigger)),
    starters: new Map(rows.filter(({ is_starter }) => is_starter).map(({ trigger, id }) => [trigger, id])),
  };
};

const ROWS_AT_ONCE = 500;
const LETTERS_AT_ONCE = 1_000_000;

/** What a file has to be compared with. Others are served while a large library is read. */
export const libraryFor = async (
  service: Service,
  accountId: number,
  source: unknown,
): Promise<LibraryTriggers> => {
  const library = libraryTriggers(service, accountId);
  if (typeof source !== 'string' || !isOwnExport(source)) return library;
  const contents = new Map<string, number>();
  for (let last = 0; ; await breathe()) {
    let letters = 0;
    const rows = service.db.until<Content & { id: number }>(
      ({ value }) => {
        letters += value.length;
        return letters >= LETTERS_AT_ONCE;
      },
      `SELECT id, prefix, key, name, type, value FROM snippets
        WHERE user_id = ? AND team_id IS NULL AND destroy_time IS NULL AND NOT is_starter AND id > ?
        ORDER BY id LIMIT ${ROWS_AT_ONCE}`,
      accountId,
      last,
    );
    if (rows.length === 0) return { ...library, contents };
    for (const row of rows) {
      const content = contentOf(row);
      contents.set(content, (contents.get(content) ?? 0) + 1);
      last = row.id;
    }
  }
};

/**
 * Answers for one row after the other whether the library has it. In an export of this program each row is a snippet
 * of its own, and an import that broke off may have brought only the first of a trigger.
 */
export const findsInLibrary = ({ own, contents }: LibraryTriggers) => {
  const left = new Map(contents);
  return (fields: Content): boolean => {
    if (!contents) return own.has((fields.prefix ?? '') + fields.key);
    const content = contentOf(fields);
    const count = left.get(content) ?? 0;
    left.set(content, count - 1);
    return count > 0;
  };
};
