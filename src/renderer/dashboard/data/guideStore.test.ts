// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { authService } from '#renderer/foundation/authService.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { createOnboardingGuideStore, type OnboardingGuideState } from './guideStore.ts';

const track = vi.hoisted(() => vi.fn());
vi.mock('#renderer/foundation/telemetry/productTelemetry.ts', () => ({ track }));

const PENDING = 'onboarding-guide-pending:7';
const snippet = { id: 12, name: 'Greeting', key: 'hi', prefix: ';', type: 'text' as const };

const record = (
  step?: 'create' | 'try' | 'done',
  more: Partial<OnboardingGuideState> = {},
): { body: { data: OnboardingGuideState } } => ({
  body: {
    data: {
      eligible: true,
      resource: null,
      resourceMissing: false,
      progress: step ? { version: 1, step, resourceId: '12', dismissed: false } : null,
      ...more,
    },
  },
});

let answers: (FakeAnswer | Promise<FakeAnswer>)[];
let server: ReturnType<typeof installFakeServer>;
let guide: ReturnType<typeof createOnboardingGuideStore>;
const sent = () => server.requests.map(({ method, body }) => (method === 'GET' ? 'GET' : body));

beforeEach(() => {
  localStorage.clear();
  track.mockClear();
  authService.authenticate({ id: 7, email: 'a@b.c', accessToken: 'token', refresh_token: 'r' });
  answers = [];
  server = installFakeServer(() => answers.shift() ?? record());
  guide = createOnboardingGuideStore();
});

test('from the offer to the first expansion in another application', async () => {
  expect(guide.snapshotOf(7)).toMatchObject({ answered: false, data: null });
  await guide.loadGuide(7);
  expect(guide.guideAwaitsSnippet('7')).toBe(true);

  answers = [record('try'), record('done')];
  const saved = guide.rememberGuideSnippet(7, snippet);
  // At once, whether the service answers or not.
  expect(guide.readGuideSnapshot().data).toMatchObject({
    resource: { key: 'hi' },
    progress: { step: 'try' },
  });
  expect(guide.guideAwaitsSnippet(7)).toBe(false);
  await saved;
  expect(localStorage.getItem(PENDING)).toBeNull();

  await guide.recordGuideExpansion(7, { resourceId: '13', mode: 'inline' });
  expect(guide.readGuideSnapshot().justCompleted).toBe(false);
  await guide.recordGuideExpansion(7, { resourceId: '12', mode: 'inline' });
  expect(guide.readGuideSnapshot()).toMatchObject({
    justCompleted: true,
    data: { progress: { step: 'done' } },
  });
  expect(track).toHaveBeenLastCalledWith('onboarding_guide_completed', { mode: 'inline' });
  expect(sent()).toEqual([
    'GET',
    { action: 'saved', resourceId: '12' },
    { action: 'complete', resourceId: '12' },
  ]);
});

test('a snippet saved without the service is handed in at the next start', async () => {
  await guide.loadGuide(7);
  answers = ['ERR_NETWORK'];
  await guide.rememberGuideSnippet(7, snippet);
  expect(guide.readGuideSnapshot().unavailable).toBe(true);
  expect(localStorage.getItem(PENDING)).toContain('"12"');

  guide = createOnboardingGuideStore();
  answers = [record('try')];
  await guide.loadGuide(7);
  expect(sent().at(-1)).toEqual({ action: 'saved', resourceId: '12' });
  expect([localStorage.getItem(PENDING), guide.readGuideSnapshot().unavailable]).toEqual([null, false]);
});

test('an expansion that the service missed completes the guide once it is back', async () => {
  answers = [record('try'), 'ERR_NETWORK', record('try'), record('done')];
  await guide.loadGuide(7);
  await guide.recordGuideExpansion(7, { resourceId: '12', mode: 'inline' });
  expect(guide.readGuideSnapshot().justCompleted).toBe(false);
  await guide.loadGuide(7);
  await vi.waitFor(() => expect(guide.readGuideSnapshot().justCompleted).toBe(true));
});

test.each([400, 409])(
  'a waiting snippet refused with %i gives way to what the service holds',
  async (status) => {
    localStorage.setItem(PENDING, JSON.stringify(snippet));
    answers = [{ status }, record('done')];
    await guide.loadGuide(7);
    expect(localStorage.getItem(PENDING)).toBeNull();
    expect(guide.readGuideSnapshot()).toMatchObject({
      unavailable: false,
      data: { progress: { step: 'done' } },
    });
  },
);

test('a guide that was closed does not come back with a snippet that still waits', async () => {
  await guide.loadGuide(7);
  answers = ['ERR_NETWORK', record('try')];
  await guide.rememberGuideSnippet(7, snippet);
  await guide.updateGuide(7, 'dismiss');
  expect(localStorage.getItem(PENDING)).toBeNull();
});

test('changes reach the service one after the other, and another account makes them void', async () => {
  await guide.loadGuide(7);
  let finish = (_answer: FakeAnswer) => {};
  answers = [new Promise<FakeAnswer>((resolve) => (finish = resolve)), record('create')];
  const first = guide.updateGuide(7, 'start');
  const second = guide.updateGuide(7, 'dismiss');
  await vi.waitFor(() => expect(server.requests).toHaveLength(2));
  finish(record('create'));
  await Promise.all([first, second]);
  expect(sent().slice(1)).toEqual([{ action: 'start' }, { action: 'dismiss' }]);

  answers = [new Promise<FakeAnswer>((resolve) => (finish = resolve))];
  const late = guide.updateGuide(7, 'start');
  await vi.waitFor(() => expect(server.requests).toHaveLength(4));
  guide.setGuideAccount(8);
  finish(record('create'));
  expect(await late).toBeNull();
  expect(guide.readGuideSnapshot()).toMatchObject({ userId: 8, data: null, answered: false });
  expect(guide.snapshotOf(7).userId).toBeNull();
});

test('an announced reload ends with any answer; without a session nothing is sent', async () => {
  guide.expectGuideReload(7);
  expect(guide.readGuideSnapshot().awaiting).toBe(true);
  authService.signOut();
  await guide.loadGuide(7);
  expect(guide.readGuideSnapshot()).toMatchObject({ awaiting: false, unavailable: true, answered: true });
  expect(server.requests).toEqual([]);
});

test('a completion that comes with a closed guide is not celebrated', async () => {
  await guide.loadGuide(7);
  answers = [record('done', { progress: { version: 1, step: 'done', resourceId: 12, dismissed: true } })];
  await guide.updateGuide(7, 'complete', 12);
  expect(guide.readGuideSnapshot().justCompleted).toBe(false);
});
