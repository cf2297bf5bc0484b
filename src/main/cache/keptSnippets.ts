/** Snippets that the server has lost and only this computer still has, by the address of their owner's account. */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { RequestHandlers } from '#main/handlers.ts';
import { readJsonFile, writeJsonFile } from '#main/jsonFile.ts';
import { logger } from '#main/log.ts';
import type { Id, LastHeard, Resource } from '#shared/records.ts';
import { resourceCache } from './resourceCache.ts';
import { isSameRun } from './serverHistory.ts';

const log = logger('resourceCache');

/** Whose they are can't be told later: a new account has another id. By the history the server knows what it has lost. */
type KeptSnippet = Resource & { isOwn: boolean; history: string | null };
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

/** What its owner has written and chosen. It comes back as it was, with a new time and perhaps another number. */
const contentOf = ({ prefix, name, value, type, theme, language, tabSize, variableChoices }: Resource) => [
  prefix,
  name,
  value,
  type,
  theme,
  language,
  tabSize,
  variableChoices,
];

/** Another computer has brought it back. Until the next sync has gone through, the library itself still holds what was lost. */
const isBack = (kept: KeptSnippet): boolean =>
  Boolean(kept.history) &&
  !isSameRun(resourceCache.getHistory(), String(kept.history)) &&
  resourceCache.getResourcesByKey(kept.key).some((row) => isDeepStrictEqual(contentOf(row), contentOf(kept)));

export const keptSnippetHandlers = (userDataFolder: string) => {
  const file = join(userDataFolder, 'kept-snippets.json');
  const read = () => readJsonFile<Kept>(file, {});
  const write = (kept: Kept) => {
    const left = Object.entries(kept).filter(([, rows]) => rows.length > 0);
    if (left.length) writeJsonFile(file, Object.fromEntries(left));
    else rmSync(file, { force: true });
  };

  return {
    getLastHeard: () =>
      resourceCache.look<LastHeard>(userDataFolder, { history: null, newest: null }, (library) => ({
        history: library.readMeta('history'),
        newest: library.newest(),
      })),

    keepLostSnippets(payload) {
      const email = addressOf(payload);
      const found = resourceCache.look<KeptSnippet[]>(userDataFolder, [], (library) => {
        const owner = library.readMeta('owner_user_id');
        const history = library.readMeta('history');
        return library
          .all()
          .filter(({ id }) => id > 0)
          .map((row) => ({ ...row, isOwn: String(row.userId) === owner, history }));
      });
      const since = String(payload.since ?? '');
      const isLost = ({ isOwn, updatedAt }: KeptSnippet) => isOwn && String(updatedAt) > since;
      const rows = found.filter(payload.ids ? isAmong(payload.ids) : isLost);
      const kept = read();
      const news = new Set(rows.map(({ id, createdAt }) => `${id} ${createdAt}`));
      const others = (kept[email] ?? []).filter(({ id, createdAt }) => !news.has(`${id} ${createdAt}`));
      write({ ...kept, [email]: [...others, ...rows] });
      if (rows.length) log.warn(`${rows.length} snippets that the server has lost are kept on this computer`);
      return { kept: rows.length };
    },

    countKeptSnippets(payload) {
      const email = addressOf(payload);
      const kept = read();
      const rows = kept[email] ?? [];
      const left = rows.filter((row) => !isBack(row));
      if (left.length < rows.length) write({ ...kept, [email]: left });
      return left.length;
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
