/** What the snippet screens show: the library as far as it is loaded, the trash, folders' rows, the history. */
import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import { slice } from '#renderer/foundation/slices/slice.ts';
import type { ResourceFolder, ResourceHistoryEntry, Snippet } from './snippetRecords.ts';

type ListReply = Reply<Wrapped<Snippet[]>>;

export interface ResourcesState {
  /** The last answer whole, for its headers. */
  resources: Reply<Wrapped<Snippet[] | Snippet>> | [];
  /** The rows of all pages loaded since the last reset. */
  resourcesData: Snippet[];
  resourcesLoading: boolean;
  /** The one that is being edited. */
  resourceData: Snippet | Record<string, never>;
  resourceDataLoading: boolean;
  deletedResources: ListReply | [];
  deletedResourcesLoading: boolean;
  resourcesCount: number;
  resourcesCountLoader: boolean;
  deletedResourcesCount: number;
  deletedResourcesCountLoader: boolean;
  exportResourcesLoader: boolean;
  generalResources: ListReply | [];
  generalResourcesLoader: boolean;
  generalResourceFolders: ResourceFolder[];
  generalResourceFoldersLoader: boolean;
  particularFolderResources: Snippet[];
  particularFolderResourcesLoader: boolean;
  saveResourcesLoader: boolean;
  deleteButtonsLoader: boolean;
  /** Oldest first; gone with the page. */
  resourceHistory: ResourceHistoryEntry[];
}

const initial: ResourcesState = {
  resources: [],
  resourcesData: [],
  resourcesLoading: false,
  resourceData: {},
  resourceDataLoading: true,
  deletedResources: [],
  deletedResourcesLoading: false,
  resourcesCount: 0,
  resourcesCountLoader: true,
  deletedResourcesCount: 0,
  deletedResourcesCountLoader: true,
  exportResourcesLoader: false,
  generalResources: [],
  generalResourcesLoader: false,
  generalResourceFolders: [],
  generalResourceFoldersLoader: false,
  particularFolderResources: [],
  particularFolderResourcesLoader: false,
  saveResourcesLoader: false,
  deleteButtonsLoader: false,
  resourceHistory: [],
};

type Flag = {
  [Name in keyof ResourcesState]: ResourcesState[Name] extends boolean ? Name : never;
}[keyof ResourcesState];

const set =
  (flag: Flag, on: boolean) =>
  (state: ResourcesState): ResourcesState => ({ ...state, [flag]: on });

/** A snippet created elsewhere meanwhile moves the pages by one, so that a row comes twice. */
const withNewRows = (held: Snippet[], rows: unknown): Snippet[] => {
  if (!Array.isArray(rows) || rows.length === 0) return held;
  const ids = new Set(held.map(({ id }) => id));
  return [...held, ...(rows as Snippet[]).filter(({ id }) => !ids.has(id))];
};

const isTerminal = ({ type }: ResourceHistoryEntry): boolean => type === 'terminal';
const isText = ({ type }: ResourceHistoryEntry): boolean => type === 'code' || type === 'text';

export const resourcesReducer = slice(initial, {
  GET_RESOURCES_REQUEST: set('resourcesLoading', true),
  GET_RESOURCES_SUCCESS: (state, reply: ListReply) => ({
    ...state,
    resources: reply,
    resourcesData: withNewRows(state.resourcesData, reply?.data?.data),
    resourcesLoading: false,
  }),
  GET_RESOURCES_ERROR: set('resourcesLoading', false),
  RESET_RESOURCES: (state) => ({ ...state, resourcesData: [], resourcesLoading: false }),

  GET_RESOURCE_REQUEST: set('resourceDataLoading', true),
  GET_RESOURCE_SUCCESS: (state, reply: Reply<Wrapped<Snippet>>) => ({
    ...state,
    resources: reply,
    resourceData: reply.data.data,
    resourceDataLoading: false,
  }),
  GET_RESOURCE_ERROR: set('resourceDataLoading', false),

  GET_RESOURCES_COUNT_REQUEST: (state, { loading }: { loading: boolean }) => ({
    ...state,
    resourcesCountLoader: loading,
  }),
  GET_RESOURCES_COUNT_SUCCESS: (state, reply: Reply<Wrapped<number>>) => ({
    ...state,
    resourcesCount: reply.data.data,
    resourcesCountLoader: false,
  }),
  GET_RESOURCES_COUNT_ERROR: set('resourcesCountLoader', false),

  GET_DELETED_RESOURCES_REQUEST: set('deletedResourcesLoading', true),
  GET_DELETED_RESOURCES_SUCCESS: (state, reply: ListReply) => ({
    ...state,
    deletedResources: reply,
    deletedResourcesLoading: false,
  }),
  GET_DELETED_RESOURCES_ERROR: set('deletedResourcesLoading', false),

  GET_DELETED_RESOURCES_COUNT_REQUEST: set('deletedResourcesCountLoader', true),
  GET_DELETED_RESOURCES_COUNT_SUCCESS: (state, reply: Reply<Wrapped<number>>) => ({
    ...state,
    deletedResourcesCount: reply.data.data,
    deletedResourcesCountLoader: false,
  }),
  GET_DELETED_RESOURCES_COUNT_ERROR: set('deletedResourcesCountLoader', false),

  ADD_RESOURCE_TO_HISTORY: (state, entry: ResourceHistoryEntry) => ({
    ...state,
    resourceHistory: [...state.resourceHistory, entry],
  }),
  CLEAR_RESOURCES_HISTORY: (state, { type }: { type: string }) => {
    const isCleared = type === 'terminal' ? isTerminal : isText;
    return { ...state, resourceHistory: state.resourceHistory.filter((entry) => !isCleared(entry)) };
  },

  POST_EXPORT_RESOURCES_REQUEST: set('exportResourcesLoader', true),
  POST_EXPORT_RESOURCES_SUCCESS: set('exportResourcesLoader', false),
  POST_EXPORT_RESOURCES_ERROR: set('exportResourcesLoader', false),

  GET_GENERAL_RESOURCE_FOLDERS_REQUEST: set('generalResourceFoldersLoader', true),
  GET_GENERAL_RESOURCE_FOLDERS_SUCCESS: (state, reply: Reply<Wrapped<ResourceFolder[]>>) => ({
    ...state,
    generalResourceFolders: reply.data.data,
    generalResourceFoldersLoader: false,
  }),
  GET_GENERAL_RESOURCE_FOLDERS_ERROR: set('generalResourceFoldersLoader', false),

  GET_GENERAL_RESOURCES_REQUEST: set('generalResourcesLoader', true),
  GET_GENERAL_RESOURCES_SUCCESS: (state, reply: ListReply) => ({
    ...state,
    generalResources: reply,
    generalResourcesLoader: false,
  }),
  GET_GENERAL_RESOURCES_ERROR: set('generalResourcesLoader', false),

  GET_PARTICULAR_FOLDER_RESOURCES_REQUEST: set('particularFolderResourcesLoader', true),
  GET_PARTICULAR_FOLDER_RESOURCES_SUCCESS: (state, reply: ListReply) => ({
    ...state,
    particularFolderResources: reply.data.data,
    particularFolderResourcesLoader: false,
  }),
  GET_PARTICULAR_FOLDER_RESOURCES_ERROR: set('particularFolderResourcesLoader', false),
  ACTION_ADD_RESOURCE_FOLDER: (state, { resource }: { resource: Snippet }) => ({
    ...state,
    particularFolderResources: [...state.particularFolderResources, resource],
  }),
  ACTION_REMOVE_RESOURCE_FOLDER: (state, { resource }: { resource: Snippet }) => ({
    ...state,
    particularFolderResources: state.particularFolderResources.filter(({ id }) => id !== resource.id),
  }),

  PUT_BULK_RESOURCE_TO_FOLDER_REQUEST: set('saveResourcesLoader', true),
  PUT_BULK_RESOURCE_TO_FOLDER_SUCCESS: set('saveResourcesLoader', false),
  PUT_BULK_RESOURCE_TO_FOLDER_ERROR: set('saveResourcesLoader', false),
  DELETE_MULTIPLE_RESOURCE_REQUEST: set('deleteButtonsLoader', true),
  DELETE_MULTIPLE_RESOURCE_SUCCESS: set('deleteButtonsLoader', false),
  DELETE_MULTIPLE_RESOURCE_ERROR: set('deleteButtonsLoader', false),
});
