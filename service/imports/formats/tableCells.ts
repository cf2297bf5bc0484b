/** The cells of a table in text form, also of one that no strict reader takes. */

interface Quoted {
  text: string;
  /** Behind the closing sign. */
  end: number;
}

interface Style {
  delimiter: string;
  /** `\"` is a sign of the text, as some programs write it; else only a doubled one is. */
  backslash: boolean;
}

/** How often the rest of a file is searched for the end of a text that has none. */
const MAX_SEARCHES = 100;

const isLineEnd = (sign: string | undefined) => sign === '\n' || sign === '\r' || sign === undefined;

const isEscaped = (text: string, at: number) => {
  let start = at;
  while (text[start - 1] === '\\') start -= 1;
  return (at - start) % 2 === 1;
};

/** Null when the closing sign is missing: what follows are further rows, not this text. */
const readQuoted = (text: string, from: number, { delimiter, backslash }: Style): Quoted | null => {
  const pieces: string[] = [];
  let start = from;
  let lineEnd: number | undefined;
  for (let at = text.indexOf('"', from); at >= 0; at = text.indexOf('"', at + 1)) {
    if (backslash && isEscaped(text, at)) {
      pieces.push(text.slice(start, at - 1), '"');
      start = at + 1;
      continue;
    }
    if (text[at + 1] === '"') {
      pieces.push(text.slice(start, at + 1));
      at += 1;
      start = at + 1;
      continue;
    }
    let next = at + 1;
    while (text[next] === ' ') next += 1;
    if (text[next] === delimiter || isLineEnd(text[next]))
      return { text: pieces.join('') + text.slice(start, at), end: next };
    // A sign that opens a cell on a later line: the text before was never closed.
    if (text[at - 1] === delimiter) {
      lineEnd ??= text.indexOf('\n', from);
      if (lineEnd >= 0 && lineEnd < at) return null;
    }
  }
  return null;
};

export const readCells = (text: string, style: Style): string[][] => {
  const { delimiter } = style;
  const rows: string[][] = [];
  let row: string[] = [];
  let searches = 0;
  let at = 0;
  while (at < text.length) {
    let open = at;
    while (text[open] === ' ') open += 1;
    const isQuoted = text[open] === '"' && searches < MAX_SEARCHES;
    const quoted = isQuoted ? readQuoted(text, open + 1, style) : null;
    if (quoted) {
      row.push(quoted.text);
      at = quoted.end;
    } else {
      if (isQuoted) searches += 1;
      let end = at;
      while (text[end] !== delimiter && !isLineEnd(text[end])) end += 1;
      row.push(text.slice(isQuoted ? open + 1 : at, end));
      at = end;
    }
    if (text[at] === delimiter) {
      at += 1;
      // A delimiter at the very end has an empty cell behind it.
      if (!isLineEnd(text[at])) continue;
      row.push('');
    }
    at += text[at] === '\r' && text[at + 1] === '\n' ? 2 : 1;
    if (row.some((cell) => cell !== '')) rows.push(row);
    row = [];
  }
  return rows;
};

const SAMPLE_LENGTH = 50_000;

/** `\"` where no text could end. */
const usesBackslash = (sample: string) => /\\"(?!\s*(?:[,;\t|\r\n]|$))/.test(sample);

const looksLikeTrigger = (cell = '') => cell.trim() !== '' && !/\s/.test(cell.trim());

const scoreOf = (rows: string[][]) =>
  rows.filter((row) => row.length > 1 && looksLikeTrigger(row[0]) && row[1]?.trim()).length;

/** The sign that gives most lines a trigger and a text; of equal ones the first in the file. */
export const styleOf = (text: string): Style => {
  const sample = text.slice(0, SAMPLE_LENGTH);
  const backslash = usesBackslash(sample);
  const [best] = ['\t', ',', ';', '|']
    .map((delimiter) => {
      const rows = readCells(sample, { delimiter, backslash });
      return { delimiter, score: scoreOf(rows), first: rows[0]?.[0]?.length ?? 0 };
    })
    .sort((a, b) => b.score - a.score || a.first - b.first);
  return { delimiter: best!.delimiter, backslash };
};
