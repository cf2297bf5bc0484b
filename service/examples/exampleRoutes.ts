import { z } from 'zod';
import { accountRow, rolesOf } from '../accounts/accountRecord.ts';
import { created, pageOf } from '../http/answer.ts';
import { type Condition, countRows, type Listing, listRows } from '../http/listRows.ts';
import { commaList, pathId } from '../http/queryValues.ts';
import { readBody, readChange, textBetween } from '../http/readBody.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { admin, type Query, type Route, type SignedInCall, user } from '../http/route.ts';
import { nextVersion, requireSeen, type Versioned } from '../http/versions.ts';
import { forbidden, invalid, notFound } from '../problem.ts';
import { timeText } from '../service.ts';

interface ExampleRow extends Versioned {
  id: number;
  user_id: number | null;
  category_id: number;
  category: string;
  name: string;
  type: 'text' | 'code';
  value: string;
  tags: string;
  status: 'pending' | 'active' | 'declined';
  reason: string | null;
  theme: string | null;
  language: string | null;
  tab_size: number | null;
  created_at: string;
}

const COLUMNS = 'e.*, c.name AS category';
const EXAMPLES = 'examples e JOIN example_categories c ON c.id = e.category_id';

const exampleRecord = (row: ExampleRow) => ({
  id: row.id,
  name: row.name,
  type: row.type,
  value: row.value,
  tag: JSON.parse(row.tags),
  categoryId: row.category_id,
  category: row.category,
  status: row.status,
  reason: row.reason,
  theme: row.theme,
  language: row.language,
  tabSize: row.tab_size,
  user_id: row.user_id,
  ...recordTimes(row),
});

const listing = (query: Query, ...where: Condition[]): Listing => ({
  columns: COLUMNS,
  from: EXAMPLES,
  id: 'e.id',
  where: [
    ...where,
    ...(query.status ? [['e.status = ?', query.status] as const] : []),
    // All of the tags must be there, which are kept in small letters.
    [
      'NOT EXISTS (SELECT value FROM json_each(?) EXCEPT SELECT value FROM json_each(e.tags))',
      JSON.stringify(commaList(query.tags?.toLowerCase())),
    ],
  ],
  search: ['e.name'],
  orderBy: { created_at: 'e.created_at', name: 'fold(e.name)' },
  firstPage: 1,
});

/** Everybody sees what was accepted, authors also what they have sent in. */
const visible = ({ caller, query }: SignedInCall) =>
  listing(
    query,
    query.userId ? ['e.user_id = ?', caller.accountId] : ["e.status = 'active'"],
    ...(query.categoryId ? [['e.category_id = ?', pathId(query.categoryId)] as const] : []),
  );

const find = ({ service: { db } }: SignedInCall, id: number): ExampleRow => {
  const row = db.one<ExampleRow>(`SELECT ${COLUMNS} FROM ${EXAMPLES} WHERE e.id = ?`, id);
  if (!row) throw notFound('This example no longer exists.');
  return row;
};

const exampleBody = z.object({
  name: textBetween('The name', 2, 70),
  categoryId: z.coerce.number().int().positive(),
  type: z.enum(['text', 'code']),
  value: textBetween('The example', 1, 400_000),
  tag: z
    .array(
      z.string().regex(/^[a-z\d+#.-]{1,35}$/i, { error: 'A tag has 1 to 35 letters, digits or "+#-.".' }),
    )
    .min(1, { error: 'Add at least one tag.' })
    .max(5, { error: 'Add at most 5 tags.' }),
  theme: z.string().max(100).nullish(),
  language: z.string().max(100).nullish(),
  tabSize: z.number().int().min(1).max(16).nullish(),
});

const columnsFor = ({ service: { db } }: SignedInCall, body: z.output<typeof exampleBody>) => {
  if (!db.value<number>('SELECT count(*) FROM example_categories WHERE id = ?', body.categoryId))
    throw invalid('Choose a category.');
  return {
    name: body.name,
    category_id: body.categoryId,
    type: body.type,
    value: body.value,
    tags: JSON.stringify([...new Set(body.tag.map((tag) => tag.toLowerCase()))]),
    theme: body.theme ?? null,
    language: body.language ?? null,
    tab_size: body.tabSize ?? null,
  };
};

const categories = ({ service: { db } }: SignedInCall) =>
  db.all<{ id: number; name: string }>('SELECT id, name FROM example_categories ORDER BY id');

const remove = (call: SignedInCall) => {
  const row = find(call, pathId(call.params.id));
  const staff = rolesOf(accountRow(call.service, call.caller.accountId)).includes('ROLE_ADMIN');
  if (!staff && row.user_id !== call.caller.accountId) throw notFound('This example no longer exists.');
  if (!staff && row.status !== 'pending')
    throw forbidden('Only an example that is still pending can be deleted.');
  call.service.db.change('DELETE FROM examples WHERE id = ?', row.id);
  return { id: row.id };
};

export const exampleRoutes: Route[] = [
  user('GET /secured/resource-examples', (call) =>
    pageOf(listRows<ExampleRow>(call.service.db, visible(call), call.query), exampleRecord),
  ),
  user('GET /secured/resource-examples-count', (call) =>
    countRows(call.service.db, visible(call), call.query),
  ),
  user('GET /secured/accepted-resource-examples', (call) =>
    countRows(call.service.db, listing({ status: 'active' }, ['e.user_id = ?', call.caller.accountId])),
  ),

  user('POST /secured/resource-examples', (call) => {
    const { service, caller, body } = call;
    const now = timeText(service.now());
    const id = service.db.insert('examples', {
      ...columnsFor(call, readBody(exampleBody, body)),
      user_id: caller.accountId,
      created_at: now,
      updated_at: now,
    });
    return created(exampleRecord(find(call, id)));
  }),

  user('PATCH /secured/resource-examples/:id', (call) => {
    const { service, caller, params, body } = call;
    const row = find(call, pathId(params.id));
    if (row.user_id !== caller.accountId) throw notFound('This example no longer exists.');
    if (row.status === 'active') throw forbidden('An accepted example can no longer be changed.');
    const change = readChange(exampleBody, body);
    // Sent again it waits for the administrators again, also as it was.
    const sent = { ...change, status: 'pending', reason: null };
    const current = exampleRecord(row);
    service.db.update('examples', row.id, {
      ...columnsFor(call, { ...current, ...change }),
      status: 'pending',
      reason: null,
      ...nextVersion({ service, body, row, current, change: sent }),
    });
    return exampleRecord(find(call, row.id));
  }),

  user('DELETE /secured/resource-examples/:id', remove),

  user('GET /secured/resource-categories', categories),
  user('GET /secured/resource-categories/:id', (call) => {
    const id = pathId(call.params.id);
    const category = categories(call).find((candidate) => candidate.id === id);
    if (!category) throw notFound('This category no longer exists.');
    return category;
  }),

  user('GET /secured/tags', ({ service, query }) =>
    service.db.all(
      `SELECT tag.value AS name, count(*) AS usageCount FROM examples e, json_each(e.tags) tag
        WHERE e.status = 'active' AND instr(tag.value, ?) GROUP BY tag.value ORDER BY usageCount DESC, name LIMIT 50`,
      (query.q ?? '').trim().toLowerCase(),
    ),
  ),

  admin('GET /secured/admin/resource-examples', ({ service, query }) => {
    const wanted: Condition[] = query.selectedCategory
      ? [['e.category_id = ?', pathId(query.selectedCategory)]]
      : [];
    return pageOf(listRows<ExampleRow>(service.db, listing(query, ...wanted), query), exampleRecord);
  }),
  admin('GET /secured/admin/resource-examples/categories', (call) =>
    categories(call).map(({ id, name }) => ({ name, value: String(id) })),
  ),
  admin('PATCH /secured/admin/resource-examples/:id', (call) => {
    const { service, params, body } = call;
    const review = exampleBody.extend({
      status: z.enum(['pending', 'active', 'declined']),
      reason: z.string().max(1000).nullish(),
    });
    const change = readChange(review, body);
    const row = find(call, pathId(params.id));
    const current = exampleRecord(row);
    // Everybody gets to see what is accepted, so nobody may accept what they have not read.
    if (change.status) requireSeen(body, row, current);
    const { status, reason, ...example } = { ...current, ...change };
    service.db.update('examples', row.id, {
      ...columnsFor(call, example),
      status,
      reason: reason || null,
      ...nextVersion({ service, body, row, current, change }),
    });
    return exampleRecord(find(call, row.id));
  }),
  admin('DELETE /secured/admin/resource-examples/:id', remove),
];
