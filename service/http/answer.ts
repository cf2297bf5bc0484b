import type { ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { breathe } from '../breathe.ts';

/** What a handler answers when plain `{data}` with status 200 won't do. */
export class Answer {
  readonly status: number;
  readonly body: unknown;
  readonly headers: Record<string, string>;

  constructor(status: number, body: unknown, headers: Record<string, string> = {}) {
    this.status = status;
    this.body = body;
    this.headers = headers;
  }
}

export interface Page<Row> {
  /** To be gone through once: each row is read when it is its turn. */
  rows: Iterable<Row>;
  /** All matches, not only those of this page. */
  total: number;
}

export const created = (data: unknown) => new Answer(201, { data });

/** The body itself is the answer. */
export const bare = (body: unknown) => new Answer(200, body);

export const csv = (text: string | Readable) =>
  new Answer(200, text, { 'content-type': 'text/csv; charset=utf-8' });

const LETTERS_AT_ONCE = 1_000_000;

const isLong = (row: object): boolean =>
  Object.values(row).some((value) => typeof value === 'string' && value.length > LETTERS_AT_ONCE);

/** Stops wherever others may be served, also with nothing to send: to read one long row takes time by itself. */
function* writeRecords<Row extends object>(
  rows: Iterable<Row>,
  record: (row: Row) => unknown,
  beside: object,
): Generator<string, string, void> {
  let text = `${JSON.stringify({ ...beside, data: 0 }).slice(0, -2)}[`;
  let comma = '';
  for (const row of rows) {
    if (isLong(row)) yield '';
    text += comma + JSON.stringify(record(row));
    comma = ',';
    if (text.length < LETTERS_AT_ONCE) continue;
    yield text;
    text = '';
  }
  return `${text}]}`;
}

async function* afterFirst(first: string, pieces: Generator<string, string, void>) {
  if (first) yield first;
  for (let isLast = false; !isLast; ) {
    await breathe();
    const { value, done } = pieces.next();
    if (value) yield value;
    isLast = done === true;
  }
}

/**
 * Every list goes out this way. A long one is written piece by piece, no faster than it is fetched: others are served
 * meanwhile, and never is more than a piece of it in the memory.
 */
export const listOf = <Row extends object>(
  rows: Iterable<Row>,
  record: (row: Row) => unknown,
  { headers = {}, beside = {} }: { headers?: Record<string, string>; beside?: object } = {},
): Answer => {
  const pieces = writeRecords(rows, record, beside);
  // Before the answer begins, so that a fault can still be said.
  const { value, done } = pieces.next();
  return new Answer(200, done ? value : Readable.from(afterFirst(value, pieces)), {
    'content-type': 'application/json; charset=utf-8',
    ...headers,
  });
};

export const pageOf = <Row extends object>(
  { rows, total }: Page<Row>,
  record: (row: Row) => unknown,
  beside?: object,
) => listOf(rows, record, { headers: { 'x-total-count': String(total) }, ...(beside && { beside }) });

/** The connection stays open, and whoever is handed its response writes to it. */
export class OpenStream {
  readonly begin: (response: ServerResponse) => void;

  constructor(begin: (response: ServerResponse) => void) {
    this.begin = begin;
  }
}
