// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import DictationSessionsMonitor from './DictationSessionsMonitor.tsx';
import { ageText, filterConnections, shortId, type WhisperConnection } from './whisperConnections.ts';

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const ann: WhisperConnection = {
  connectionId: 'c1',
  userId: 41,
  userEmail: 'Ann@example.org',
  sessionId: 'abcdefghijklmno',
  sessionState: 'recording',
  connectedAt: 1_000_000 - 59_999,
};
const bob: WhisperConnection = { userId: 7, state: 'recording' };

test('the monitor asks every two seconds, only for what is seen, and stops with its tab', async () => {
  let list: FakeAnswer = { body: { list: [ann, bob] } };
  const server = installFakeServer(({ path }) =>
    path.endsWith('/count') ? { body: { activeConnections: 2 } } : list,
  );
  const asked = (name: string) => server.paths().filter((path) => path.endsWith(name)).length;
  const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
  const { unmount } = render(
    <Provider store={configureStore()}>
      <DictationSessionsMonitor />
    </Provider>,
  );
  await pass(4100);
  expect([screen.getByText('2').tagName, asked('/count'), asked('/list')]).toEqual(['DIV', 3, 0]);

  fireEvent.click(screen.getByRole('radio', { name: /online/ }));
  await pass(100);
  expect(screen.getByText('Ann@example.org')).toBeTruthy();
  expect(screen.getByText('1m')).toBeTruthy();
  list = { status: 500, body: { message: 'Out of order' } };
  await pass(2000);
  expect(screen.getByText('Out of order')).toBeTruthy();
  expect(screen.queryByRole('table')).toBeNull();
  list = { body: { list: [] } };
  await pass(2000);
  expect(screen.getByText('No active connections.')).toBeTruthy();

  unmount();
  const before = server.requests.length;
  await pass(10_000);
  expect(server.requests).toHaveLength(before);
});

test.each([
  [59_999, '59s'],
  [60_000, '1m'],
  [3_600_000, '1h 0m'],
  [3_725_000, '1h 2m'],
  [-5000, '0s'],
])('a line that is open for %i ms reads %s', (age, text) => {
  expect(ageText(10_000_000 - age, 10_000_000)).toBe(text);
});

test('lines are found by address, user and session', () => {
  const found = (search: string, recording = false) =>
    filterConnections(
      [ann, bob, { userId: 70, sessionState: 'idle', state: 'recording' }],
      search,
      recording,
    ).map(({ userId }) => userId);
  expect([found(' ANN@ '), found('7'), found('defgh'), found('', true)]).toEqual([
    [41],
    [7, 70],
    [41],
    [41, 7],
  ]);
  expect([shortId('12345678901234'), shortId('123456789012345'), shortId(null)]).toEqual([
    '12345678901234',
    '1234567890…',
    '—',
  ]);
});
