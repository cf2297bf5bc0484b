// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { MemoryRouter, Route, Routes } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { getCompanyTeams, getTeams, refreshSharedTeams } from '#renderer/dashboard/data/teamActions.ts';
import { deleteTeamUser } from '#renderer/dashboard/data/teamUserActions.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import TeamsWrapper from './TeamsWrapper.tsx';

let server: ReturnType<typeof installFakeServer>;
let answers: Record<string, FakeAnswer>;
let store: ReturnType<typeof configureStore>;

const open = (path: string) =>
  render(
    <Provider store={store}>
      <MemoryRouter initialEntries={[path]}>
        <Routes>
          <Route path="/teams/*" element={<TeamsWrapper />} />
        </Routes>
      </MemoryRouter>
    </Provider>,
  );
const of = (data: unknown, total = 1): FakeAnswer => ({
  body: { data },
  headers: { 'x-total-count': String(total) },
});
const posts = () => server.requests.filter(({ method }) => method === 'POST');

beforeEach(() => {
  authService.authenticate({ id: 7, email: 'ann@example.org', accessToken: 'token' });
  installFakeBridge();
  store = configureStore();
  const user = { id: 7, email: 'ann@example.org', roles: ['ROLE_USER'], appSettings: { maxTeams: 2 } };
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: user } });
  answers = { '/secured/shared-teams-available': of(true) };
  server = installFakeServer(({ path }) => answers[path] ?? of([], 0));
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const team = { id: 5, name: 'Support', email: 'ann@example.org', user_id: 7, teamResources: 0 };

test('a new team needs a name of two letters, and then opens for its members', async () => {
  answers['/secured/teams'] = of(team);
  answers['/secured/teams/5'] = of({ ...team, User: { full_name: 'Ann' } });
  open('/teams/add');
  const name = screen.getByRole('textbox', { name: /Team name/ });
  fireEvent.change(name, { target: { value: 'S' } });
  fireEvent.submit(name);
  await screen.findByText(/minimum 2 characters/);
  expect(posts()).toEqual([]);
  fireEvent.change(name, { target: { value: 'Support' } });
  fireEvent.submit(name);
  fireEvent.click(await screen.findByRole('button', { name: 'Add New Member' }));

  const email = screen.getByRole('textbox', { name: /Type in member/ });
  for (const wrong of ['  ', 'bob@host', 'bob @host.org', 'a@b@host.org']) {
    fireEvent.change(email, { target: { value: wrong } });
    await act(async () => void fireEvent.submit(email));
  }
  expect(posts()).toHaveLength(1);
  answers['/secured/team-users'] = { status: 409, body: { message: 'Invited already' } };
  fireEvent.change(email, { target: { value: 'bob@host.org' } });
  fireEvent.submit(email);
  await waitFor(() => expect(posts()).toHaveLength(2));
  expect(posts()[1]?.body).toEqual({ email: 'bob@host.org', teamId: 5, teamLeaderId: 7 });
  // What the service refuses stays to be corrected.
  expect((email as HTMLInputElement).value).toBe('bob@host.org');
});

test('at the limit no further team can be made', async () => {
  answers['/secured/teams-count'] = of(2);
  answers['/secured/teams'] = of([team], 2);
  open('/teams');
  await screen.findByText('2 out of 2 teams');
  expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Create Team' }).disabled).toBe(true);
  expect(screen.getByRole('tab', { name: 'Teams Shared With Me' }).getAttribute('aria-disabled')).toBe(
    'false',
  );
});

test('whoever leaves the last shared team comes back to their own', async () => {
  answers['/secured/shared-teams'] = of([team]);
  answers['/secured/shared-teams-count'] = of(1);
  answers['/secured/teams-count'] = of(0);
  open('/teams/shared-list');
  fireEvent.click(await screen.findByRole('button', { name: 'Leave Team: Support' }));
  answers['/secured/shared-teams-count'] = of(0);
  fireEvent.click(screen.getByRole('button', { name: 'Yes' }));
  await screen.findByText('Manage your teams');
  expect(posts()[0]?.path).toBe('/secured/exit-team/5');
  expect(store.getState().snackbarReducer.message).toBe('You have left the team successfully.');
});

test('pages are added to a list only where that was asked for', async () => {
  const ids = () => {
    const { teams } = store.getState().teamsReducer;
    return (Array.isArray(teams) ? teams : teams.data).map(({ id }) => id);
  };
  const load = async (id: number, infiniteScroll: boolean) => {
    answers['/secured/teams'] = of([{ id }], 3);
    await store.dispatch(getTeams({ infiniteScroll }));
    return ids();
  };
  expect(await load(1, false)).toEqual([1]);
  // The page before it stood for itself.
  expect(await load(2, true)).toEqual([2]);
  expect(await load(3, true)).toEqual([2, 3]);
  answers['/secured/company-teams'] = { status: 500 };
  await store.dispatch(getCompanyTeams({}));
  expect(ids()).toEqual([2, 3]);
});

test.each([
  [7, true, { force: true, teamId: 7 }],
  [null, true, { force: true }],
  [7, false, undefined],
] as const)('a member of team %s is removed, by force: %s', async (teamId, force, params) => {
  await store.dispatch(deleteTeamUser(5, teamId, force));
  expect(server.requests[0]).toMatchObject({ method: 'DELETE', path: '/secured/team-users/5' });
  expect(server.requests[0]?.params).toEqual(params);
});

test('a leader sees at once who has accepted, and a removal whose answer got lost', async () => {
  const bob = { id: 9, email: 'bob@host.org', status: 'PENDING' };
  answers['/secured/teams/5'] = of(team);
  answers['/secured/team-users'] = of([bob]);
  answers['/secured/team-users/9'] = { status: 500 };
  open('/teams/5');
  await screen.findByText(/Pending/);
  answers['/secured/team-users'] = of([{ ...bob, status: 'ACCEPTED' }]);
  act(() => void store.dispatch(refreshSharedTeams()));
  await waitFor(() => expect(screen.queryByText(/Pending/)).toBeNull());

  fireEvent.click(screen.getByRole('button', { name: 'Delete: bob@host.org' }));
  answers['/secured/team-users'] = of([], 0);
  fireEvent.click(screen.getByRole('button', { name: 'Yes' }));
  await screen.findByText('No other members available.');
});
