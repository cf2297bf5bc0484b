import { z } from 'zod';
import { readBody } from '../http/readBody.ts';
import { admin, type Route, user } from '../http/route.ts';
import type { Service } from '../service.ts';

const entry = z.looseObject({ env: z.string().max(100), version: z.string().max(100) });
type Entry = z.output<typeof entry>;

const versions = z.union(
  [
    z.array(entry).min(1),
    // Only what was changed, each under the name that it had.
    z.object({ changed: z.record(z.string(), entry) }),
  ],
  { error: 'The list cannot be empty.' },
);

const storedVersions = ({ db }: Service): Entry[] =>
  JSON.parse(
    db.value<string | undefined>("SELECT value FROM server_settings WHERE name = 'app-versions'") ??
      '[{"env":"production","version":""}]',
  );

/** One version for each environment, as administrators last saved them. */
export const appVersionRoutes: Route[] = [
  user('GET /secured/app-versions', ({ service }) => storedVersions(service)),
  admin('PUT /secured/app-versions', ({ service, body }) => {
    const given = readBody(versions, body);
    const list = Array.isArray(given)
      ? given
      : storedVersions(service).map((stored) => given.changed[stored.env] ?? stored);
    service.db.change(
      "INSERT OR REPLACE INTO server_settings (name, value) VALUES ('app-versions', ?)",
      JSON.stringify(list),
    );
    return storedVersions(service);
  }),
];
