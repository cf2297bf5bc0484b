import type { Dialect } from '../content/dialect.ts';
import type { Reason } from '../reasons.ts';

/** A row as the file has it: nothing is checked yet. */
export interface FoundRow {
  trigger: unknown;
  value: unknown;
  name: unknown;
  /** `value` is markup. */
  html: boolean;
  dialect: Dialect;
  /** Known from the file alone: the row can't become a snippet. */
  fault?: { reason: Reason; what?: string } | undefined;
  /** The remaining columns of this program's own export. */
  own?: { type: string; folder: string; theme: string; language: string; tabSize: string; choices: string };
}

export interface SnippetFile {
  format: string;
  rows: FoundRow[];
}

/** Text in which nothing stands for anything else. */
export const plainDialect: Dialect = (text, { html }) => [html ? { html: text } : text];
