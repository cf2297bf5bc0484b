/** Every call to the service about snippets. Those that change one also see to it that it expands as saved. */

import { actionTypes } from '#renderer/foundation/actionTypes.ts';
import { apiClient, once, type Query, type Reply, type Wrapped } from '#renderer/foundation/apiClient.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import { reportLatest, reportWhile } from '#renderer/foundation/reportWhile.ts';
import { asFailure, HTTP_CODES, IMPORT_REQUEST_TIMEOUT_MS } from '#renderer/foundation/requestPolicy.ts';
import { serverAction, UnreadableAnswer } from '#renderer/foundation/serverAction.ts';
import type { AppAction } from '#renderer/foundation/slices/slice.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import type { Id } from '#shared/records.ts';
import { requestToken } from '#shared/requestToken.ts';
import type {
  FolderListQuery,
  ResourceCountQuery,
  ResourceCreateBody,
  ResourceFolder,
  ResourceListQuery,
  ResourceUpdateBody,
  Snippet,
} from './snippetRecords.ts';

/** Heard by pages that show snippets in their own way; sent after an edit, a deletion or a restoration. */
export const SNIPPETS_CHANGED = 'snippets:changed';

const PATH = '/secured/resources';

const COLUMNS = new Map([
  ['createdAt', 'created_at'],
  ['updatedAt', 'updated_at'],
  ['destroyTime', 'destroy_time'],
]);

const getList = (query: ResourceListQuery) => {
  const orderBy = query.orderBy || 'created_at';
  return apiClient.get<Wrapped<Snippet[]>>(PATH, { ...query, orderBy: COLUMNS.get(orderBy) ?? orderBy });
};

const getCount = (query: ResourceCountQuery) =>
  apiClient.get<Wrapped<number>>('/secured/resources-count', query as Query);

const searches = requestToken();
let isCurrentSearch = searches.next();
const getPage = serverAction('GET_RESOURCES', getList);

/** Adds the next page to the library's rows. An answer that comes after a reset belongs to an old search. */
export const getResourcesData = (query: ResourceListQuery) => reportWhile(isCurrentSearch, getPage(query));

const WHOSE = ({ companyId, selfTeams, isShared, teamId }: ResourceListQuery) =>
  companyId ? 'company' : selfTeams || isShared || teamId ? 'teams' : 'own';

/**
 * The same from this computer's copy, for when the server doesn't answer; tells how many there are, or null. The copy
 * knows no folders, nor who leads a team: it answers the snippets of all teams.
 */
export const getResourcesDataHere =
  (query: ResourceListQuery): AppThunk<Promise<number | null>> =>
  async (dispatch) => {
    if (query.folderId) return null;
    const isLatest = isCurrentSearch;
    const {
      q = '',
      type = '',
      orderBy = 'created_at',
      orderDirection = 'desc',
      page = 0,
      pageSize = 50,
    } = query;
    const found = await ask('listCachedResources', {
      whose: WHOSE(query),
      ...(query.teamId && { teamId: Number(query.teamId) }),
      q,
      type,
      orderBy: COLUMNS.get(orderBy) ?? orderBy,
      orderDirection,
      page,
      pageSize,
    });
    if (!found || !isLatest()) return null;
    const rows = found.rows.map(({ userId, ...row }) => ({
      ...row,
      user_id: userId,
      resource_folders_ids: null,
      folder_name: null,
      destroyTime: null,
    }));
    dispatch({ type: actionTypes.GET_RESOURCES_SUCCESS, payload: { data: { data: rows }, headers: {} } });
    return found.total;
  };

export const resetResources = (): AppAction => {
  isCurrentSearch = searches.next();
  return { type: actionTypes.RESET_RESOURCES };
};

/**
 * Only the snippet asked for last is stored: another one's text in an open form would be saved over its own.
 * `background`: who asks can do without an answer, and a service that is away needn't be told.
 */
export const getResourceData = reportLatest(
  serverAction('GET_RESOURCE', ({ id, background }: { id: Id; background?: boolean }) =>
    apiClient.get<Wrapped<Snippet>>(`${PATH}/${id}`, undefined, { background }),
  ),
);

export const getDeletedResourcesData = reportLatest(serverAction('GET_DELETED_RESOURCES', getList));
export const getAllGeneralResourcesData = reportLatest(
  serverAction('GET_GENERAL_RESOURCES', getList, { loading: 'generalResourcesLoading' }),
);
/** The rows of the folder opened last: another one's would be saved into it. */
export const getParticularFolderResourcesData = reportLatest(
  serverAction(
    'GET_PARTICULAR_FOLDER_RESOURCES',
    (query: ResourceListQuery) => apiClient.get<Wrapped<Snippet[]>>(PATH, query as Query),
    { loading: 'particularFolderResourcesLoader' },
  ),
);
export const getResourcesCount = serverAction('GET_RESOURCES_COUNT', getCount, {
  isQuiet: ({ noLoader }) => noLoader === true,
});
/** Takes over the count that a list of everything has told. */
export const noteResourcesCount = (count: number): AppAction => ({
  type: actionTypes.GET_RESOURCES_COUNT_SUCCESS,
  payload: { data: { data: count } },
});
export const getDeletedResourcesCount = serverAction('GET_DELETED_RESOURCES_COUNT', getCount);
export const getGeneralResourceFolders = serverAction(
  'GET_GENERAL_RESOURCE_FOLDERS',
  (query: FolderListQuery) =>
    apiClient.get<Wrapped<ResourceFolder[]>>('/secured/resource-folders', query as Query),
);

/** The main process remembers what a trigger gave, so that it can paste without asking. */
const forget = (key: string) => ask('forgetExecutedResource', `${authService.getUserId()}.${key}`);

/**
 * Without the usual delay: whoever has saved a snippet tries it at once. Only what has changed travels, since the
 * whole of a large library would hold up the keyboard.
 */
const syncAfterChange = async (): Promise<void> => {
  try {
    await resourceSyncService.requestSync(authService.getUserId(), { delayMs: 0 });
  } catch (error) {
    console.error('[resources] local resource cache sync after mutation failed:', error);
  }
};

const announceChange = async (): Promise<void> => {
  await syncAfterChange();
  window.dispatchEvent(new Event(SNIPPETS_CHANGED));
};

/** A change as a server call, and what follows once the server has answered. */
const change =
  <Args extends unknown[], Body>(
    call: (...args: Args) => AppThunk<Promise<Reply<Body> | undefined>>,
    follow: (changed: NoInfer<Args>[0]) => Promise<unknown>,
  ) =>
  (...args: Args): AppThunk<Promise<Reply<Body> | undefined>> =>
  async (dispatch) => {
    const reply = await dispatch(call(...args));
    if (reply) await follow(args[0]);
    return reply;
  };

/** Only what comes back as a snippet was saved. */
const savedSnippet = (reply: Reply<Wrapped<Snippet> & { history?: string }>): Reply<Wrapped<Snippet>> => {
  const snippet = reply.data?.data;
  if (snippet?.id === undefined) throw new UnreadableAnswer('it holds no snippet');
  void resourceSyncService.storeSaved({ ...snippet }, reply.data.history);
  return reply;
};

/** With the same form's id the service answers a repeated creation with the snippet that it made the first time. */
export const addResource = change(
  serverAction('POST_RESOURCE', async (body: ResourceCreateBody, formId?: string) => {
    return savedSnippet(await apiClient.post<Wrapped<Snippet>>(PATH, body, once(formId)));
  }),
  async ({ key }) => {
    await forget(key);
    await syncAfterChange();
  },
);

export interface VersionConflict {
  versionConflict: true;
}

const putResource = serverAction(
  'PUT_RESOURCE',
  async (body: ResourceUpdateBody) =>
    savedSnippet(await apiClient.put<Wrapped<Snippet>>(`${PATH}/${body.id}`, body)),
  { passOn: true },
);

/** Answers a conflict when somebody has saved the snippet since the form was opened; nothing is overwritten. */
export const editResource =
  (body: ResourceUpdateBody): AppThunk<Promise<Reply<Wrapped<Snippet>> | VersionConflict | undefined>> =>
  async (dispatch) => {
    let reply: Reply<Wrapped<Snippet>>;
    try {
      reply = await dispatch(putResource(body));
    } catch (error) {
      const isConflict = asFailure(error).response?.status === HTTP_CODES.CONFLICT;
      return isConflict ? { versionConflict: true } : undefined;
    }
    await forget(body.alreadySavedKeyIdentifier);
    if (body.key && body.key !== body.alreadySavedKeyIdentifier) await forget(body.key);
    await announceChange();
    return reply;
  };

/** Into the trash, or with `force` for good. */
export const deleteResource = change(
  serverAction('DELETE_RESOURCE', ({ id }: Pick<Snippet, 'id' | 'key'>, force?: boolean) =>
    apiClient.deleteMethod<Wrapped<{ id: number }>>(`${PATH}/${id}${force ? '?force=true' : ''}`),
  ),
  async ({ id, key }) => {
    await forget(key);
    // At once: its trigger must not fire while the sync is still on its way.
    await resourceSyncService.removeFromLocalCache(id);
    await announceChange();
  },
);

/** Deletes from the trash: these, or all that is in it. */
export const deleteMultipleResourcesPermanently = change(
  serverAction('DELETE_MULTIPLE_RESOURCE', (ids: readonly Id[] | null, clearAll?: boolean) =>
    apiClient.deleteMethod<Wrapped<{ deleted: number }>>(
      `/secured/delete-multiple-resources?${clearAll ? 'clearAll=true' : `resourceIds=${(ids ?? []).join(',')}`}`,
    ),
  ),
  announceChange,
);

export const restoreResource = change(
  serverAction('RESTORE_RESOURCE', (snippet: Pick<Snippet, 'id'>) =>
    apiClient.post<Wrapped<Snippet>>(`/secured/resources-restore/${snippet.id}`, snippet),
  ),
  announceChange,
);

/** Another computer may have put others there. Answers all that the folder holds now. */
export const editBulkResourceToFolder = serverAction(
  'PUT_BULK_RESOURCE_TO_FOLDER',
  (change: { added?: readonly number[]; removed?: readonly number[] }, folderId: Id) =>
    apiClient.put<Wrapped<Snippet[]>>(`/secured/bulk-resources-to-folder/${folderId}`, change),
);

/** Answers the library as CSV text. */
export const exportResources = serverAction(
  'POST_EXPORT_RESOURCES',
  () => apiClient.post<string>(`${PATH}/export`, undefined, { timeout: IMPORT_REQUEST_TIMEOUT_MS }),
  { loading: 'exportResourcesLoader' },
);

export const addResourceToFolder = (resource: Snippet): AppAction => ({
  type: actionTypes.ACTION_ADD_RESOURCE_FOLDER,
  payload: { resource },
});
export const removeResourceFromFolder = (resource: Snippet): AppAction => ({
  type: actionTypes.ACTION_REMOVE_RESOURCE_FOLDER,
  payload: { resource },
});
