// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { MemoryRouter } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { UsageHistoryList } from './UsageHistoryList.tsx';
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

test('an open menu keeps what it offers when a further run turns out to be the one of its result', async () => {
  const run = (id: number, minute: number) => ({
    id,
    feature_type: 'ai_command',
    command_name: `Run ${id}`,
    status: 'completed',
    created_at: new Date(2026, 4, 12, 12, minute).toISOString(),
  });
  const rows = [run(1, 0)];
  localStorage.setItem('id', '7');
  installFakeBridge({
    initResultHistoryForUser: { ok: true, retention: '7d' },
    listResultHistoryEntries: {
      ok: true,
      retention: '7d',
      data: [{ id: 1, featureType: 'ai_command', outputText: 'Done', createdAt: run(2, 2).created_at }],
    } as never,
  });
  installFakeServer(() => ({ body: { data: rows }, headers: { 'x-total-count': String(rows.length) } }));
  const list = { feature: '', status: '', startDate: null, sortOrder: 'DESC' } as const;
  const store = configureStore();
  const page = (refresh: number) => (
    <Provider store={store}>
      <UsageHistoryList list={list} refresh={refresh} openRecentResults={() => {}} />
    </Provider>
  );
  const { rerender } = render(page(0));
  fireEvent.click(await screen.findByRole('button', { name: 'More actions: Run 1' }));
  screen.getByRole('menuitem', { name: 'Copy' });

  rows.unshift(run(2, 2));
  rerender(page(1));
  await screen.findByRole('button', { name: 'More actions: Run 2', hidden: true });
  screen.getByRole('menuitem', { name: 'Copy' });
});
