// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { newDraft } from '#renderer/dashboard/library/snippet-form/snippetDraft.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import type { ResultHistoryEntry } from '#shared/records.ts';
import { RecentResultsTab } from './RecentResultsTab.tsx';

const entry = (id: number, more: Partial<ResultHistoryEntry> = {}) =>
  ({
    id,
    featureType: 'ai_command',
    commandName: `Command ${id}`,
    commandText: 'Shorten',
    model: '',
    inputText: 'selected text',
    outputText: 'answer',
    credits: 2,
    createdAt: '2026-01-01T10:00:00Z',
    ...more,
  }) as ResultHistoryEntry;

let kept: ResultHistoryEntry[];
let bridge: ReturnType<typeof installFakeBridge>;
let store: ReturnType<typeof configureStore>;

beforeEach(() => {
  localStorage.setItem('id', '1');
  // The end of the list is always in sight.
  vi.stubGlobal('IntersectionObserver', function observer(see: (entries: object[]) => void) {
    let timer: NodeJS.Timeout;
    return {
      observe() {
        timer = setTimeout(() => see([{ isIntersecting: true }]));
      },
      disconnect: () => clearTimeout(timer),
    };
  });
  bridge = installFakeBridge({
    initResultHistoryForUser: { ok: true, retention: '7d' },
    listResultHistoryEntries: ({ limit = 50 } = {}) => ({
      ok: true,
      retention: '7d',
      data: kept.slice(0, Math.min(limit, 100)),
    }),
    removeResultHistoryEntry: { ok: true, removed: 1 },
    writeClipboardText: { ok: true },
  });
  store = configureStore();
});
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

const show = () =>
  render(
    <Provider store={store}>
      <MemoryRouter>
        <RecentResultsTab refresh={0} />
      </MemoryRouter>
    </Provider>,
  );

test('a result shows what was asked and what came back, is copied, and leaves when it is deleted', async () => {
  kept = [entry(1), entry(2, { featureType: 'whisper', outputText: `${'said '.repeat(34)}` })];
  show();
  const [command, dictation] = await screen.findAllByRole('listitem');
  expect(command!.textContent).toContain('You askedShortenAI resultanswer');
  expect(command!.textContent).not.toContain('selected text');
  expect(dictation!.textContent).not.toContain('AI result');
  // Long enough to be worth a dialog, and still whole in the list.
  expect(screen.getAllByRole('button', { name: 'Show Full Text' })).toHaveLength(1);

  screen.getAllByRole('button', { name: 'Copy' })[0]!.click();
  expect(bridge.payloadsOf('writeClipboardText')).toEqual(['answer']);
  act(() => screen.getAllByRole('button', { name: 'Delete result' })[0]!.click());
  await vi.waitFor(() => expect(screen.getAllByRole('listitem')).toHaveLength(1));
  expect(bridge.payloadsOf('removeResultHistoryEntry')).toEqual([{ id: 1 }]);
});

test('the list grows to the hundred results that can be asked for, and no further', async () => {
  kept = Array.from({ length: 150 }, (_, index) => entry(index + 1));
  show();
  await vi.waitFor(() => expect(document.querySelectorAll('li')).toHaveLength(100), 40_000);
  const asked = bridge
    .payloadsOf('listResultHistoryEntries')
    .map((payload) => (payload as { limit: number }).limit);
  expect(asked).toEqual([31, 61, 91, 121]);
});

test('what stands in angle brackets stays in the snippet that a result becomes', async () => {
  kept = [entry(1, { outputText: 'Mail <bob@example.org>\na List<String>' })];
  show();
  await screen.findAllByRole('listitem');
  act(() => screen.getByRole('button', { name: /Save as snippet/i }).click());
  const { prefill } = store.getState().modalReducer.data as { prefill: object };
  expect(newDraft(undefined, prefill).values.text).toBe(
    '<p>Mail &lt;bob@example.org&gt;<br>a List&lt;String&gt;</p>',
  );
});
