import { expect, test } from 'vitest';
import {
  isBackgroundRequest,
  isClientTimeout,
  isTransientRequestFailure,
  isUnreachable,
  shouldFailQuietly,
} from './requestPolicy.ts';

test('a time-out is known by its code or its words', () => {
  expect(isClientTimeout({ code: 'ECONNABORTED' })).toBe(true);
  expect(isClientTimeout({ message: 'Timeout of 30000ms exceeded' })).toBe(true);
  expect(isClientTimeout({ message: 'a timeout of 30000ms exceeded' })).toBe(false);
  expect(isClientTimeout(undefined)).toBe(false);
  expect(isUnreachable({ code: 'ERR_NETWORK' })).toBe(true);
  expect(isUnreachable({ code: 'ERR_NETWORK', response: { status: 500 } })).toBe(false);
});

test('only reads count as background by their path', () => {
  const url = 'http://server/api/v1/secured/resources/sync';
  expect(isBackgroundRequest({ url })).toBe(true);
  expect(isBackgroundRequest({ url, method: 'post' })).toBe(false);
  expect(isBackgroundRequest({ url, method: 'post', background: true })).toBe(true);
});

test.each([
  [404, false],
  [500, true],
  [503, true],
])('a background read that fails with %i is quiet: %s', (status, quiet) => {
  const config = { url: '/maintenance-window/current' };
  expect(shouldFailQuietly({ config, response: { status } })).toBe(quiet);
  expect(shouldFailQuietly({ config: { url: '/secured/teams' }, response: { status } })).toBe(false);
});

test.each([
  [undefined, true],
  [401, false],
  [408, true],
  [409, false],
  [429, true],
  [503, true],
])('status %s passes by itself: %s', (status, transient) => {
  expect(isTransientRequestFailure({ response: status ? { status } : undefined })).toBe(transient);
});
