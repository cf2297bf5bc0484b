import { z } from 'zod';
import { countExpansion } from '../accounts/statistics.ts';
import { Answer, csv, pageOf } from '../http/answer.ts';
import { identify } from '../http/identify.ts';
import { countRows, listRows } from '../http/listRows.ts';
import { onceByKey } from '../http/onceByKey.ts';
import { idList, isSet, pathId } from '../http/queryValues.ts';
import { readBody } from '../http/readBody.ts';
import { anyone, type Route, user, userLarge } from '../http/route.ts';
import { noteIfPossible } from '../noteIfPossible.ts';
import { notFound } from '../problem.ts';
import { readLastHeard, whatIsForgotten } from '../safety/forgotten.ts';
import { placeInHistory } from '../safety/history.ts';
import { returnedSnippet, returnSnippets } from '../safety/returnSnippets.ts';
import type { Service } from '../service.ts';
import { exportSnippets } from './exportSnippets.ts';
import { healStarterPrefixes } from './healStarterPrefixes.ts';
import { searchedSnippets, trashedSnippets } from './listSnippets.ts';
import { createSnippet, updateSnippet } from './saveSnippet.ts';
import { snippetFields } from './snippetFields.ts';
import {
  findOwnHead,
  findOwnSnippet,
  findSnippet,
  HEAD_COLUMNS,
  type SnippetHead,
  type SnippetRow,
  snippetRecord,
} from './snippetStore.ts';
import { snippetsForTrigger } from './snippetsForTrigger.ts';
import { deleteSnippets, requireTrashed, restoreSnippet, trashSnippet } from './snippetTrash.ts';
import { syncSnippets } from './syncSnippets.ts';

/** A program puts it into its library at once, and needs to know how new that is now. */
const saved = ({ db }: Service, row: SnippetRow, status = 200) =>
  new Answer(status, { data: snippetRecord(row), history: placeInHistory(db) });

const newSnippet = snippetFields.extend({ teamId: z.number().int().positive().nullish() });
const lastHeard = z.object({
  id: z.number().int(),
  createdAt: z.string(),
  updatedAt: z.string(),
  history: z.string().max(100).nullish(),
});
const execution = z.object({
  resourceKeyIdentifier: z.string().min(1).max(1000),
  accessToken: z.string().nullish(),
});

export const snippetRoutes: Route[] = [
  user('GET /secured/resources', async (call) =>
    pageOf(listRows<SnippetRow>(call.service.db, await searchedSnippets(call), call.query), snippetRecord),
  ),
  user('GET /secured/resources-count', async (call) =>
    countRows(call.service.db, await searchedSnippets(call), call.query),
  ),
  // In headers the times leave the address as it is, and a browser asks only once whether the page may call it.
  user('GET /secured/resources/sync', ({ service, caller, query, headers }) =>
    syncSnippets(service, caller.accountId, {
      since: query.since ?? headers['x-sync-since'],
      heard: readLastHeard(headers),
      inPages: query.pages === 'true',
    }),
  ),
  anyone('POST /resources/remembered', ({ service, body }) => {
    const { history, ...newest } = readBody(lastHeard, body);
    const { forgotten, ...since } = whatIsForgotten(service, { history: history ?? undefined, newest });
    return { remembered: !forgotten, ...since };
  }),
  userLarge('POST /secured/resources/return', ({ service, caller, body }) =>
    returnSnippets(service, caller.accountId, readBody(z.array(returnedSnippet).max(100), body)),
  ),
  user('GET /secured/resources/:id', ({ service, caller, params }) =>
    snippetRecord(findSnippet(service, caller.accountId, pathId(params.id))),
  ),
  userLarge('POST /secured/resources', (call) => {
    const { service, caller } = call;
    const { teamId, ...fields } = readBody(newSnippet, call.body);
    return onceByKey(call, {
      kind: 'snippets',
      create: () => createSnippet(service, caller.accountId, fields, { teamId }).id,
      read: (id) => saved(service, findSnippet(service, caller.accountId, id), 201),
    });
  }),
  userLarge('PUT /secured/resources/:id', ({ service, caller, params, body }) => {
    const row = findOwnSnippet(service, caller.accountId, pathId(params.id));
    return saved(service, updateSnippet(service, caller.accountId, row, body));
  }),
  user('DELETE /secured/resources/:id', ({ service, caller, params, query }) => {
    const row = findOwnHead(service, caller.accountId, pathId(params.id));
    if (isSet(query.force)) deleteSnippets(service, requireTrashed([row]));
    else trashSnippet(service, row);
    return { id: row.id };
  }),
  userLarge('POST /secured/resources-restore/:id', ({ service, caller, params }) => {
    const row = findOwnHead(service, caller.accountId, pathId(params.id));
    return snippetRecord(restoreSnippet(service, caller.accountId, row));
  }),
  user('DELETE /secured/delete-multiple-resources', ({ service, caller, query }) => {
    const rows = isSet(query.clearAll)
      ? [
          ...listRows<SnippetHead>(
            service.db,
            { ...trashedSnippets(caller.accountId), columns: HEAD_COLUMNS },
            {},
          ).rows,
        ]
      : requireTrashed(idList(query.resourceIds).map((id) => findOwnHead(service, caller.accountId, id)));
    deleteSnippets(service, rows);
    return { deleted: rows.length };
  }),
  user('POST /secured/resources/export', ({ service, caller }) =>
    csv(exportSnippets(service, caller.accountId)),
  ),
  user('POST /secured/resources/heal-starter-prefixes', ({ service, caller, body }) =>
    healStarterPrefixes(service, caller.accountId, body),
  ),
  // Sent as plain text with the token inside, so that the browser asks for no permission first.
  anyone('POST /secured/execute-resource', async (call) => {
    const { service, headers } = call;
    const { resourceKeyIdentifier: key, accessToken } = readBody(execution, call.body);
    const { accountId } = await identify(call, accessToken ?? undefined);
    const rows = snippetsForTrigger(service, accountId, key);
    noteIfPossible(service, () =>
      countExpansion(service, accountId, rows.length ? { success: 1 } : { error: 1 }),
    );
    if (!rows.length) throw notFound('No snippet has this trigger.');
    if (rows.length === 1 && rows[0]!.updated_at === headers['if-modified-since'])
      return new Answer(304, undefined);
    return {
      status: 'success',
      key,
      resources: rows.map((row) => ({ ...snippetRecord(row), lastModified: row.updated_at })),
    };
  }),
];
