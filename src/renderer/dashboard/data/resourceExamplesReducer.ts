/** The examples on screen, as far as they are loaded, and the categories that they are sorted into. */
import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import { requestCases, slice } from '#renderer/foundation/slices/slice.ts';
import type { ResourceExample, ResourceExampleCategory } from './exampleRecords.ts';

export interface ResourceExamplesState {
  resourceExamples: ResourceExample[];
  resourceExamplesLoading: boolean;
  resourceExampleCategories: ResourceExampleCategory[];
  resourceExampleCategoriesLoader: boolean;
  resourceExampleCategoryDetails: Partial<ResourceExampleCategory>;
  resourceExampleCategoryDetailsLoader: boolean;
  resourceExamplesCount: number;
  resourceExamplesCountLoader: boolean;
  /** How many of the user's own examples were accepted. */
  resourcePromoExamplesCount: number;
  resourcePromoExamplesCountLoader: boolean;
}

const initial: ResourceExamplesState = {
  resourceExamples: [],
  resourceExamplesLoading: false,
  resourceExampleCategories: [],
  resourceExampleCategoriesLoader: false,
  resourceExampleCategoryDetails: {},
  resourceExampleCategoryDetailsLoader: true,
  resourceExamplesCount: 0,
  resourceExamplesCountLoader: true,
  resourcePromoExamplesCount: 0,
  resourcePromoExamplesCountLoader: true,
};

const dataOf = <Data>(reply: Reply<Wrapped<Data>> | null): Data | undefined => reply?.data?.data;

const request = requestCases<ResourceExamplesState>();

const empty = (state: ResourceExamplesState) => ({
  ...state,
  resourceExamples: [],
  resourceExamplesLoading: false,
});

export const resourceExamplesReducer = slice(initial, {
  ...request(
    'GET_RESOURCE_EXAMPLES',
    'resourceExamplesLoading',
    ({ resourceExamples }, reply: Reply<Wrapped<ResourceExample[]>>) => {
      const page = dataOf(reply);
      return { resourceExamples: Array.isArray(page) ? [...resourceExamples, ...page] : resourceExamples };
    },
  ),
  GET_RESOURCE_EXAMPLES_ERROR: empty,
  RESET_RESOURCE_EXAMPLES: empty,
  ...request(
    'GET_RESOURCE_EXAMPLE_CATEGORIES',
    'resourceExampleCategoriesLoader',
    (_, reply: Reply<Wrapped<ResourceExampleCategory[]>>) => ({
      resourceExampleCategories: dataOf(reply) ?? [],
    }),
  ),
  ...request(
    'GET_RESOURCE_EXAMPLE_CATEGORY_DETAILS',
    'resourceExampleCategoryDetailsLoader',
    (_, reply: Reply<Wrapped<ResourceExampleCategory>>) => ({
      resourceExampleCategoryDetails: dataOf(reply) ?? {},
    }),
  ),
  ...request(
    'GET_RESOURCE_EXAMPLES_COUNT',
    'resourceExamplesCountLoader',
    (_, reply: Reply<Wrapped<number>>) => ({
      resourceExamplesCount: dataOf(reply) ?? 0,
    }),
  ),
  ...request(
    'GET_PROMO_RESOURCE_EXAMPLES_COUNT',
    'resourcePromoExamplesCountLoader',
    (_, reply: Reply<Wrapped<number>>) => ({ resourcePromoExamplesCount: dataOf(reply) ?? 0 }),
  ),
});
