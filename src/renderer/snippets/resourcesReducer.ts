/** What the snippet screens show: the library as far as it is loaded, the trash, folders' rows. */
import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import { requestCases, slice } from '#renderer/foundation/slices/slice.ts';
import type { ResourceFolder, Snippet } from './snippetRecords.ts';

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
};

/** A snippet created elsewhere meanwhile moves the pages by one, so that a row comes twice. */
const withNewRows = (held: Snippet[], rows: unknown): Snippet[] => {
  if (!Array.isArray(rows) || rows.length === 0) return held;
  const ids = new Set(held.map(({ id }) => id));
  return [...held, ...(rows as Snippet[]).filter(({ id }) => !ids.has(id))];
};

const request = requestCases<ResourcesState>();

export const resourcesReducer = slice(initial, {
  ...request('GET_RESOURCES', 'resourcesLoading', (state, reply: ListReply) => ({
    resources: reply,
    resourcesData: withNewRows(state.resourcesData, reply?.data?.data),
  })),
  RESET_RESOURCES: (state) => ({ ...state, resourcesData: [], resourcesLoading: false }),

  ...request('GET_RESOURCE', 'resourceDataLoading', (_state, reply: Reply<Wrapped<Snippet>>) => ({
    resources: reply,
    resourceData: reply.data.data,
  })),

  ...request('GET_RESOURCES_COUNT', 'resourcesCountLoader', (_state, reply: Reply<Wrapped<number>>) => ({
    resourcesCount: reply.data.data,
  })),
  GET_RESOURCES_COUNT_REQUEST: (state, { loading }: { loading: boolean }) => ({
    ...state,
    resourcesCountLoader: loading,
  }),

  ...request('GET_DELETED_RESOURCES', 'deletedResourcesLoading', (_state, reply: ListReply) => ({
    deletedResources: reply,
  })),
  ...request(
    'GET_DELETED_RESOURCES_COUNT',
    'deletedResourcesCountLoader',
    (_state, reply: Reply<Wrapped<number>>) => ({ deletedResourcesCount: reply.data.data }),
  ),

  ...request('POST_EXPORT_RESOURCES', 'exportResourcesLoader'),
  ...request(
    'GET_GENERAL_RESOURCE_FOLDERS',
    'generalResourceFoldersLoader',
    (_state, reply: Reply<Wrapped<ResourceFolder[]>>) => ({ generalResourceFolders: reply.data.data }),
  ),
  ...request('GET_GENERAL_RESOURCES', 'generalResourcesLoader', (_state, reply: ListReply) => ({
    generalResources: reply,
  })),

  ...request(
    'GET_PARTICULAR_FOLDER_RESOURCES',
    'particularFolderResourcesLoader',
    (_state, reply: ListReply) => ({
      particularFolderResources: reply.data.data,
    }),
  ),
  ACTION_ADD_RESOURCE_FOLDER: (state, { resource }: { resource: Snippet }) => ({
    ...state,
    particularFolderResources: [...state.particularFolderResources, resource],
  }),
  ACTION_REMOVE_RESOURCE_FOLDER: (state, { resource }: { resource: Snippet }) => ({
    ...state,
    particularFolderResources: state.particularFolderResources.filter(({ id }) => id !== resource.id),
  }),

  ...request('PUT_BULK_RESOURCE_TO_FOLDER', 'saveResourcesLoader'),
  ...request('DELETE_MULTIPLE_RESOURCE', 'deleteButtonsLoader'),
});
