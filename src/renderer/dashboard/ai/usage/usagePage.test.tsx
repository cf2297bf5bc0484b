// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { MemoryRouter } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import UsagePage from './UsagePage.tsx';

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

test('after midnight nothing was spent today yet', async () => {
  const runAt = new Date(2026, 4, 12, 22).toISOString();
  vi.useFakeTimers({ now: new Date(2026, 4, 12, 23, 58) });
  installFakeBridge();
  installFakeServer(({ path, params }) => {
    const isAsked = path.endsWith('/my-stats') && String(params?.startDate ?? '') <= runAt;
    return { body: { data: isAsked ? [{ session_count: 1, total_ai_credits: 3 }] : [] } };
  });
  render(
    <Provider store={configureStore()}>
      <MemoryRouter>
        <UsagePage />
      </MemoryRouter>
    </Provider>,
  );
  const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
  const sums = () => screen.getAllByRole('definition').map((sum) => sum.textContent);
  await pass(100);
  expect(sums().slice(1, 3)).toEqual(['3 credits', '3 AI Credits']);
  await pass(180_000);
  expect(sums().slice(1, 3)).toEqual(['No credits', '3 credits']);
});
