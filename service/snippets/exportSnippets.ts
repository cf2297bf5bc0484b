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

export const exportSnippets = ({ db }: Service, accountId: number): string =>
  csvText([
    HEADERS,
    ...db
      .all<SnippetRow>(
        `SELECT ${SNIPPET_COLUMNS} FROM ${SNIPPETS}
          WHERE s.user_id = ? AND s.team_id IS NULL AND s.destroy_time IS NULL ORDER BY s.id`,
        accountId,
      )
      .map((row) => [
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
      ]),
  ]);
