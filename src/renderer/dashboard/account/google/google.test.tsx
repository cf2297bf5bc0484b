// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { MemoryRouter, Route, Routes } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { LoginWrapper } from '../sign-in/LoginWrapper.tsx';

const account = { id: 7, email: 'ada@example.org', theme: 'dark', roles: ['ROLE_USER'], googleId: 'g' };
const signedIn = {
  body: {
    data: { user: { ...account, googleRefreshToken: 'google' }, accessToken: 'a', refresh_token: 'r' },
  },
};

let bridge: ReturnType<typeof installFakeBridge>;
let server: ReturnType<typeof installFakeServer>;
let answers: Record<string, FakeAnswer>;

const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }));
const asked = () => server.paths().filter((path) => path.includes('google'));

const open = () =>
  render(
    <Provider store={configureStore()}>
      <MemoryRouter initialEntries={['/auth/login']}>
        <Routes>
          <Route path="/auth/login" element={<LoginWrapper />} />
          <Route path="*" element="The dashboard" />
        </Routes>
      </MemoryRouter>
    </Provider>,
  );

beforeEach(() => {
  localStorage.clear();
  authService.signOut();
  bridge = installFakeBridge({
    sealSecret: (text) => `sealed ${text}`,
    openSecret: (text) => text.replace('sealed ', ''),
  });
  answers = {
    '/auth/offers': { body: { data: { google: true, mail: false } } },
    '/auth/google/url': { body: { data: { authUrl: 'https://google/consent' } } },
    '/auth/google/callback': signedIn,
    '/auth/google/silent-login': signedIn,
    '/secured/users/7': { body: { data: account } },
  };
  server = installFakeServer(({ path }) => answers[path] ?? { status: 500 });
  vi.spyOn(resourceSyncService, 'requestSync').mockResolvedValue(null);
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

test('Google’s page answers, and the next sign-in needs it no more', async () => {
  open();
  await press('Sign in with Google');
  await waitFor(() => expect(bridge.payloadsOf('openGoogleLogin')).toEqual(['https://google/consent']));
  bridge.emit('GoogleLoginOutcome', { code: 'abc' });
  bridge.emit('GoogleLoginOutcome', { code: 'abc' });
  await screen.findByText('The dashboard');
  expect(asked()).toEqual(['GET /auth/google/url', 'POST /auth/google/callback']);
  expect(localStorage.getItem('google_refresh_token')).toBe('sealed google');
  expect(localStorage.getItem('google_account_email')).toBe('ada@example.org');
  expect(JSON.stringify({ ...localStorage })).not.toContain('"google"');
});

test('who was here before comes in without the page; a refusal leads to it', async () => {
  localStorage.setItem('google_refresh_token', 'sealed google');
  localStorage.setItem('google_account_email', 'ada@example.org');
  open();
  await press('Continue as ada@example.org');
  await screen.findByText('The dashboard');
  expect(server.requests.find(({ path }) => path.endsWith('silent-login'))?.body).toEqual({
    googleRefreshToken: 'google',
  });
  expect(bridge.names()).not.toContain('openGoogleLogin');

  cleanup();
  answers['/auth/google/silent-login'] = { status: 401 };
  open();
  await press('Continue as ada@example.org');
  await waitFor(() => expect(bridge.names()).toContain('openGoogleLogin'));
  expect(localStorage.getItem('google_refresh_token')).toBeNull();
});

test('a closed window frees the buttons, a failure is told', async () => {
  open();
  await press('Sign in with Google');
  await waitFor(() => expect(bridge.names()).toContain('openGoogleLogin'));
  const login = screen.getByRole('button', { name: 'Login' }) as HTMLButtonElement;
  expect(login.disabled).toBe(true);
  bridge.emit('GoogleLoginCancelled');
  await waitFor(() => expect(login.disabled).toBe(false));
  expect(screen.queryByRole('alert')).toBeNull();
  bridge.emit('GoogleLoginOutcome', { error: 'Failed to process callback' });
  expect((await screen.findByRole('alert')).textContent).toContain('Failed to process callback');
});

test('an account with a password is linked with it, and only with it', async () => {
  open();
  answers['/auth/google/callback'] = {
    body: { data: { requiresPassword: true, email: 'ada@example.org', googleToken: 'token' } },
  };
  answers['/auth/google/link'] = { status: 401, body: { message: 'The password is wrong.' } };
  await screen.findByRole('button', { name: 'Sign in with Google' });
  bridge.emit('GoogleLoginOutcome', { code: 'abc' });
  await screen.findByText(/An account with email ada@example.org already exists/);
  const field = screen.getByLabelText('Password', { selector: '[name=linkPassword]' });
  fireEvent.keyDown(field, { key: 'Enter' });
  expect(screen.getByText('Password is required.')).toBeTruthy();
  fireEvent.change(field, { target: { value: 'secret' } });
  fireEvent.submit(field.closest('form')!);
  await screen.findByText('The password is wrong.');
  expect(server.requests.at(-1)?.body).toEqual({
    email: 'ada@example.org',
    password: 'secret',
    googleToken: 'token',
  });
  answers['/auth/google/link'] = signedIn;
  fireEvent.submit(field.closest('form')!);
  await screen.findByText('The dashboard');
});

test('a server without Google and mail promises neither', async () => {
  answers['/auth/offers'] = { body: { data: { google: false, mail: false } } };
  open();
  await waitFor(() => expect(server.paths().filter((path) => path === 'GET /auth/offers')).toHaveLength(1));
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(screen.queryByText(/Google|Forgot/)).toBeNull();
});
