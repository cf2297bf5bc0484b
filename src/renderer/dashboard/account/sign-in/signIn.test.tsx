// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { MemoryRouter, Route, Routes, useLocation } from 'react-router';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import {
  type FakeAnswer,
  type FakeRequest,
  installFakeServer,
} from '#renderer/foundation/testing/fakeServer.ts';
import { AuthRoutes } from './AuthRoutes.tsx';

const PASSWORD = 'Correct-horse-7';
const account = { id: 7, email: 'ada@example.org', theme: 'system', roles: ['ROLE_USER'] };
const signedIn: FakeAnswer = {
  body: { data: { user: account, accessToken: 'token', refresh_token: 'renew' } },
};

let store: ReturnType<typeof configureStore>;
let bridge: ReturnType<typeof installFakeBridge>;
let server: ReturnType<typeof installFakeServer>;
let answer: (request: FakeRequest) => FakeAnswer | Promise<FakeAnswer>;
let path = '';

/** What the login asks by itself. */
const isQuestion = ({ path: called }: FakeRequest) => called === '/auth/offers';
const sent = () => server.requests.filter((request) => !isQuestion(request));
let offers: FakeAnswer;

const Address = () => {
  path = useLocation().pathname;
  return null;
};
const open = (at: string) =>
  render(
    <Provider store={store}>
      <MemoryRouter initialEntries={[at]}>
        <Address />
        <Routes>
          <Route path="/auth/*" element={<AuthRoutes />} />
          <Route path="*" element={null} />
        </Routes>
      </MemoryRouter>
    </Provider>,
  );
const field = (label: string) => screen.getByLabelText(label) as HTMLInputElement;
const type = (label: string, value: string) => fireEvent.change(field(label), { target: { value } });
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }));
const submit = () => fireEvent.submit(document.querySelector('form')!);
const fillLogin = () => {
  type('Email', 'ada@example.org');
  type('Password', PASSWORD);
};

beforeEach(() => {
  localStorage.clear();
  authService.signOut();
  bridge = installFakeBridge({ getSystemTheme: 'light' });
  answer = () => signedIn;
  offers = { body: { data: { google: true, mail: true } } };
  server = installFakeServer((request) => (isQuestion(request) ? offers : answer(request)));

  vi.spyOn(resourceSyncService, 'requestSync').mockResolvedValue(null);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  store = configureStore();
});
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

test.each([
  ['/auth', {}, '/auth/welcome'],
  ['/auth', { rememberedAccount: 'ada@example.org' }, '/auth/login'],
  ['/auth', { accessToken: '', refresh_token: 'undefined' }, '/auth/welcome'],
  ['/auth/login', { accessToken: 'token' }, '/'],
])('%s with %j stored leads to %s', (at, stored, then) => {
  for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, value);
  open(at);
  expect(path).toBe(then);
});

describe('a sign-in', () => {
  test('ends on the dashboard, with the snippets on their way', async () => {
    open('/auth/login');
    fireEvent.click(field('Remember Me'));
    fillLogin();
    submit();
    await waitFor(() => expect(localStorage.getItem('rememberedAccount')).toBe('ada@example.org'));
    await waitFor(() => expect(resourceSyncService.requestSync).toHaveBeenCalledWith(7, { delayMs: 0 }));
    expect(sent()[0]).toMatchObject({
      path: '/auth',
      body: { email: 'ada@example.org', password: PASSWORD, rememberMe: false },
    });
    expect(path).not.toContain('/auth');
    expect(localStorage.getItem('theme')).toBe('light');
    expect(bridge.names()).toContain('initResourceCacheForUser');
    expect(bridge.payloadsOf('forgetExecutedResourcesOfUser')).toEqual([7]);
  });

  test('brings back the switch that was on when this account signed out', async () => {
    localStorage.setItem('zqSwitchByAccount', '{"7":true}');
    open('/auth/login');
    // The main process is busy.
    bridge.answers.forgetExecutedResourcesOfUser = () => new Promise<never>(() => {});
    fillLogin();
    submit();
    await waitFor(() => expect(store.getState().generalReducer.watchResources).toBe(true));
    expect(localStorage.getItem('ZQactive')).toBe('true');
  });

  test('that is refused says why, and offers the activation mail again', async () => {
    answer = ({ path: called }) =>
      called === '/auth'
        ? { status: 403, body: { code: 'ACCOUNT_NOT_ACTIVATED', message: 'Activate it first.', userId: 7 } }
        : {};
    open('/auth/login');
    submit();
    await screen.findByText('Email is required');
    expect(sent()).toHaveLength(0);
    fillLogin();
    submit();
    expect((await screen.findByRole('alert')).textContent).toContain('Activate it first.');
    press('Send it again');
    await screen.findByText('Sent. Check your inbox — and your spam folder.');
    expect(sent().at(-1)).toMatchObject({ path: '/users/resend-activate-account', body: { id: 7 } });
  });

  test('with its button gives the keyboard back to the field used last', async () => {
    answer = () => ({ status: 401, body: { message: 'Wrong.' } });
    vi.useFakeTimers();
    open('/auth/login');
    fillLogin();
    field('Password').focus();
    // The form takes the keyboard a few times while the window opens.
    await vi.advanceTimersByTimeAsync(300);
    screen.getByRole('button', { name: 'Login' }).focus();
    press('Login');
    await vi.advanceTimersByTimeAsync(300);
    vi.useRealTimers();
    expect(document.activeElement).toBe(field('Password'));
  });

  test.each<FakeAnswer>(['ERR_NETWORK', { status: 502, body: 'Bad gateway' }])(
    'blames nobody’s password for %j',
    async (trouble) => {
      answer = () => trouble;
      open('/auth/login');
      fillLogin();
      submit();
      const { textContent } = await screen.findByRole('alert');
      expect(textContent).toContain('issue with the server');
      expect(textContent).not.toContain('account?');
      expect([field('Email').value, field('Password').value]).toEqual(['ada@example.org', PASSWORD]);
    },
  );

  test('may be tried again after 30 seconds without an answer; a late one still counts', async () => {
    vi.useFakeTimers();
    let reply = (_: FakeAnswer) => {};
    answer = () =>
      new Promise((resolve) => {
        reply = resolve;
      });
    open('/auth/login');
    fillLogin();
    submit();
    const button = screen.getByRole('button', { name: 'Login' });
    expect(button.getAttribute('aria-disabled')).toBe('true');
    await vi.advanceTimersByTimeAsync(30_000);
    await expect.poll(() => button.getAttribute('aria-disabled')).toBe('false');
    reply(signedIn);
    await vi.advanceTimersByTimeAsync(10);
    vi.useRealTimers();
    await waitFor(() => expect(path).not.toContain('/auth'));
  });
});

test('Google’s address is not filled in; the remembered one is, with the password next', async () => {
  localStorage.setItem('rememberMe', 'true');
  localStorage.setItem('rememberedAccount', 'ada@example.org');
  open('/auth/login');
  expect(field('Email').value).toBe('ada@example.org');
  await waitFor(() => expect(document.activeElement).toBe(field('Password')));
  // The window comes back to the front with the keyboard nowhere.
  field('Password').blur();
  window.dispatchEvent(new Event('focus'));
  await waitFor(() => expect(document.activeElement).toBe(field('Password')));
  cleanup();
  localStorage.setItem('google_account_email', 'ada@example.org');
  open('/auth/login');
  expect(field('Email').value).toBe('');
});

describe('a new account', () => {
  const fill = () => {
    type('Email', ' ada@example.org ');
    press('Generate password');
    type('Full Name', 'Ada Lovelace');
  };
  const message = () => store.getState().snackbarReducer.message;

  test('is signed in at once', async () => {
    open('/auth/create-account');
    fill();
    expect(field('Confirm Password').value).toBe(field('Password').value);
    submit();
    await waitFor(() => expect(path).not.toContain('/auth'));
    expect(server.paths()).toEqual(['POST /users', 'POST /auth']);
    expect(message()).toContain('confirmation link to ada@example.org');
    expect(localStorage.getItem('rememberedAccount')).toBeNull();
  });

  test('is written from field to field with the Tab key, which leads back to their buttons', async () => {
    open('/auth/create-account');
    const keys = userEvent.setup();
    await keys.click(field('Email'));
    await keys.keyboard(`ada@example.org{Tab}${PASSWORD}{Tab}${PASSWORD}{Tab}Ada Lovelace`);
    const written = ['Email', 'Password', 'Confirm Password', 'Full Name'].map((name) => field(name).value);
    expect(written).toEqual(['ada@example.org', PASSWORD, PASSWORD, 'Ada Lovelace']);
    await keys.keyboard('{Shift>}{Tab}{/Shift}');
    expect(document.activeElement?.getAttribute('aria-label')).toBe('Show Password');
  });

  test('that waits for its activation says where the mail went', async () => {
    answer = ({ path: called }) =>
      called === '/auth' ? { status: 403, body: { code: 'ACCOUNT_NOT_ACTIVATED' } } : {};
    open('/auth/create-account');
    fill();
    submit();
    await screen.findByText('Account created');
    expect(screen.getByText('ada@example.org')).toBeTruthy();
    press('Back to Login');
    expect(field('Email').value).toBe('ada@example.org');
  });

  test('that could not be signed in leads to the login', async () => {
    answer = ({ path: called }) => (called === '/auth' ? { status: 500 } : {});
    open('/auth/create-account');
    fill();
    submit();
    await waitFor(() => expect(path).toBe('/auth/login'));
    expect(field('Email').value).toBe('ada@example.org');
  });

  test('that is refused keeps what was typed', async () => {
    answer = () => ({ status: 400, body: { message: 'taken' } });
    open('/auth/create-account');
    fill();
    submit();
    const button = screen.getByRole('button', { name: 'Create Account' });
    await waitFor(() => expect(button.getAttribute('aria-disabled')).toBe('false'));
    expect(field('Full Name').value).toBe('Ada Lovelace');
    expect(server.paths()).toEqual(['POST /users']);
  });

  test('shows which rules its password still breaks', async () => {
    open('/auth/create-account');
    type('Password', 'abc');
    expect(screen.queryByText('At least one number')).toBeNull();
    submit();
    await screen.findByText('At least one number');
    type('Password', PASSWORD);
    await waitFor(() => expect(screen.queryByText('At least one number')).toBeNull());
  });

  test('with a mistyped address is asked about it', () => {
    open('/auth/create-account');
    type('Email', 'ada@gmial.com');
    press('ada@gmail.com');
    expect(field('Email').value).toBe('ada@gmail.com');
  });
});

test('a forgotten password: the mail is on its way, or the form is as it was', async () => {
  answer = () => ({ status: 501 });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  open('/auth/forgot-password');
  type('Email', 'ada@example.org');
  submit();
  const button = screen.getByRole('button', { name: 'Reset Password' });
  await waitFor(() => expect(button.getAttribute('aria-disabled')).toBe('false'));
  expect(field('Email').value).toBe('ada@example.org');
  answer = () => ({});
  submit();
  await screen.findByText('Instructions to reset your password have been emailed.');
});
