import { ownDelimiterOf } from '#shared/snippet/importFile.ts';
import { englishHeading } from './columnWords.ts';
import type { FoundRow } from './foundRow.ts';
import { plainDialect } from './foundRow.ts';
import { readCells, styleOf } from './tableCells.ts';
import { anyDialect, fieldsOf, hasTrigger, percentDialect, rowOf } from './tree.ts';

const OWN_COLUMNS = ['prefix', 'key', 'name', 'type', 'value'];

/** Only one program's macros look like these; all others in the file are its own too. */
const PERCENT_MACROS = /%(?:clipboard|\||fill\w{0,7}:|key:|snippet:)/;

/** What this program has exported itself: each row is a snippet of its own, exactly as it was. */
export const readOwnExport = (text: string): FoundRow[] => {
  const [head = [], ...body] = readCells(text, { delimiter: ownDelimiterOf(text), backslash: false });
  const columns = head.map((name) => name.trim().toLowerCase());
  if (!OWN_COLUMNS.every((name) => columns.includes(name))) return [];
  return body.map((line) => {
    const cell = (name: string) => line[columns.indexOf(name)] ?? '';
    return {
      trigger: cell('prefix') + cell('key'),
      value: cell('value'),
      name: cell('name'),
      html: false,
      dialect: plainDialect,
      own: {
        type: cell('type'),
        folder: cell('folder'),
        theme: cell('theme'),
        language: cell('language'),
        tabSize: cell('tabsize'),
        choices: cell('choices'),
      },
    };
  });
};

const wordsIn = (lines: string[][], column: number) =>
  lines.flatMap((line) => line[column]?.match(/\S+/g) ?? []);

/** Where nothing names the columns behind the trigger: the one with the most words holds the texts. */
const textColumnOf = (lines: string[][]): number => {
  const second = wordsIn(lines, 1);
  const third = wordsIn(lines, 2);
  const more = third.length - second.length || third.join('').length - second.join('').length;
  return more > 0 ? 2 : 1;
};

export const readTable = (text: string): FoundRow[] => {
  const lines = readCells(text, styleOf(text));
  const dialect = PERCENT_MACROS.test(text) ? percentDialect : anyDialect;
  const [head = [], ...body] = lines;
  const cellsOf = (line: string[]) =>
    fieldsOf(head.map((name, index) => [englishHeading(name), line[index]] as const));
  if (head.length > 1 && hasTrigger(cellsOf(head)))
    return body.flatMap((line) => {
      const row = rowOf(cellsOf(line));
      return row ? [{ ...row, dialect }] : [];
    });
  // Without a header that is known: the trigger, its text and perhaps a name. Running text has spaces where triggers stand.
  const looksRight = lines.filter(([trigger = '', value]) => trigger && value && !/\s/.test(trigger.trim()));
  if (looksRight.length * 2 < lines.length) return [];
  const column = textColumnOf(lines);
  return lines.map((line) => ({
    trigger: line[0],
    value: line[column],
    name: line[3 - column],
    html: false,
    dialect,
  }));
};
