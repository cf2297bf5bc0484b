import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { OpenSignInWindow } from '#main/ports/signInWindow.ts';
import { googleAnswer } from './googleAnswer.ts';
import { createGoogleLogin } from './googleLogin.ts';

const REDIRECT = 'http://127.0.0.1/signed-in';
const ASKED = `https://google.example/consent?redirect_uri=${encodeURIComponent(REDIRECT)}&state=s1`;

test.each([
  ['its own answer', ASKED, `${REDIRECT}?state=s1&code=4%2Fabc`, { code: '4/abc' }],
  ['an empty code', ASKED, `${REDIRECT}?state=s1&code=`, 'damaged'],
  ['a refusal', ASKED, `${REDIRECT}?state=s1&error=access_denied`, 'refused'],
  ['another state', ASKED, `${REDIRECT}?state=s2&code=abc`, undefined],
  ['no state', ASKED, `${REDIRECT}?code=abc`, undefined],
  ['another place', ASKED, 'https://evil.example/signed-in?state=s1&code=abc', undefined],
  ['another port', ASKED, 'http://127.0.0.1:81/signed-in?state=s1&code=abc', undefined],
  ['a parameter that only ends like it', ASKED, `${REDIRECT}?state=s1&country_code=49`, undefined],
  ['the question itself', ASKED, `${ASKED}&code=abc`, undefined],
  ['no address', ASKED, '', undefined],
  [
    'any place, when none was named',
    'https://google.example/',
    'https://x.example/?code=abc',
    { code: 'abc' },
  ],
])('%s', (_, asked, address, answer) => expect(googleAnswer(asked, address)).toEqual(answer));

const notify = vi.fn();
const pages: {
  address: string;
  visits(address: string): boolean;
  closed: boolean;
  fail(error: Error): void;
}[] = [];
const openWindow: OpenSignInWindow = ({ visits, closed }) => {
  let fail = (_error: Error) => {};
  const page = { address: '', visits, closed: false, fail: (error: Error) => fail(error) };
  pages.push(page);
  return {
    load: (address) => {
      page.address = address;
      return new Promise((resolve, reject) => {
        fail = reject;
        setTimeout(resolve, 1000);
      });
    },
    address: () => page.address,
    close() {
      if (page.closed) return;
      page.closed = true;
      closed();
    },
  };
};
const login = createGoogleLogin({ openWindow, isHeard: () => true, notify });

beforeEach(() => {
  vi.useFakeTimers();
  notify.mockClear();
  pages.length = 0;
});
afterEach(() => vi.useRealTimers());

test('the code is passed on once, its page never loads, and the window goes', async () => {
  const opened = login.open(ASKED);
  const [page] = pages;
  expect(page!.visits('https://google.example/next?code=abc')).toBe(false);
  expect(page!.visits(`${REDIRECT}?state=s1&code=abc`)).toBe(true);
  // What was held back counts as a failed load, and the watch on the address sees it too.
  page!.fail(new Error('ERR_ABORTED'));
  page!.address = `${REDIRECT}?state=s1&code=abc`;
  await opened;
  expect(page!.closed).toBe(false);
  await vi.advanceTimersByTimeAsync(1000);
  expect(page!.closed).toBe(true);
  expect(notify.mock.calls).toEqual([['MainWindow', 'GoogleLoginOutcome', { code: 'abc' }]]);
});

test('a page that changes its address by itself is noticed', async () => {
  void login.open(ASKED);
  pages[0]!.address = `${REDIRECT}?state=s1&code=abc`;
  await vi.advanceTimersByTimeAsync(500);
  expect(notify).toHaveBeenCalledTimes(1);
});

test('a window that is closed, or ends in a refusal, counts as cancelled', async () => {
  for (const answer of ['error=access_denied', 'code=']) {
    void login.open(ASKED);
    pages.at(-1)!.visits(`${REDIRECT}?state=s1&${answer}`);
    expect(pages.at(-1)!.closed).toBe(true);
  }
  expect(notify.mock.calls.map(([, name, payload]) => payload ?? name)).toEqual([
    'GoogleLoginCancelled',
    { error: 'Failed to process callback' },
    'GoogleLoginCancelled',
  ]);
});

test('a window that is closed before its page is there is no error', async () => {
  const opened = login.open(ASKED);
  login.close();
  pages[0]!.fail(new Error('ERR_FAILED'));
  await opened;
  expect(notify.mock.calls).toEqual([['MainWindow', 'GoogleLoginCancelled']]);
});

test('a page that can’t be loaded is an error', async () => {
  await expect(login.open('')).rejects.toThrow('OAuth URL is required');
  const opened = login.open(ASKED);
  pages[0]!.fail(new Error('ERR_NAME_NOT_RESOLVED'));
  await expect(opened).rejects.toThrow('ERR_NAME_NOT_RESOLVED');
  expect(pages[0]!.closed).toBe(true);
});
