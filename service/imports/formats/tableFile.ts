import { ownDelimiterOf } from '#shared/snippet/importFile.ts';
import { englishHeading } from './columnWords.ts';
import type { FoundRow } from './foundRow.ts';
import { plainDialect } from './foundRow.ts';
import { readCells, styleOf } from './tableCells.ts';
import { anyDialect, fieldsOf, isText, isTrigger, isTriggerOrName, percentDialect, rowOf } from './tree.ts';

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

const LONGEST_NAME = 70;

/** How much a column says. A group that repeats counts once; addresses and signs such as "→" are no names, but texts. */
const weightOf = (lines: string[][], column: number): number =>
  [...new Set(lines.map((line) => line[column]?.trim() ?? ''))].reduce((sum, cell) => {
    const mayBeName = /^$|\p{L}[\p{L}\p{M}]|\d/u.test(cell) && !/^\w+:\/\/\S+$/.test(cell);
    return sum + (mayBeName ? cell.length : Math.max(cell.length, LONGEST_NAME));
  }, 0);

/** Of columns with headings that nobody knows the first holds the texts, unless another has far more. */
const textColumnOf = (lines: string[][], [first = -1, ...others]: number[]): number =>
  others.reduce(
    (best, column) => (weightOf(lines, column) > 2 * weightOf(lines, best) ? column : best),
    first,
  );

/** The column of the texts may have any heading. */
const withTextColumn = (names: string[], body: string[][]): string[] => {
  if (names.some(isText)) return names;
  const unknown = [...names.keys()].filter((column) => !isTriggerOrName(names[column]!));
  const text = textColumnOf(body, unknown);
  return names.map((name, column) => (column === text ? 'content' : name));
};

export const readTable = (text: string): FoundRow[] => {
  const lines = readCells(text, styleOf(text));
  const dialect = PERCENT_MACROS.test(text) ? percentDialect : anyDialect;
  const [head = [], ...body] = lines;
  const names = head.map(englishHeading);
  if (names.length > 1 && names.some(isTrigger)) {
    const columns = withTextColumn(names, body);
    return body.flatMap((line) => {
      const row = rowOf(fieldsOf(columns.map((name, index) => [name, line[index]] as const)));
      return row ? [{ ...row, dialect }] : [];
    });
  }
  // Without a header that is known: the trigger, its text and perhaps a name. Running text has spaces where triggers stand.
  const looksRight = lines.filter(([trigger = '', value]) => trigger && value && !/\s/.test(trigger.trim()));
  if (looksRight.length * 2 < lines.length) return [];
  // People write the name before the text, programs behind it. The trigger's heading may be the only unknown one.
  const [, second = '', third = ''] = names;
  const isHeaded = isTriggerOrName(second) && isText(third);
  const column = isHeaded || weightOf(lines, 2) > weightOf(lines, 1) ? 2 : 1;
  return lines.map((line) => ({
    trigger: line[0],
    value: line[column],
    name: line[3 - column],
    html: false,
    dialect,
  }));
};
