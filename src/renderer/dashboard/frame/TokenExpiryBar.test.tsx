// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { noteServerTime } from '../../foundation/serverClock.ts';
import { type FakeAnswer, installFakeServer } from '../../foundation/testing/fakeServer.ts';
import { configureStore } from '../data/stores.ts';
import { TokenExpiryBar } from './TokenExpiryBar.tsx';

/** In seconds, and far from the computer's own clock. */
const NOW = 1_000_000;
const endingIn = (seconds: number) => `x.${btoa(JSON.stringify({ exp: NOW + seconds }))}.x`;
const renewed = (token: string): FakeAnswer => ({
  body: { data: { accessToken: token, refresh_token: 'next' } },
});

let server: ReturnType<typeof installFakeServer>;
let answer: FakeAnswer;
let store: ReturnType<typeof configureStore>;

const show = (secondsLeft: number) => {
  localStorage.setItem('accessToken', endingIn(secondsLeft));
  store = configureStore();
  render(
    <Provider store={store}>
      <TokenExpiryBar />
    </Provider>,
  );
};
const bar = () => screen.queryByRole('status')?.textContent ?? '';
const later = (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * 1000));

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  localStorage.setItem('refresh_token', 'renew');
  noteServerTime(NOW * 1000);
  answer = renewed(endingIn(3600));
  server = installFakeServer(() => answer);
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

test('counts the last five minutes down', async () => {
  show(301);
  expect(bar()).toBe('');
  await later(1);
  expect(bar()).toContain('5:00');
  await later(235);
  expect(bar()).toContain('1:05');
});

test('closed or not, the session is extended when it ends', async () => {
  show(10);
  fireEvent.click(screen.getByRole('button', { name: 'Close' }));
  expect(bar()).toBe('');
  await later(9);
  expect(server.requests).toEqual([]);
  await later(2);
  expect(server.paths()).toEqual(['POST /token/refresh']);
  expect(localStorage.getItem('refresh_token')).toBe('next');
  expect(store.getState().usersReducer.sseConnect).toBe(1);
});

test('two presses are one request', async () => {
  show(200);
  const extend = screen.getByRole('button', { name: 'Extend it now!' });
  fireEvent.click(extend);
  fireEvent.click(extend);
  await later(0);
  expect(server.requests).toHaveLength(1);
  expect(bar()).toBe('');
});

test('half an answer changes nothing, and the next second asks again', async () => {
  answer = { body: { data: { accessToken: 'alone' } } };
  show(0);
  await later(0);
  expect(store.getState().snackbarReducer.type).toBe('error');
  expect(localStorage.getItem('refresh_token')).toBe('renew');
  await later(1);
  expect(server.requests).toHaveLength(2);
});

test('a new token that has ended already is not renewed for ever', async () => {
  answer = renewed(endingIn(-5));
  show(0);
  await later(5);
  expect(server.requests).toHaveLength(1);
});
