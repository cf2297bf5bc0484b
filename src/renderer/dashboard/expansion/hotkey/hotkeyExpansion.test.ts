// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { type Answers, installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { resetServerUnreachable } from './executeResourceByUser.ts';
import { createHotkeyExpansion } from './hotkeyExpansion.ts';

const CAPTURED = { oldClipboard: 'copied', captureSeq: 3 };
const ROW = { id: 5, key: 'sig', value: 'Regards', type: 'text', updatedAt: '2026-01-01' };

let bridge: ReturnType<typeof installFakeBridge>;
let server: ReturnType<typeof installFakeServer>;
let answer: FakeAnswer | (() => Promise<FakeAnswer>);
let store: ReturnType<typeof configureStore>;
let end: () => void;

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  authService.authenticate({ id: 7, email: 'a@b.c', fullName: 'Ada', accessToken: 'token' });
  answer = {};
  server = installFakeServer(() => (typeof answer === 'function' ? answer() : answer));
  store = configureStore();
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 7 } } });
  resetServerUnreachable();
});
afterEach(() => {
  end();
  vi.useRealTimers();
});

const press = async (answers: Answers = {}, passMs = 0, more: { isUnknown?: true } = {}) => {
  bridge = installFakeBridge({ getAllCachedResources: [], ...answers });
  end?.();
  end = createHotkeyExpansion(store).start();
  bridge.emit('ExecuteResourceRequest', { resourceKeyIdentifier: 'sig', ...CAPTURED, ...more });
  await vi.advanceTimersByTimeAsync(passMs);
};
const found = (...resources: object[]): FakeAnswer => ({
  body: { data: { status: 'success', key: 'sig', resources } },
});
const snackbar = () => String(store.getState().snackbarReducer.message);
const pasted = () => bridge.payloadsOf('pasteResolvedResource')[0];

test('the server’s snippet is pasted, kept for the next time, and asked for by its version then', async () => {
  answer = found({ ...ROW, lastModified: '2026-01-01' });
  await press();
  expect(pasted()).toMatchObject({ resource: { id: 5, value: 'Regards' }, fullName: 'Ada', ...CAPTURED });
  expect(server.requests[0]?.body).toMatchObject({ resourceKeyIdentifier: 'sig', accessToken: 'token' });
  expect(bridge.payloadsOf('rememberExecutedResource')).toMatchObject([{ userId: '7', key: 'sig' }]);
  answer = { status: 304 };
  const entry = { ...ROW, lastModified: '2026-01-01', variableChoices: null };
  await press({ lookupResourceForExecution: entry });
  expect(server.requests[1]?.headers['If-Modified-Since']).toBe('2026-01-01');
  expect(pasted()).toMatchObject({ resource: { value: 'Regards' } });
});

test('the tutorial’s snippet needs no server', async () => {
  await press({ lookupResourceForExecution: { ...ROW, id: -1 } });
  expect(pasted()).toMatchObject({ demo: true });
  expect(server.requests).toEqual([]);
});

test('several snippets open the picker, fields open their form', async () => {
  answer = found(ROW, { ...ROW, id: 6 });
  await press();
  expect(bridge.payloadsOf('openMultipleResourcesWindow')).toMatchObject([CAPTURED]);
  answer = found({ ...ROW, value: 'Dear [#name#]' });
  await press({ getCursorDisplay: { id: 2 } });
  expect(bridge.payloadsOf('openReplacementWindow')).toMatchObject([
    { foundDynamicVariables: ['[#name#]'], preferredDisplayId: 2, ...CAPTURED },
  ]);
  expect([pasted(), snackbar()]).toEqual([undefined, '']);
});

test('a server that refuses is replaced by the library at once', async () => {
  answer = 'ERR_NETWORK';
  await press({ lookupResourceOffline: ROW });
  expect(pasted()).toMatchObject({ offline: true, resource: { value: 'Regards' } });
  await press({ lookupResourceOffline: ROW });
  expect(server.requests).toHaveLength(1);
});

test('right after a start the library is asked first', async () => {
  store = configureStore();
  answer = found({ ...ROW, value: 'From the server' });
  await press({ lookupResourceOffline: ROW });
  expect(pasted()).toMatchObject({ offline: true, resource: { value: 'Regards' } });
  expect(server.requests).toEqual([]);
  await press();
  expect(pasted()).toMatchObject({ resource: { value: 'From the server' } });
});

test('a server that hangs costs a moment, and the next press none', async () => {
  answer = () => new Promise((resolve) => setTimeout(() => resolve('ECONNABORTED'), 8000));
  await press({ lookupResourceOffline: ROW }, 1200);
  expect(pasted()).toMatchObject({ offline: true });
  await press({ lookupResourceOffline: ROW });
  expect(pasted()).toMatchObject({ offline: true });
  expect(server.requests).toHaveLength(1);
});

test.each<[string, FakeAnswer, Answers, string]>([
  ['nothing in the library', { status: 404 }, {}, "haven't created"],
  [
    'another trigger',
    { status: 404 },
    {
      getAllCachedResources: [
        { ...ROW, key: 'addr' },
        { ...ROW, id: -1, key: 'demo' },
      ] as never,
    },
    'Try one of yours: addr —',
  ],
  ['too many presses', { status: 429 }, {}, 'Slow down'],
  ['no network and no copy', 'ERR_NETWORK', {}, 'Network unreachable'],
])('%s: the word stays and the user reads why', async (_, given, answers, text) => {
  answer = given;
  await press(answers);
  expect(bridge.payloadsOf('abortResourceExecution')).toMatchObject([CAPTURED]);
  expect(snackbar()).toContain(text);
});

test('a word that this computer lacks is not sent or shown, unless its snippet has only just been made', async () => {
  const library = { getAllCachedResources: [{ ...ROW, key: 'addr' }] as never };
  await press(library, 1200, { isUnknown: true });
  expect(bridge.payloadsOf('abortResourceExecution')).toMatchObject([CAPTURED]);
  expect(snackbar()).toContain("That isn't one of your snippets. Try one of yours: addr —");
  expect(snackbar()).not.toContain('sig');
  expect(JSON.stringify(server.requests)).not.toContain('sig');
  answer = found(ROW);
  await press({ ...library, lookupResourceOffline: ROW }, 1200, { isUnknown: true });
  expect(pasted()).toMatchObject({ resource: { value: 'Regards' } });
});

test('an answer without a snippet gives the clipboard back', async () => {
  answer = found();
  await press();
  expect(bridge.payloadsOf('restoreCapturedClipboard')).toEqual([CAPTURED]);
});
