/** Every call to the service about the examples that users share. */
import { actionTypes } from '#renderer/foundation/actionTypes.ts';
import { apiClient, type Changes, type Query, type Wrapped } from '#renderer/foundation/apiClient.ts';
import { reportWhile } from '#renderer/foundation/reportWhile.ts';
import { serverAction } from '#renderer/foundation/serverAction.ts';
import type { AppAction } from '#renderer/foundation/slices/slice.ts';
import type { Id } from '#shared/records.ts';
import { requestToken } from '#shared/requestToken.ts';
import type {
  ResourceExample,
  ResourceExampleBody,
  ResourceExampleCategory,
  ResourceExampleListQuery,
  ResourceExampleTag,
} from './exampleRecords.ts';

const PATH = '/secured/resource-examples';

const lists = requestToken();
let isCurrentList = lists.next();
const getPage = serverAction('GET_RESOURCE_EXAMPLES', (query: ResourceExampleListQuery) =>
  apiClient.get<Wrapped<ResourceExample[]>>(`${PATH}/`, query as Query),
);

/** Adds a page to the list. An answer that comes after a reset belongs to another list. */
export const getResourceExamplesData = (query: ResourceExampleListQuery) =>
  reportWhile(isCurrentList, getPage(query));

export const resetResourceExamples = (): AppAction => {
  isCurrentList = lists.next();
  return { type: actionTypes.RESET_RESOURCE_EXAMPLES };
};

export const getResourceExamplesCount = serverAction(
  'GET_RESOURCE_EXAMPLES_COUNT',
  (query: ResourceExampleListQuery) => apiClient.get<Wrapped<number>>(`${PATH}-count`, query as Query),
);
export const getPromoResourceExamplesCount = serverAction(
  'GET_PROMO_RESOURCE_EXAMPLES_COUNT',
  (query: { userId?: Id; status: 'active' }) =>
    apiClient.get<Wrapped<number>>('/secured/accepted-resource-examples', query),
);
export const getTags = serverAction(
  'GET_TAGS',
  (query: { q: string }) => apiClient.get<Wrapped<ResourceExampleTag[]>>('/secured/tags/', query),
  { loading: 'tagsLoader' },
);
export const getResourceExamplesForCategory = serverAction('GET_RESOURCE_EXAMPLE_CATEGORIES', () =>
  apiClient.get<Wrapped<ResourceExampleCategory[]>>('/secured/resource-categories'),
);
export const getResourceExampleCategoryDetails = serverAction(
  'GET_RESOURCE_EXAMPLE_CATEGORY_DETAILS',
  (id: Id) => apiClient.get<Wrapped<ResourceExampleCategory>>(`/secured/resource-categories/${id}`),
);
export const addResourceExample = serverAction(
  'POST_RESOURCE_EXAMPLE',
  (body: ResourceExampleBody & { resourceCategory: number }) =>
    apiClient.post<Wrapped<ResourceExample>>(PATH, body),
);
export const editResourceExample = serverAction(
  'PATCH_RESOURCE_EXAMPLE',
  (id: Id, body: Changes<ResourceExampleBody>) =>
    apiClient.patch<Wrapped<ResourceExample>>(`${PATH}/${id}`, body),
);
export const deleteResourceExample = serverAction('DELETE_RESOURCE_EXAMPLES', (id: Id) =>
  apiClient.deleteMethod(`${PATH}/${id}`),
);
