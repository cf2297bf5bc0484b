// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { DiagnosticsDialog } from './DiagnosticsDialog.tsx';
import { buildDiagnosticsReport, FORBIDDEN_KEYS, flattenSafe, reportToText } from './report.ts';

const nothing = {
  user: undefined,
  statistics: undefined,
  resourcesCount: undefined,
  locale: 'en',
  consent: null,
};

test('values read as people write them', () => {
  const values = { on: true, off: false, none: null, odd: Number.NaN, list: [1, 'a', null, { token: 'x' }] };
  expect(flattenSafe(values)).toEqual(['on: yes', 'off: no', 'none: —', 'odd: —', 'list: 1, a, —, {…}']);
  expect([flattenSafe(null), flattenSafe([1]), flattenSafe('x', 'app')]).toEqual([
    [],
    ['value: 1'],
    ['app: x'],
  ]);
});

test('nothing private comes through, at any depth', () => {
  const secrets = Object.fromEntries([...FORBIDDEN_KEYS].map((key) => [key, 'SECRET']));
  const snapshot = {
    ...secrets,
    a: { ...secrets, b: { ...secrets, fine: 1, c: { d: { e: { f: 'SECRET' } } } } },
  };
  const report = buildDiagnosticsReport({ ...nothing, snapshot });
  expect(report.slice(14)).toEqual(['app.a.b.fine: 1', 'app.a.b.c.d.e: {…}']);
});

test('it stays short, and says when the main process is silent', () => {
  const many = Object.fromEntries(Array.from({ length: 500 }, (_, at) => [`field${at}`, at]));
  expect(buildDiagnosticsReport({ ...nothing, snapshot: { many } })).toHaveLength(200);
  expect(buildDiagnosticsReport({ ...nothing, snapshot: null }).at(-1)).toBe('app: snapshot unavailable');
});

test('no markup reaches the ticket', () => {
  expect(reportToText(['a: <b>'], '  ')).toBe('a: ‹b›');
  expect(reportToText(['a: 1'], ` x & y${'z'.repeat(2000)}`)).toMatch(/^x ＆ yz{995}\n\na: 1$/);
});

let answer: FakeAnswer;
let support = true;
let server: ReturnType<typeof installFakeServer>;
const sent = vi.fn();
const tickets = () =>
  server.requests.filter(({ path }) => path === '/secured/tickets').map(({ body }) => body);

beforeEach(() => {
  installFakeBridge({ takeDiagnosticsSnapshot: () => ({ matcher: { enabled: false }, email: 'x@y' }) });
  const counts = { id: 7, user_id: 7, resources_success: 3, resources_error: 1, resources_count: 2 };
  server = installFakeServer(({ path }) => {
    if (path === '/auth/offers') return { body: { data: { support } } };
    return path === '/secured/tickets' ? answer : { body: { data: counts } };
  });
  const store = configureStore();
  const account = { id: 7, email: 'ada@example.org', fullName: 'Ada', hotkey: 'Alt+X' };
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: account } });
  render(
    <Provider store={store}>
      <DiagnosticsDialog source="test" onSent={sent} />
    </Provider>,
  );
});
afterEach(cleanup);

test('the user reads what will be sent, and a failure keeps their note', async () => {
  const user = userEvent.setup();
  await user.click(screen.getByRole('button', { name: 'Not working? Send diagnostics' }));
  const dialog = await screen.findByRole('dialog');
  const shown = dialog.querySelector('pre')?.textContent ?? '';
  expect(shown).toMatch(
    /source: test\n.*hotkey: Alt\+X\n.*expansions.success: 3\n.*app.matcher.enabled: no$/s,
  );

  await user.type(screen.getByRole('textbox'), 'I typed');
  const send = () => user.click(screen.getByRole('button', { name: 'Send' }));
  answer = { status: 400, body: { message: 'Too many tickets' } };
  await send();
  expect((await screen.findByRole('alert')).textContent).toBe('Too many tickets');
  answer = { body: {} };
  await send();
  expect((await screen.findByRole('alert')).textContent).toMatch(/^It could not be sent/);
  answer = { status: 201, body: { data: { id: 12 } } };
  await send();
  await vi.waitFor(() => expect(sent).toHaveBeenCalledWith({ id: 12 }));
  expect(tickets().at(-1)).toEqual({
    email: 'ada@example.org',
    user: 'Ada',
    user_id: 7,
    title: 'App diagnostics',
    type: 'diagnostics',
    message: `I typed\n\n${shown}`,
  });
});

test('where nobody answers, no reply is promised', async () => {
  support = false;
  const user = userEvent.setup();
  await user.click(screen.getByRole('button', { name: 'Not working? Send diagnostics' }));
  await screen.findByText(/^Nobody answers tickets on this server/);
  support = true;
});
