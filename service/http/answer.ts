import type { ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { setImmediate as breathe } from 'node:timers/promises';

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
  rows: Row[];
  /** All matches, not only those of this page. */
  total: number;
}

export const created = (data: unknown) => new Answer(201, { data });

/** The body itself is the answer. */
export const bare = (body: unknown) => new Answer(200, body);

export const csv = (text: string | Readable) =>
  new Answer(200, text, { 'content-type': 'text/csv; charset=utf-8' });

export const pageOf = <Row>({ rows, total }: Page<Row>, record: (row: Row) => unknown) =>
  new Answer(200, { data: rows.map(record) }, { 'x-total-count': String(total) });

const LETTERS_AT_ONCE = 1_000_000;

async function* writeRecords(records: readonly unknown[]) {
  let text = '{"data":[';
  for (const [at, record] of records.entries()) {
    text += (at ? ',' : '') + JSON.stringify(record);
    if (text.length < LETTERS_AT_ONCE) continue;
    yield text;
    text = '';
    await breathe();
  }
  yield `${text}]}`;
}

/** As `pageOf`, for rows that may be long: others are served while they are written. */
export const longPageOf = <Row>({ rows, total }: Page<Row>, record: (row: Row) => unknown) =>
  new Answer(200, Readable.from(writeRecords(rows.map(record))), {
    'content-type': 'application/json; charset=utf-8',
    'x-total-count': String(total),
  });

/** The connection stays open, and whoever is handed its response writes to it. */
export class OpenStream {
  readonly begin: (response: ServerResponse) => void;

  constructor(begin: (response: ServerResponse) => void) {
    this.begin = begin;
  }
}
