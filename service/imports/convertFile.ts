import { NoCounterpart, type Part, type PlaceholderNames } from './content/parts.ts';
import { type ConvertedRow, convertRow, type RefusedRow } from './convertRow.ts';
import type { FoundRow, SnippetFile } from './formats/foundRow.ts';

/** Texts within texts may not make more of a file than this. */
const MAX_NESTED_LENGTH = 20_000_000;
const MAX_LEVELS = 10;

const lengthOf = (parts: readonly Part[]) =>
  parts.reduce((sum, part) => sum + (typeof part === 'string' ? part.length : 20), 0);

/** Reads texts that may hold the texts of other rows. */
const textReader = (rows: readonly FoundRow[]) => {
  let byTrigger: Map<unknown, FoundRow> | undefined;
  const read = new Map<FoundRow, Part[]>();
  let nested = 0;

  const partsOf = (row: FoundRow, text: string, level = 0): Part[] => {
    let unnamed = 0;
    return row.dialect(text, {
      html: row.html,
      unnamed: () => {
        unnamed += 1;
        return unnamed === 1 ? 'text' : `text_${unnamed}`;
      },
      snippet: (trigger) => {
        byTrigger ??= new Map(rows.toReversed().map((found) => [found.trigger, found]));
        const inner = byTrigger.get(trigger);
        if (!inner || inner.fault || level >= MAX_LEVELS) throw new NoCounterpart(`snippet ${trigger}`);
        const parts = read.get(inner) ?? partsOf(inner, String(inner.value ?? ''), level + 1);
        read.set(inner, parts);
        nested += lengthOf(parts);
        if (nested > MAX_NESTED_LENGTH) throw new NoCounterpart(`snippet ${trigger}`);
        return parts;
      },
    });
  };
  return (row: FoundRow, text: string) => partsOf(row, text);
};

export const triggerOf = ({ prefix, key }: { prefix: string | null; key: string }): string =>
  (prefix ?? '') + key;

const keyOf = ({ fields }: ConvertedRow) => triggerOf(fields).toLowerCase();

/**
 * Signs that a trigger can't hold here are left out. What remains must still be a trigger of its own: two of
 * the file may differ in nothing else, and "a^" would become a letter that is typed all the time.
 */
const refuseLostSigns = (rows: readonly (ConvertedRow | RefusedRow)[]) => {
  const owners = new Map<string, string>();
  const isWhole = ({ written, fields }: ConvertedRow) => written === triggerOf(fields);
  const converted = rows.filter((row) => 'fields' in row);
  for (const row of [...converted.filter(isWhole), ...converted]) {
    const key = keyOf(row);
    if (!owners.has(key)) owners.set(key, row.written.toLowerCase());
  }
  return rows.map((row): ConvertedRow | RefusedRow =>
    'reason' in row ||
    isWhole(row) ||
    (owners.get(keyOf(row)) === row.written.toLowerCase() && row.fields.key.length > 1)
      ? row
      : { label: row.written, reason: 'triggerNeedsSigns' },
  );
};

export interface ConvertedFile {
  rows: ConvertedRow[];
  refused: RefusedRow[];
}

export const convertFile = ({ rows }: Pick<SnippetFile, 'rows'>, names?: PlaceholderNames): ConvertedFile => {
  const partsOf = textReader(rows);
  const all = refuseLostSigns(rows.map((row) => convertRow(row, partsOf, names)));
  return {
    rows: all.filter((row) => 'fields' in row),
    refused: all.filter((row) => 'reason' in row),
  };
};
