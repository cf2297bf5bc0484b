import type { z } from 'zod';
import type { Row } from '../openDatabase.ts';
import { limitReached, notFound } from '../problem.ts';
import { timeText } from '../service.ts';
import { created, pageOf } from './answer.ts';
import { type Condition, countRows, type Listing, listRows } from './listRows.ts';
import { onceByKey } from './onceByKey.ts';
import { pathId } from './queryValues.ts';
import { readBody, readChange } from './readBody.ts';
import type { admin, Query, Route, SignedInCall } from './route.ts';
import { nextVersion, type Versioned } from './versions.ts';

type Guard = typeof admin;

interface Collection<Stored, Body extends z.ZodObject> {
  /** Also the list's address. Rows need the columns id, created_at, updated_at and field_times. */
  path: string;
  table: string;
  read: Guard;
  write: Guard;
  /** Rows belong to the account in their column user_id, and exist for nobody else. */
  owned?: boolean;
  body: Body;
  columns(body: z.output<Body>): Row;
  /** Spells the fields as the body does. */
  record(row: Stored): object;
  /** Columns to search in. The list can be sorted by any of them, or by time. */
  search: readonly string[];
  filter?(query: Query): Condition[];
  /** What a caller reads when there is no such row. */
  missing: string;
  limit?: number;
  /** How callers count the pages of the list. */
  firstPage?: 0 | 1;
  /** Refuses what another row stands in the way of. With a change come only the fields that it brings. */
  check?(call: SignedInCall, given: Partial<z.output<Body>>, row?: Stored): void;
  /** A row was created, changed or deleted. */
  changed?(call: SignedInCall): void;
  /** The method that changes a row. */
  change?: 'PUT' | 'PATCH';
}

interface Handlers {
  list(call: SignedInCall): unknown;
  routes: Route[];
}

/** The five usual addresses of a plain table: list, create, read, change, delete. */
export const collection = <Stored extends Versioned & { id: number }, Body extends z.ZodObject>({
  path,
  table,
  read,
  write,
  owned = false,
  body,
  columns,
  record,
  search,
  filter = () => [],
  missing,
  limit = Number.POSITIVE_INFINITY,
  firstPage = 0,
  change: method = 'PUT',
  check,
  changed,
}: Collection<Stored, Body>): Handlers => {
  const own = ({ caller }: SignedInCall): Condition[] => (owned ? [['user_id = ?', caller.accountId]] : []);

  const listing = (call: SignedInCall): Listing => ({
    columns: '*',
    from: table,
    id: 'id',
    where: [...own(call), ...filter(call.query)],
    search,
    orderBy: {
      created_at: 'created_at',
      updated_at: 'updated_at',
      ...Object.fromEntries(search.map((column) => [column, `fold(${column})`])),
    },
    firstPage,
  });

  const findId = (call: SignedInCall, id: number): Stored => {
    const [[owner, ...values] = ['true']] = own(call);
    const row = call.service.db.one<Stored>(
      `SELECT * FROM ${table} WHERE id = ? AND ${owner}`,
      id,
      ...values,
    );
    if (!row) throw notFound(missing);
    return row;
  };
  const find = (call: SignedInCall) => findId(call, pathId(call.params.id));

  const list = (call: SignedInCall) =>
    pageOf(listRows<Stored>(call.service.db, listing(call), call.query), record);

  return {
    list,
    routes: [
      read(`GET ${path}`, list),
      read(`GET ${path}/:id`, (call) => record(find(call))),
      write(`POST ${path}`, (call) => {
        const { service, caller } = call;
        const given = readBody(body, call.body);
        const create = () => {
          check?.(call, given);
          if (countRows(service.db, { from: table, where: own(call) }) >= limit)
            throw limitReached(`There can be at most ${limit} of these.`);
          const created_at = timeText(service.now());
          const id = service.db.insert(table, {
            ...columns(given),
            ...(owned ? { user_id: caller.accountId } : {}),
            created_at,
            updated_at: created_at,
          });
          changed?.(call);
          return id;
        };
        return created(onceByKey(call, { kind: table, create, read: (id) => record(findId(call, id)) }));
      }),
      write(`${method} ${path}/:id`, (call) => {
        const row = find(call);
        const current = record(row);
        const change = readChange(body, call.body);
        check?.(call, change, row);
        const version = nextVersion({ ...call, row, current, change });
        const known = Object.entries(current).filter(([name]) => name in body.shape);
        const whole = { ...Object.fromEntries(known), ...change } as z.output<Body>;
        call.service.db.update(table, row.id, { ...columns(whole), ...version });
        changed?.(call);
        return record(findId(call, row.id));
      }),
      write(`DELETE ${path}/:id`, (call) => {
        const { id } = find(call);
        call.service.db.change(`DELETE FROM ${table} WHERE id = ?`, id);
        changed?.(call);
        return { id };
      }),
    ],
  };
};
