/** The user's folders as the folder filter and the folder tables show them. */
import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import { slice } from '#renderer/foundation/slices/slice.ts';
import type { ResourceFolder } from './snippetRecords.ts';

type ListReply = Reply<Wrapped<ResourceFolder[]>>;

export interface ResourceFoldersState {
  /** Whole answers: the tables read how many there are from the headers. */
  tableResourceFolders: ListReply | [];
  tableResourceFoldersLoader: boolean;
  deletedGeneralResourceFolders: ListReply | [];
  deletedGeneralResourceFoldersLoader: boolean;
  resourceFoldersCount: number;
  resourceFoldersCountLoader: boolean;
  deletedResourceFoldersCount: number;
  deletedResourceFoldersCountLoader: boolean;
}

const initial: ResourceFoldersState = {
  tableResourceFolders: [],
  tableResourceFoldersLoader: false,
  deletedGeneralResourceFolders: [],
  deletedGeneralResourceFoldersLoader: false,
  resourceFoldersCount: 0,
  resourceFoldersCountLoader: false,
  deletedResourceFoldersCount: 0,
  deletedResourceFoldersCountLoader: false,
};

type Loaded =
  | 'tableResourceFolders'
  | 'deletedGeneralResourceFolders'
  | 'resourceFoldersCount'
  | 'deletedResourceFoldersCount';

const load = (field: Loaded) => (state: ResourceFoldersState) => ({ ...state, [`${field}Loader`]: true });
const fail = (field: Loaded) => (state: ResourceFoldersState) => ({ ...state, [`${field}Loader`]: false });
const takeReply = (field: Loaded) => (state: ResourceFoldersState, reply: Reply) => ({
  ...state,
  [field]: reply,
  [`${field}Loader`]: false,
});
const takeData = (field: Loaded) => (state: ResourceFoldersState, reply: Reply) => ({
  ...state,
  [field]: reply?.data?.data ?? initial[field],
  [`${field}Loader`]: false,
});

export const resourceFoldersReducer = slice(initial, {
  GET_TABLE_RESOURCE_FOLDERS_REQUEST: load('tableResourceFolders'),
  GET_TABLE_RESOURCE_FOLDERS_SUCCESS: takeReply('tableResourceFolders'),
  GET_TABLE_RESOURCE_FOLDERS_ERROR: fail('tableResourceFolders'),
  GET_DELETED_GENERAL_RESOURCE_FOLDERS_REQUEST: load('deletedGeneralResourceFolders'),
  GET_DELETED_GENERAL_RESOURCE_FOLDERS_SUCCESS: takeReply('deletedGeneralResourceFolders'),
  GET_DELETED_GENERAL_RESOURCE_FOLDERS_ERROR: fail('deletedGeneralResourceFolders'),
  GET_RESOURCES_FOLDERS_COUNT_REQUEST: load('resourceFoldersCount'),
  GET_RESOURCES_FOLDERS_COUNT_SUCCESS: takeData('resourceFoldersCount'),
  GET_RESOURCES_FOLDERS_COUNT_ERROR: fail('resourceFoldersCount'),
  GET_DELETED_RESOURCES_FOLDERS_COUNT_REQUEST: load('deletedResourceFoldersCount'),
  GET_DELETED_RESOURCES_FOLDERS_COUNT_SUCCESS: takeData('deletedResourceFoldersCount'),
  GET_DELETED_RESOURCES_FOLDERS_COUNT_ERROR: fail('deletedResourceFoldersCount'),
});
