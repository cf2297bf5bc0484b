import { z } from 'zod';
import { collection } from '../http/collection.ts';
import { textBetween } from '../http/readBody.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { admin, type Route, user } from '../http/route.ts';
import type { Versioned } from '../http/versions.ts';

interface ChangelogRow extends Versioned {
  id: number;
  title: string;
  version: string;
  date: string | null;
  description: string;
  created_at: string;
}

/** The notes on each release, written by administrators for everybody. */
export const changelogRoutes: Route[] = collection({
  path: '/secured/changelogs',
  table: 'changelogs',
  read: user,
  write: admin,
  body: z.object({
    title: textBetween('The title', 1, 200),
    version: textBetween('The version', 1, 50),
    date: z.string().max(50).nullable().default(null),
    description: z.string().max(100_000),
  }),
  columns: (note) => note,
  record: (row: ChangelogRow) => ({
    id: row.id,
    title: row.title,
    version: row.version,
    date: row.date,
    description: row.description,
    ...recordTimes(row),
  }),
  search: ['title', 'version'],
  missing: 'This note no longer exists.',
}).routes;
