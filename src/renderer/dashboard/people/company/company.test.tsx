// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { MemoryRouter, Route, Routes } from 'react-router';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { refreshSharedTeams } from '#renderer/dashboard/data/teamActions.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import CompanyWrapper from './CompanyWrapper.tsx';

const company = {
  id: 3,
  name: 'Globex',
  industry: 'Logistics',
  address: 'Harbour 1',
  phoneNumber: '+49401234567',
  email: 'office@globex.example',
  website_url: 'globex.example',
  description: 'Freight',
  company_admin_user_id: 7,
  status: 'active',
  updatedAt: '2026-01-01',
};
const team = { id: 5, name: 'Desk', email: 'ann@example.org', user_id: 7, teamResources: 2 };

let server: ReturnType<typeof installFakeServer>;
let answers: Record<string, FakeAnswer>;

const open = (path: string, roles: string[]) => {
  const store = configureStore();
  const user = { id: 7, email: 'ann@example.org', roles, companyId: 3, company: { id: 3, name: 'Globex' } };
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: user } });
  render(
    <Provider store={store}>
      <MemoryRouter initialEntries={[path]}>
        <Routes>
          <Route path="/company/*" element={<CompanyWrapper />} />
          <Route path="*" element="elsewhere" />
        </Routes>
      </MemoryRouter>
    </Provider>,
  );
  return store;
};
const sent = (method: string) => server.requests.filter((request) => request.method === method);

beforeEach(() => {
  authService.authenticate({ id: 7, email: 'ann@example.org', accessToken: 'token' });
  installFakeBridge();
  const one = (data: unknown): FakeAnswer => ({ body: { data }, headers: { 'x-total-count': '1' } });
  answers = {
    '/secured/admin/companies/3': one(company),
    '/secured/company-teams-count': one(1),
    '/secured/company-teams': one([team]),
    '/secured/company-teams/5': one({ ...team, leaderFullName: 'Ann' }),
    '/secured/company-team-users': one([{ id: 9, email: 'bob@example.org', status: 'PENDING' }]),
    '/secured/company-team-users-count': one(1),
  };
  server = installFakeServer(({ path }) => answers[path] ?? one(null));
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

describe.each([
  [
    ['ROLE_USER', 'ROLE_COMPANY_ADMIN'],
    ['Details', 'Users Management', 'Teams', 'Snippets'],
    ['Create Company Team', 'Edit: Desk', 'Delete: Desk'],
    ['Save', 'Add New Member', 'Delete: bob@example.org'],
  ],
  [['ROLE_USER'], ['Teams', 'Snippets'], ['Leave Company'], ['Leave Company']],
])('with the roles %j', (roles, tabs, inList, inTeam) => {
  const ALL = [
    ...['Leave Company', 'Create Company Team', 'Edit: Desk', 'Delete: Desk'],
    ...['Save', 'Add New Member', 'Delete: bob@example.org'],
  ];
  const offered = () => ALL.filter((name) => screen.queryByRole('button', { name }));

  test('one sees and may do what is theirs', async () => {
    open('/company/teams', roles);
    await screen.findByText('Desk');
    expect(screen.getAllByRole('tab').map(({ textContent }) => textContent)).toEqual(tabs);
    expect(offered()).toEqual(inList);
    cleanup();
    open('/company/teams/5', roles);
    await screen.findByText(/\(Pending\)/);
    expect(offered()).toEqual(inTeam);
  });
});

test('a member who enters an address of the administrator’s lands on the teams', async () => {
  open('/company/users/list', ['ROLE_USER']);
  await screen.findByText('Company Teams');
  expect(server.requests.some(({ path }) => path === '/secured/company-users')).toBe(false);
});

describe('the details', () => {
  const admin = ['ROLE_COMPANY_ADMIN'];

  test('are sent as far as they were changed', async () => {
    open('/company/details', admin);
    fireEvent.change(await screen.findByLabelText('Company industry'), { target: { value: 'Ships' } });
    fireEvent.click(screen.getByRole('button', { name: 'Save Company Details' }));
    await waitFor(() => expect(sent('PUT')).toHaveLength(1));
    expect(sent('PUT')[0]).toMatchObject({ path: '/secured/update-own-company/3' });
    expect(sent('PUT')[0]?.body).toEqual({ industry: 'Ships', expectedUpdatedAt: company.updatedAt });
  });

  test('of another company are never shown, nor acted on', async () => {
    answers['/secured/admin/companies/3'] = { body: { data: { ...company, id: 4 } } };
    open('/company/details', admin);
    await waitFor(() => expect(server.requests.length).toBeGreaterThan(1));
    await act(async () => {});
    expect(screen.queryByRole('button', { name: 'Save Company Details' })).toBeNull();
  });
});

test('a team that somebody else deletes meanwhile gives way to the list, a bad line doesn’t', async () => {
  const store = open('/company/teams/5', ['ROLE_COMPANY_ADMIN']);
  await screen.findByRole('button', { name: 'Save' });
  const count = () => server.requests.filter(({ path }) => path === '/secured/company-teams/5').length;
  const before = count();
  answers['/secured/company-teams/5'] = { status: 500 };
  act(() => void store.dispatch(refreshSharedTeams()));
  await waitFor(() => expect(count()).toBeGreaterThan(before));
  await act(async () => {});
  expect(screen.queryByRole('button', { name: 'Save' })).not.toBeNull();
  answers['/secured/company-teams/5'] = { status: 404 };
  act(() => void store.dispatch(refreshSharedTeams()));
  await screen.findByText('Company Teams');
});

test('who deletes the company reads what goes with it by now', async () => {
  open('/company/details', ['ROLE_COMPANY_ADMIN']);
  const button = await screen.findByRole('button', { name: 'Delete Company' });
  const contents = { people: 12, teams: 3, snippets: 1400 };
  answers['/secured/admin/companies/3'] = { body: { data: { ...company, contents } } };
  fireEvent.click(button);
  await screen.findByText(/teams \(3\) and their snippets \(1,400\)/);
  fireEvent.click(await screen.findByRole('button', { name: 'Yes' }));
  await screen.findByText('elsewhere');
  expect(sent('POST')).toMatchObject([{ body: { userId: 7, deletesCompany: true } }]);
});

test('leaving asks first, and means the company of the account', async () => {
  open('/company/teams', ['ROLE_USER']);
  fireEvent.click(screen.getByRole('button', { name: 'Leave Company' }));
  fireEvent.click(await screen.findByRole('button', { name: 'Yes' }));
  await screen.findByText('elsewhere');
  expect(sent('POST')).toMatchObject([{ path: '/secured/exit-company/3', body: { userId: 7 } }]);
});
