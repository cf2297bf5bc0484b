// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { setAppStore } from '../appStore.ts';
import { adoptRefreshedTokens } from './dashboardSession.ts';

const store = configureStore();
setAppStore(store);
const openings = () => store.getState().usersReducer.sseConnect;

beforeEach(() => {
  localStorage.clear();
  vi.useFakeTimers();
});
afterEach(() => void vi.useRealTimers());

test("another window's tokens are taken over in pairs, and open the event stream once", () => {
  adoptRefreshedTokens({ accessToken: 'half' });
  vi.advanceTimersByTime(60);
  expect(localStorage.getItem('accessToken')).toBeNull();
  expect(openings()).toBe(0);

  adoptRefreshedTokens({ accessToken: 'a', refresh_token: 'r' });
  vi.advanceTimersByTime(20);
  adoptRefreshedTokens({ accessToken: 'b', refresh_token: 's' });
  vi.advanceTimersByTime(49);
  expect(openings()).toBe(0);
  vi.advanceTimersByTime(1);
  expect(openings()).toBe(1);
  expect(localStorage.getItem('accessToken')).toBe('b');
  expect(localStorage.getItem('refresh_token')).toBe('s');
});
