/** Snippets that the server has lost and only this computer still has, by the address of their owner's account. */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import type { RequestHandlers } from '#main/handlers.ts';
import { readJsonFile, writeJsonFile } from '#main/jsonFile.ts';
import { logger } from '#main/log.ts';
import type { Id, Resource } from '#shared/records.ts';
import { resourceCache } from './resourceCache.ts';

const log = logger('resourceCache');

/** Whose they are can't be told later: a new account has another id. */
type KeptSnippet = Resource & { isOwn: boolean };
type Kept = Record<string, KeptSnippet[]>;

const addressOf = (payload: { email?: unknown } | undefined): string => {
  const email = String(payload?.email ?? '')
    .trim()
    .toLowerCase();
  if (!email) throw new Error('[keptSnippets] whose snippets?');
  return email;
};

const isAmong = (ids: Id[] | undefined) => {
  const wanted = ids && new Set(ids.map(Number));
  return ({ id }: Resource) => !wanted || wanted.has(Number(id));
};

export const keptSnippetHandlers = (userDataFolder: string) => {
  const file = join(userDataFolder, 'kept-snippets.json');
  const read = () => readJsonFile<Kept>(file, {});
  const write = (kept: Kept) => {
    const left = Object.entries(kept).filter(([, rows]) => rows.length > 0);
    if (left.length) writeJsonFile(file, Object.fromEntries(left));
    else rmSync(file, { force: true });
  };

  return {
    getNewestCachedSnippet: () => resourceCache.look(userDataFolder, null, (library) => library.newest()),

    keepLostSnippets(payload) {
      const email = addressOf(payload);
      const found = resourceCache.look<KeptSnippet[]>(userDataFolder, [], (library) => {
        const owner = library.readMeta('owner_user_id');
        return library
          .all()
          .filter(({ id }) => id > 0)
          .map((row) => ({ ...row, isOwn: String(row.userId) === owner }));
      });
      const rows = found.filter(payload.ids ? isAmong(payload.ids) : ({ isOwn }) => isOwn);
      const kept = read();
      const news = new Set(rows.map(({ id, createdAt }) => `${id} ${createdAt}`));
      const others = (kept[email] ?? []).filter(({ id, createdAt }) => !news.has(`${id} ${createdAt}`));
      write({ ...kept, [email]: [...others, ...rows] });
      if (rows.length) log.warn(`${rows.length} snippets that the server has lost are kept on this computer`);
      return { kept: rows.length };
    },

    listKeptSnippets: () => Object.entries(read()).map(([email, rows]) => ({ email, count: rows.length })),

    getKeptSnippets: (payload) => read()[addressOf(payload)] ?? [],

    dropKeptSnippets(payload) {
      const email = addressOf(payload);
      const kept = read();
      const isDropped = isAmong(payload.ids);
      write({ ...kept, [email]: (kept[email] ?? []).filter((row) => !isDropped(row)) });
    },
  } satisfies Partial<RequestHandlers>;
};
