import { Readable } from 'node:stream';
import { breathe } from '../breathe.ts';
import { csvText } from '../csvText.ts';
import type { Service } from '../service.ts';
import { SNIPPET_COLUMNS, SNIPPETS, type SnippetRow } from './snippetStore.ts';

const HEADERS = [
  'Prefix',
  'Key',
  'Name',
  'Type',
  'Value',
  'Folder',
  'Theme',
  'Language',
  'TabSize',
  'Choices',
];

const ROWS_AT_ONCE = 500;
const LETTERS_AT_ONCE = 1_000_000;

const cellsOf = (row: SnippetRow) => [
  row.prefix,
  row.key,
  row.name,
  row.type,
  row.value,
  row.folder_name,
  row.theme,
  row.language,
  row.tab_size,
  row.variable_choices,
];

/** Piece by piece: others are served meanwhile, and a large library would not fit into one text. */
async function* writeRows({ db }: Service, accountId: number) {
  yield csvText([HEADERS]);
  const ids = db
    .all<{ id: number }>(
      'SELECT id FROM snippets WHERE user_id = ? AND team_id IS NULL AND destroy_time IS NULL ORDER BY id',
      accountId,
    )
    .map(({ id }) => id);
  while (ids.length > 0) {
    let letters = 0;
    const rows = db.until<SnippetRow>(
      ({ value }) => {
        letters += value.length;
        return letters >= LETTERS_AT_ONCE;
      },
      `SELECT ${SNIPPET_COLUMNS} FROM ${SNIPPETS} WHERE s.id IN (SELECT value FROM json_each(?)) ORDER BY s.id`,
      JSON.stringify(ids.slice(0, ROWS_AT_ONCE)),
    );
    const last = rows.at(-1)?.id ?? Number.POSITIVE_INFINITY;
    // Some may have been deleted since.
    ids.splice(0, rows.length === 0 ? ROWS_AT_ONCE : ids.findLastIndex((id) => id <= last) + 1);
    yield csvText(rows.map(cellsOf));
    await breathe();
  }
}

export const exportSnippets = (service: Service, accountId: number): Readable =>
  Readable.from(writeRows(service, accountId));
