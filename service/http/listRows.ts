import { searchFold } from '#shared/accentFolding.ts';
import { breathe } from '../breathe.ts';
import type { Database, SqlValue } from '../openDatabase.ts';
import type { Page } from './answer.ts';
import type { Query } from './route.ts';

/** A piece of a WHERE clause with its values. */
export type Condition = readonly [sql: string, ...values: SqlValue[]];

export interface Listing {
  /** Columns to read, with the table's name or alias: the id must be among them. */
  columns: string;
  from: string;
  where: readonly Condition[];
  /** Columns in which `q` may stand. */
  search?: readonly string[];
  /** In place of them, when a search has been made already. */
  found?: Condition;
  /** What `orderBy` may name, as "created_at"; the windows' "createdAt" means the same. */
  orderBy: Readonly<Record<string, string>>;
  id: string;
  firstPage?: 0 | 1;
}

export const oneOf = (column: string, values: readonly SqlValue[]): Condition => [
  `${column} IN (SELECT value FROM json_each(?))`,
  JSON.stringify(values),
];

export const joinConditions = (conditions: readonly Condition[]): Condition => [
  conditions.map(([sql]) => `(${sql})`).join(' AND ') || 'true',
  ...conditions.flatMap(([, ...values]) => values),
];

const contains = (columns: readonly string[], text: string): Condition => [
  columns.map((column) => `instr(fold(${column}), ?)`).join(' OR '),
  ...columns.map(() => searchFold(text)),
];

const snakeCase = (name: string) => name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);

const numberOr = (text: string | undefined, fallback: number) => {
  const value = Number(text);
  return text && Number.isSafeInteger(value) ? value : fallback;
};

type Wanted = Pick<Listing, 'where' | 'search' | 'found'>;

const conditionsOf = ({ where, search, found }: Wanted, query: Query): Condition => {
  const text = query.q?.trim();
  if (found) return joinConditions([...where, found]);
  return joinConditions(text && search ? [...where, contains(search, text)] : where);
};

export const countRows = (
  db: Database,
  listing: Wanted & Pick<Listing, 'from'>,
  query: Query = {},
): number => {
  const [sql, ...values] = conditionsOf(listing, query);
  return db.value<number>(`SELECT count(*) FROM ${listing.from} WHERE ${sql}`, ...values);
};

const IDS_AT_ONCE = 500;

/**
 * The rows with the next of these ids, in their order, up to the one at which it is enough. To ask for each by itself
 * would take longer than the answers.
 */
const readNext = <Row>(
  db: Database,
  { from, id }: Pick<Listing, 'from' | 'id'>,
  { columns, where }: { columns: Condition; where: Condition },
  { ids, at }: { ids: readonly number[]; at: number },
  isEnough: (row: Row) => boolean,
) => {
  const some = ids.slice(at, at + IDS_AT_ONCE);
  let next = at + some.length;
  const rows = db.until<Row & { wanted: number }>(
    (row) => {
      if (!isEnough(row)) return false;
      next = at + some.indexOf(row.wanted) + 1;
      return true;
    },
    `SELECT ${columns[0]}, wanted FROM (SELECT value AS wanted FROM json_each(?)) CROSS JOIN ${from}
      WHERE ${id} = wanted AND ${where[0]}`,
    ...columns.slice(1),
    JSON.stringify(some),
    ...where.slice(1),
  );
  return { rows, next };
};

const SEARCH_MS = 20;

/**
 * For texts of any length: others are served while it looks through them. Answers the listing without the search, of
 * what was found.
 */
export const searchThrough = async (
  db: Database,
  { search = [], ...listing }: Listing,
  text: string,
  hungUp: AbortSignal,
): Promise<Listing> => {
  const { from, id, where } = listing;
  const [all, ...allValues] = joinConditions(where);
  const [match, ...values] = contains(search, text);
  const ids = db
    .all<{ id: number }>(`SELECT ${id} AS id FROM ${from} WHERE ${all}`, ...allValues)
    .map((row) => row.id);
  const looked = { columns: [`(${match}) AS matches`, ...values], where: ['true'] } as const;
  const found: number[] = [];
  for (let at = 0; at < ids.length && !hungUp.aborted; await breathe()) {
    const started = performance.now();
    const isLate = () => performance.now() - started >= SEARCH_MS;
    const { rows, next } = readNext<{ matches: number }>(db, listing, looked, { ids, at }, isLate);
    found.push(...rows.filter(({ matches }) => matches).map(({ wanted }) => wanted));
    at = next;
  }
  return { ...listing, found: oneOf(id, found) };
};

const LETTERS_AT_ONCE = 1_000_000;

const lettersIn = (row: object): number =>
  Object.values(row).reduce((sum, value) => sum + (typeof value === 'string' ? value.length : 0), 0);

/** A few at a time: together they may be more than the memory holds. Some may have gone since the list was made. */
export function* readRows<Row extends object>(
  db: Database,
  { columns, where, ...listing }: Pick<Listing, 'columns' | 'from' | 'id' | 'where'>,
  ids: readonly number[],
): Generator<Row, void, void> {
  const wishes = { columns: [columns], where: joinConditions(where) } as const;
  for (let at = 0; at < ids.length; ) {
    let letters = 0;
    const { rows, next } = readNext<Row>(db, listing, wishes, { ids, at }, (row) => {
      letters += lettersIn(row);
      return letters >= LETTERS_AT_ONCE;
    });
    for (const { wanted: _, ...row } of rows) yield row as unknown as Row;
    at = next;
  }
}

/** One page of a list, sorted and searched as the query asks. */
export const listRows = <Row extends object>(db: Database, listing: Listing, query: Query): Page<Row> => {
  const [sql, ...values] = conditionsOf(listing, query);
  const wanted = snakeCase(query.orderBy ?? '');
  const column = Object.hasOwn(listing.orderBy, wanted)
    ? listing.orderBy[wanted]
    : listing.orderBy.created_at;
  const direction = query.orderDirection?.toLowerCase() === 'asc' ? 'ASC' : 'DESC';
  const pageSize = numberOr(query.pageSize, -1);
  const page = Math.max(numberOr(query.page, 0) - (listing.firstPage ?? 0), 0);
  const ids = db
    .all<{ id: number }>(
      `SELECT ${listing.id} AS id FROM ${listing.from} WHERE ${sql}
       ORDER BY ${column} ${direction}, ${listing.id} ${direction} LIMIT ? OFFSET ?`,
      ...values,
      pageSize < 0 ? -1 : pageSize,
      pageSize < 0 ? 0 : Math.min(page * pageSize, Number.MAX_SAFE_INTEGER),
    )
    .map(({ id }) => id);
  return {
    rows: readRows<Row>(db, listing, ids),
    total: pageSize < 0 ? ids.length : countRows(db, listing, query),
  };
};
