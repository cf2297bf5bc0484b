// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import * as actions from './adminActions.ts';
import type { AdminAccount } from './adminRecords.ts';
import { configureStore } from './stores.ts';

test('costs the window nothing until the first screen of administrators opens', async () => {
  const store = configureStore();
  const state = () => store.getState().adminDashboardReducer;
  store.dispatch({ type: 'GET_ADMIN_COMPANY_DETAILS_SUCCESS', payload: { data: { id: 7 } } });
  expect(state()).toBeNull();
  await import('./adminStore.ts');
  store.dispatch({ type: 'GET_ADMIN_COMPANY_DETAILS_SUCCESS', payload: { data: { id: 8 } } });
  expect(state()).toMatchObject({ companyDetails: { id: 8 }, totalTriggers: null, users: [] });
});

test('the answer to an older search never takes the place of a newer one', async () => {
  const store = configureStore();
  const answers: ((rows: string[]) => void)[] = [];
  installFakeServer(
    () =>
      new Promise((resolve) => {
        answers.push((data) => resolve({ body: { data }, headers: { 'x-total-count': '9' } }));
      }),
  );
  const older = store.dispatch(actions.getAdminChurnReasons({ q: 'a' }));
  const newer = store.dispatch(actions.getAdminChurnReasons({ q: 'ab' }));
  await expect.poll(() => answers.length).toBe(2);
  answers[1]!(['ab']);
  await newer;
  answers[0]!(['a']);
  await older;
  expect(store.getState().adminDashboardReducer).toMatchObject({
    churnReasons: { data: ['ab'] },
    totalChurnReasons: '9',
    churnReasonsLoader: false,
  });
});

test('the picker of users grows page by page and starts anew with each search', async () => {
  await import('./adminStore.ts');
  const store = configureStore();
  const found = (payload: object | null) => {
    store.dispatch({ type: 'ADMIN_SEARCH_AUTOCOMPLETE_USERS_SUCCESS', payload });
    const { autocompleteUsers, autocompleteUsersQuery, totalAutocompleteUsers } =
      store.getState().adminDashboardReducer!;
    return [
      autocompleteUsers.map(({ id }: AdminAccount) => id).join(),
      autocompleteUsersQuery,
      totalAutocompleteUsers,
    ];
  };
  const rows = (...ids: (number | null)[]) => ids.map((id) => ({ id }));
  expect(found({ data: rows(1, 2, null, 1), isFirstPage: true, query: 'a', totalCount: 5 })).toEqual([
    '1,2',
    'a',
    5,
  ]);
  expect(found({ data: rows(2, 3), isFirstPage: false, query: 'a' })).toEqual(['1,2,3', 'a', 5]);
  expect(found({ data: rows(4), isFirstPage: false, query: 'ab', totalCount: 1 })).toEqual(['4', 'ab', 1]);
  expect(found(rows(6))).toEqual(['6', 'ab', 1]);
  store.dispatch({ type: 'ADMIN_SEARCH_AUTOCOMPLETE_USERS_RESET' });
  expect(store.getState().adminDashboardReducer).toMatchObject({
    autocompleteUsers: [],
    autocompleteUsersQuery: null,
  });
});
