// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { authService } from '#renderer/foundation/authService.ts';
import type { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { staticT } from '#shared/translate.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { buildTourSteps } from './appTourSteps.ts';

const t = (key: TextKey) => staticT('en', key);
const idsFor = (roles: string[], more: object = {}, maySeeTeams = true) =>
  buildTourSteps({ id: 7, roles, ...more }, maySeeTeams, t).map(({ id }) => id);

test('each user is led through what their navigation has', () => {
  expect(buildTourSteps(undefined, true, t)).toEqual([]);
  expect(idsFor(['ROLE_ADMIN'], {}, false)).toHaveLength(13);
  expect(idsFor(['ROLE_USER'])).not.toContain('company');
  expect(idsFor(['ROLE_USER'], {}, false)).toHaveLength(10);
  const textOf = (roles: string[]) =>
    buildTourSteps({ id: 7, roles, companyId: 3 }, true, t).find(({ id }) => id === 'company')?.text;
  expect(textOf(['ROLE_USER'])).toMatch(/^As a company user/);
  expect(textOf(['ROLE_USER', 'ROLE_COMPANY_ADMIN'])).toMatch(/^As a company admin/);
});

let server: ReturnType<typeof installFakeServer>;

beforeEach(async () => {
  vi.useFakeTimers();
  // The tour starts once in the life of a page.
  vi.resetModules();
  localStorage.clear();
  sessionStorage.clear();
  authService.authenticate({ id: 7, email: 'a@b.c', accessToken: 'token', refresh_token: 'r' });
  const fake = await import('#renderer/foundation/testing/fakeServer.ts');
  server = fake.installFakeServer(({ body }) => ({ body: { data: body ?? {} } }));
  // Without a layout nothing has a place.
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([{}] as never);
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const press = async (name: string) => {
  fireEvent.click(screen.getByRole('button', { name }));
  await pass(1000);
};
const start = async (account: object = {}) => {
  const { AppTour } = await import('./AppTour.tsx');
  const store = configureStore();
  const read = (data: object) => store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data } });
  const user = { id: 7, roles: ['ROLE_USER'], resourcesTutorial: true, ...account };
  read(user);
  render(
    <Provider store={store}>
      {['Triggers', 'AI-Commands', 'resource-watch-toggle'].map((mark) => (
        <span key={mark} data-tour={mark} />
      ))}
      <AppTour />
    </Provider>,
  );
  await pass(1000);
  expect(screen.queryByRole('heading')).toBeNull();
  await pass(1000);
  await pass(1000);
  return screen.queryByRole('heading')?.textContent;
};

test('what is not there is passed over, both ways, and the end is kept', async () => {
  expect(await start()).toBe('Activation');
  expect(screen.queryByRole('button', { name: 'Back' })).toBeNull();
  await press('Show me more!');
  await pass(3000);
  expect(screen.getByRole('heading').textContent).toBe('AI Commands');
  await press('Back');
  await pass(3000);
  expect(screen.getByRole('heading').textContent).toBe('Activation');
  await press('Show me more!');
  await pass(3000);
  await press('Show me more!');
  await pass(5000);
  expect(screen.getByRole('heading').textContent).toBe('Snippet Watch Toggle');
  await press('Finish');
  expect(screen.queryByRole('heading')).toBeNull();
  expect(server.requests.map(({ body }) => body)).toEqual([{ tutorialDone: true }]);
  expect(localStorage.getItem('zqAppTourDone:7')).toBe('1');
  // The card that offers the next tour waits for another day.
  expect(sessionStorage.getItem('zqDiscoverDeferred')).toBe('1');
});

test.each([
  ['the tutorial is not over', { resourcesTutorial: false }, () => {}],
  ['it was done on another computer', { tutorialDone: true }, () => {}],
  ['the tutorial has just ended', {}, () => sessionStorage.setItem('zqAppTourDeferOnce:7', '1')],
])('no tour when %s', async (_when, account, prepare) => {
  prepare();
  expect(await start(account)).toBeUndefined();
  expect(server.requests).toEqual([]);
});

test('an end that only this computer knows is told to the account', async () => {
  localStorage.setItem('zqAppTourDone:7', '1');
  expect(await start()).toBeUndefined();
  expect(server.requests.map(({ body }) => body)).toEqual([{ tutorialDone: true }]);
});
