import { accentFold } from '#shared/accentFolding.ts';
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
  ...columns.map(() => accentFold(text)),
];

const snakeCase = (name: string) => name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);

const numberOr = (text: string | undefined, fallback: number) => {
  const value = Number(text);
  return text && Number.isSafeInteger(value) ? value : fallback;
};

const conditionsOf = ({ where, search }: Pick<Listing, 'where' | 'search'>, query: Query): Condition => {
  const text = query.q?.trim();
  return joinConditions(text && search ? [...where, contains(search, text)] : where);
};

export const countRows = (
  db: Database,
  listing: Pick<Listing, 'from' | 'where' | 'search'>,
  query: Query = {},
): number => {
  const [sql, ...values] = conditionsOf(listing, query);
  return db.value<number>(`SELECT count(*) FROM ${listing.from} WHERE ${sql}`, ...values);
};

/** One page of a list, sorted and searched as the query asks. */
export const listRows = <Row>(db: Database, listing: Listing, query: Query): Page<Row> => {
  const [sql, ...values] = conditionsOf(listing, query);
  const wanted = snakeCase(query.orderBy ?? '');
  const column = Object.hasOwn(listing.orderBy, wanted)
    ? listing.orderBy[wanted]
    : listing.orderBy.created_at;
  const direction = query.orderDirection?.toLowerCase() === 'asc' ? 'ASC' : 'DESC';
  const pageSize = numberOr(query.pageSize, -1);
  const page = Math.max(numberOr(query.page, 0) - (listing.firstPage ?? 0), 0);
  const rows = db.all<Row>(
    `SELECT ${listing.columns} FROM ${listing.from} WHERE ${sql}
     ORDER BY ${column} ${direction}, ${listing.id} ${direction} LIMIT ? OFFSET ?`,
    ...values,
    pageSize < 0 ? -1 : pageSize,
    pageSize < 0 ? 0 : Math.min(page * pageSize, Number.MAX_SAFE_INTEGER),
  );
  return { rows, total: pageSize < 0 ? rows.length : countRows(db, listing, query) };
};
