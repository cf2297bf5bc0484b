import { z } from 'zod';
import { readBody } from '../http/readBody.ts';
import { admin, type Route, user } from '../http/route.ts';
import type { Service } from '../service.ts';

const versions = z
  .array(z.looseObject({ env: z.string().max(100), version: z.string().max(100) }), {
    error: 'Send the whole list.',
  })
  .min(1, { error: 'The list cannot be empty.' });

const storedVersions = ({ db }: Service): unknown =>
  JSON.parse(
    db.value<string | undefined>("SELECT value FROM server_settings WHERE name = 'app-versions'") ??
      '[{"env":"production","version":""}]',
  );

/** One version for each environment, as administrators last saved them. */
export const appVersionRoutes: Route[] = [
  user('GET /secured/app-versions', ({ service }) => storedVersions(service)),
  admin('PUT /secured/app-versions', ({ service, body }) => {
    const list = JSON.stringify(readBody(versions, body));
    service.db.change(
      "INSERT OR REPLACE INTO server_settings (name, value) VALUES ('app-versions', ?)",
      list,
    );
    return storedVersions(service);
  }),
];
