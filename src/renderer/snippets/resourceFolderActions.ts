/** Every call to the service about the folders that snippets are kept in. */

import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import {
  apiClient,
  type Changes,
  type Query,
  type Reply,
  type Wrapped,
} from '#renderer/foundation/apiClient.ts';
import { reportLatest } from '#renderer/foundation/reportWhile.ts';
import { HTTP_CODES } from '#renderer/foundation/requestPolicy.ts';
import { serverAction } from '#renderer/foundation/serverAction.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import type { Id } from '#shared/records.ts';
import type { FolderListQuery, ResourceFolder } from './snippetRecords.ts';

const PATH = '/secured/resource-folders';

const getList = (query: FolderListQuery) => apiClient.get<Wrapped<ResourceFolder[]>>(PATH, query as Query);
const getCount = (query: Pick<FolderListQuery, 'userId' | 'destroy_time'>) =>
  apiClient.get<Wrapped<number>>('/secured/resource-folders-count', query as Query);

export const getTableResourceFolders = reportLatest(serverAction('GET_TABLE_RESOURCE_FOLDERS', getList));
export const getDeletedGeneralResourceFolders = reportLatest(
  serverAction('GET_DELETED_GENERAL_RESOURCE_FOLDERS', getList),
);
export const getResourceFoldersCount = serverAction('GET_RESOURCES_FOLDERS_COUNT', getCount);
export const getDeletedResourceFoldersCount = serverAction('GET_DELETED_RESOURCES_FOLDERS_COUNT', getCount);

/** Answers the folders as CSV text. */
export const exportResourceFolders = serverAction(
  'POST_EXPORT_RESOURCE_FOLDERS',
  () => apiClient.post<string>(`${PATH}/export`),
  { loading: 'exportResourcesLoader' },
);

const postFolder = serverAction('POST_RESOURCE_FOLDER', (folder: { user_id: Id; name: string }) =>
  apiClient.post<Wrapped<ResourceFolder>>(PATH, folder),
);

export const addResourceFolder =
  (folder: { user_id: Id; name: string }): AppThunk<Promise<Reply<Wrapped<ResourceFolder>> | undefined>> =>
  async (dispatch) => {
    const reply = await dispatch(postFolder(folder));
    if (reply?.status === HTTP_CODES.CREATED) {
      // English on purpose, whatever the user speaks.
      dispatch(setSnackbarMessage('Folder added successfully.', 'success'));
    }
    return reply;
  };

export const editResourceFolder = serverAction(
  'PUT_RESOURCE_FOLDER',
  (folder: Changes<ResourceFolder> & Pick<ResourceFolder, 'id'>) =>
    apiClient.put<Wrapped<ResourceFolder>>(`${PATH}/${folder.id}`, folder),
);

/** Into the trash, or with `force` for good; its snippets stay. */
export const deleteResourceFolder = serverAction('DELETE_RESOURCE_FOLDER', (id: Id, force?: boolean) =>
  apiClient.deleteMethod(`${PATH}/${id}${force ? '?force=true' : ''}`),
);

export const restoreFolderResource = serverAction('RESTORE_RESOURCE_FOLDER', (id: Id) =>
  apiClient.post<Wrapped<ResourceFolder>>(`/secured/resource-folders-restore/${id}`),
);

/** Deletes from the trash: these, or all that is in it. */
export const deleteMultipleResourceFoldersPermanently = serverAction(
  'DELETE_MULTIPLE_RESOURCE_FOLDERS',
  (ids: readonly Id[] | null, clearAll?: boolean) =>
    apiClient.deleteMethod(
      `/secured/delete-multiple-resource-folders?${clearAll ? 'clearAll=true' : `resourceIds=${(ids ?? []).join(',')}`}`,
    ),
);
