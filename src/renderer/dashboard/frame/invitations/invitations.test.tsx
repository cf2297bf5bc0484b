// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { Provider } from 'react-redux';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { LiveEvents } from '../events/liveEvents.ts';
import type { EventListener } from '../events/openEventStream.ts';
import { InvitationsHubWrapper } from './InvitationsHubWrapper.tsx';

let stream: EventListener;
vi.mock('../events/openEventStream.ts', () => ({
  openEventStream: (_url: string, _headers: object, listener: EventListener) => {
    stream = listener;
    return () => {};
  },
}));

const ofCompany = {
  id: 1,
  type: 'COMPANY',
  companyId: 3,
  status: 'PENDING',
  company: { name: 'Globex', email: 'office@globex.example' },
};
const ofTeam = { id: 2, type: 'TEAM', status: 'PENDING', team: { name: 'Desk', email: 'ann@example.org' } };

let waiting: object[];
let answer: FakeAnswer;
let server: ReturnType<typeof installFakeServer>;
let store: ReturnType<typeof configureStore>;
const count = (path: string) => server.requests.filter((request) => request.path === path).length;

beforeEach(() => {
  authService.authenticate({ id: 7, email: 'bob@example.org', accessToken: 'token' });
  installFakeBridge();
  waiting = [];
  answer = {};
  server = installFakeServer(({ path }) => {
    if (path === '/secured/invitations') return { body: { data: waiting } };
    return path.startsWith('/secured/accept-invitation/') ? answer : { body: { data: { id: 7 } } };
  });
  store = configureStore();
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 7 } } });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  render(
    <Provider store={store}>
      <MemoryRouter initialEntries={['/teams/list']}>
        <LiveEvents>
          <InvitationsHubWrapper />
        </LiveEvents>
      </MemoryRouter>
    </Provider>,
  );
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const button = (name: string) => screen.findByRole('button', { name });
const say = async (word: string, at = 0) => {
  fireEvent.click((await screen.findAllByRole('button', { name: word }))[at]!);
  fireEvent.click(await button('Yes'));
};

test('an invitation shows as it is sent, says who invites, and is answered after a question', async () => {
  await waitFor(() => expect(count('/secured/invitations')).toBe(1));
  expect(screen.queryByRole('button')).toBeNull();
  waiting = [ofCompany, ofTeam];
  stream.event('invitation_sent', '{}');
  fireEvent.click(await button('Invitations Area'));
  const blocks = screen.getAllByRole('listitem').map(({ textContent }) => textContent);
  expect(blocks[0]).toContain('Invitation to Company: GlobexCompany Email: office@globex.example');
  expect(blocks[1]).toContain('Invitation into Team: DeskTeam Leader: ann@example.org');

  const before = store.getState().teamsReducer.refreshTeams;
  waiting = [ofCompany];
  await say('Accept', 1);
  await waitFor(() => expect(store.getState().snackbarReducer.message).toBe('Invitation Accepted'));
  await waitFor(() => expect(screen.getAllByRole('listitem')).toHaveLength(1));
  // The lists of teams that are open learn of it, and so does the account.
  expect(store.getState().teamsReducer.refreshTeams).not.toBe(before);
  expect(count('/secured/users/7')).toBe(1);
});

test('one that was withdrawn meanwhile goes away once it is answered', async () => {
  waiting = [ofTeam];
  stream.event('invitation_sent', '{}');
  fireEvent.click(await button('Invitations Area'));
  answer = { status: 404, body: { message: 'This invitation no longer exists.' } };
  waiting = [];
  within(screen.getByRole('dialog')).getByText('Collaboration Requests');
  await say('Decline');
  await waitFor(() => expect(screen.queryByRole('button', { name: 'Invitations Area' })).toBeNull());
});
