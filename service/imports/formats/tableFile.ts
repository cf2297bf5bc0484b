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

/** An id, a date, or a dash for "none". */
const NO_TEXT =
  /^(?:[-?./]*|[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}|(?:\d{4}|\d\d?)\D{1,2}\d\d?\D{1,2}(?:\d{4}|\d\d?)[日.]?(?:\D{1,6}\d\d?:\d.*)?)$/i;

/** Nobody calls a snippet by a link or by signs such as "→", "é" and "m²". */
const NO_NAME = /^(?:(?=.*[^ -~\p{Lo}])(?!.*(?:\p{L}[\p{L}\p{M}]|\d)).+|[^\p{L}\p{Nd}]+|\w+:\/\/\S+)$/u;

/** In words. */
const A_TEXT = 12;

/** A long number says as much as words do. Chinese and Japanese have no spaces between theirs, which are short. */
const WORDS =
  /(?=\p{L}{0,3}\d)[\p{L}\d.,]{1,8}|[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}]{1,2}|[[\p{L}\p{M}\p{N}]--[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}]]+/gv;
const wordsIn = (cell: string): number => cell.match(WORDS)?.length ?? 1;

/** How much a column says. A group that repeats counts once, and signs that do are marks. */
const weightOf = (lines: string[][], column: number) => {
  const cells = [...new Set(lines.map((line) => line[column]?.trim() ?? ''))];
  const texts = cells.filter((cell) => !NO_TEXT.test(cell));
  const least = texts.length * 2 > lines.length ? A_TEXT : 1;
  const words = texts.map((cell) => Math.max(wordsIn(cell), NO_NAME.test(cell) ? least : 1));
  return { column, words: words.reduce((sum, count) => sum + count, 0), letters: cells.join('').length };
};

/** The one that says most, in words first: a name may be one long word. A later one must say so many times more. */
const textColumnOf = (lines: string[][], columns: number[], times = 1): number =>
  columns
    .map((column) => weightOf(lines, column))
    .reduce((best, one) =>
      one.words > best.words * times || (one.words >= best.words && one.letters > best.letters * times)
        ? one
        : best,
    ).column;

/** The column of the texts may have any heading; notes or the same in another language may follow it. */
const withTextColumn = (names: string[], body: string[][]): string[] => {
  const columns = [...names.keys()].filter((column) => !isTrigger(names[column]!));
  if (names.some(isText) || columns.length === 0) return names;
  const unknown = columns.filter((column) => !isTriggerOrName(names[column]!));
  // Behind an abbreviation, what is called a description may be all that there is.
  const text = textColumnOf(body, unknown.length > 0 ? unknown : columns, 1.5);
  return names.map((name, column) => (column === text ? 'content' : name));
};

export const readTable = (text: string): FoundRow[] => {
  const lines = readCells(text, styleOf(text));
  const dialect = PERCENT_MACROS.test(text) ? percentDialect : anyDialect;
  const [head = [], ...body] = lines;
  const english = head.map(englishHeading);
  // A "Bezeichnung" is a name beside a text, else it may be the text itself.
  const names = english.some(isText)
    ? english
    : english.map((name, column) => (name === 'description' ? head[column]!.trim() : name));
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
  // The trigger's heading may be the only unknown one.
  const headed = [1, 2].find((at) => isText(names[at] ?? '') && isTriggerOrName(names[3 - at] ?? ''));
  const column = headed ?? textColumnOf(lines, [1, 2]);
  return lines.map((line) => ({
    trigger: line[0],
    value: line[column],
    name: line[3 - column],
    html: false,
    dialect,
  }));
};
