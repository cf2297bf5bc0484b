import { expect, test } from 'vitest';
import type { RequestFailure } from '../requestPolicy.ts';
import { type Circumstances, failureReaction, type Reaction } from './failureReaction.ts';

const base = 'http://server/api/v1';
const circumstances: Circumstances = {
  window: 'dashboard',
  signingOut: false,
  dialogOpen: false,
  offline: false,
  userId: '7',
};

const failed = (status: number, url = '/secured/teams', code?: string): RequestFailure => ({
  config: { url: base + url, method: 'get' },
  response: { status, data: { code } },
});
const unanswered = (code: string, message = 'Network Error'): RequestFailure => ({
  code,
  message,
  config: { url: `${base}/secured/teams` },
});

const inWindow = (window: Circumstances['window']) => (failure: RequestFailure) =>
  failureReaction(failure, { ...circumstances, window });
const dashboard = inWindow('dashboard');
const secondary = inWindow('secondary');

test.each([
  ['/auth', 'AUTH_EXPIRED_TOKEN', { say: 'server' }],
  ['/auth/google/link', undefined, { say: 'server' }],
  ['/token/refresh', 'AUTH_NO_TOKEN', { say: 'server' }],
  ['/secured/teams', 'AUTH_NO_TOKEN', { next: 'endSession' }],
  ['/secured/teams', 'AUTH_ACCOUNT_BANNED', { next: 'endSession' }],
  ['/secured/teams', 'AUTH_SESSION_INVALIDATED', { next: 'endSession' }],
  ['/secured/teams', 'AUTH_EXPIRED_TOKEN', { next: 'refresh' }],
  ['/secured/teams', 'AUTH_INVALID_TOKEN', { next: 'refresh' }],
  ['/secured/teams', 'AUTH_TOKEN_ERROR', { next: 'refresh' }],
  ['/secured/teams', undefined, { say: 'server' }],
] satisfies [string, string | undefined, Reaction][])('401 on %s with %s', (url, code, reaction) => {
  expect(dashboard(failed(401, url, code))).toEqual(reaction);
  expect(secondary(failed(401, url, code))).toEqual(reaction);
});

test('a request is repeated once only, and a page that signs out ignores refusals', () => {
  const repeated = failed(401, '/secured/teams', 'AUTH_EXPIRED_TOKEN');
  repeated.config = { ...repeated.config, _retry: true };
  expect(dashboard(repeated)).toEqual({ say: 'server' });

  const refused = failed(401, '/secured/teams', 'AUTH_NO_TOKEN');
  expect(failureReaction(refused, { ...circumstances, signingOut: true })).toEqual({});
});

test('who saves an open form after the session has ended reads why it fails', () => {
  const left = { ...circumstances, signingOut: true, dialogOpen: true };
  const save = failed(401, '/secured/resources', 'AUTH_NO_TOKEN');
  expect(failureReaction(save, left)).toEqual({ say: 'sessionOver' });
  expect(failureReaction({ ...save, config: { ...save.config, background: true } }, left)).toEqual({});
});

test.each([
  [400, { say: 'server' }, { say: 'server' }],
  [403, { say: 'server' }, { say: 'server' }],
  [409, { say: 'server' }, { say: 'server' }],
  [429, { say: 'server' }, { say: 'server' }],
  [500, { say: 'maintenance' }, {}],
  [503, { say: 'maintenance' }, { say: 'server' }],
  [304, {}, {}],
] satisfies [number, Reaction, Reaction][])('status %i', (status, inDashboard, inSecondary) => {
  expect(dashboard(failed(status))).toEqual(inDashboard);
  expect(secondary(failed(status))).toEqual(inSecondary);
});

test("only the user's own missing record means that the account is gone", () => {
  const gone = { say: 'server', next: 'accountGone' };
  const missing = failed(404, '/secured/users/7', 'NOT_FOUND');
  expect(dashboard(missing)).toEqual(gone);
  expect(secondary(missing)).toEqual(gone);
  expect(dashboard(failed(404, '/secured/users/7'))).toEqual({ say: 'server' });
  for (const other of [
    '/secured/users/77',
    '/secured/users/7/credits',
    '/secured/users/resend-activate-account',
  ]) {
    expect(dashboard(failed(404, other, 'NOT_FOUND'))).toEqual({ say: 'server' });
  }
  expect(failureReaction(failed(404, '/secured/users/'), { ...circumstances, userId: null })).toEqual({
    say: 'server',
  });
});

test('what nobody waits for fails quietly', () => {
  for (const status of [500, 503]) {
    expect(dashboard(failed(status, '/secured/resources/sync'))).toEqual({ quiet: true });
  }
  expect(dashboard(failed(403, '/secured/resources/sync'))).toEqual({});
  const own = failed(500);
  own.config = { ...own.config, bookkeeping: true };
  expect([dashboard(own), secondary(own)]).toEqual([{}, {}]);
  expect(dashboard({ ...own, response: { status: 401, data: { code: 'AUTH_NO_TOKEN' } } })).toEqual({
    next: 'endSession',
  });
});

test('without an answer the words depend on whose fault it may be', () => {
  expect(dashboard(unanswered('ERR_NETWORK'))).toEqual({ say: 'maintenance' });
  expect(dashboard(unanswered('ECONNABORTED', 'timeout of 30000ms exceeded'))).toEqual({ say: 'error' });
  expect(dashboard(unanswered('ERR_CANCELED', 'canceled'))).toEqual({});
  expect(failureReaction(unanswered('ERR_NETWORK'), { ...circumstances, offline: true })).toEqual({
    say: 'offline',
  });
  expect(dashboard(unanswered('ERR_NETWORK', 'net::ERR_NETWORK_CHANGED'))).toEqual({ say: 'server' });
  expect(dashboard({ ...unanswered('ERR_NETWORK', ''), cause: { code: 'ERR_NAME_NOT_RESOLVED' } })).toEqual({
    say: 'server',
  });
});
