import { z } from 'zod';
import { created, pageOf } from '../http/answer.ts';
import { listRows } from '../http/listRows.ts';
import { pathId } from '../http/queryValues.ts';
import { readBody, textBetween } from '../http/readBody.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { admin, type Route, type SignedInCall, user } from '../http/route.ts';
import { notFound } from '../problem.ts';
import { timeText } from '../service.ts';

interface ChangelogRow {
  id: number;
  title: string;
  version: string;
  date: string | null;
  description: string;
  created_at: string;
  updated_at: string;
}

const changelogRecord = (row: ChangelogRow) => ({
  id: row.id,
  title: row.title,
  version: row.version,
  date: row.date,
  description: row.description,
  ...recordTimes(row),
});

const note = z.object({
  title: textBetween('The title', 1, 200),
  version: textBetween('The version', 1, 50),
  date: z.string().max(50).nullable().default(null),
  description: z.string().max(100_000),
});

const find = ({ service, params }: SignedInCall): ChangelogRow => {
  const row = service.db.one<ChangelogRow>('SELECT * FROM changelogs WHERE id = ?', pathId(params.id));
  if (!row) throw notFound('This note no longer exists.');
  return row;
};

export const changelogRoutes: Route[] = [
  user('GET /secured/changelogs', ({ service, query }) =>
    pageOf(
      listRows<ChangelogRow>(
        service.db,
        {
          columns: '*',
          from: 'changelogs',
          id: 'id',
          where: [],
          search: ['title', 'version'],
          orderBy: { created_at: 'created_at', date: 'date', version: 'version', title: 'fold(title)' },
        },
        query,
      ),
      changelogRecord,
    ),
  ),

  admin('POST /secured/changelogs', (call) => {
    const now = timeText(call.service.now());
    const id = call.service.db.insert('changelogs', {
      ...readBody(note, call.body),
      created_at: now,
      updated_at: now,
    });
    return created(changelogRecord(find({ ...call, params: { id: String(id) } })));
  }),

  admin('PUT /secured/changelogs/:id', (call) => {
    const { service, body } = call;
    service.db.update('changelogs', find(call).id, {
      ...readBody(note, body),
      updated_at: timeText(service.now()),
    });
    return changelogRecord(find(call));
  }),

  admin('DELETE /secured/changelogs/:id', (call) => {
    const { id } = find(call);
    call.service.db.change('DELETE FROM changelogs WHERE id = ?', id);
    return { id };
  }),
];
