// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { MemoryRouter, useLocation } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { onboardingGuideStore } from '#renderer/dashboard/data/guideStore.ts';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { DiscoverFeaturesCard } from './DiscoverFeaturesCard.tsx';
import { GuidedTry } from './GuidedTry.tsx';
import { OnboardingFollower } from './OnboardingFollower.tsx';
import { OnboardingGuideCard } from './OnboardingGuideCard.tsx';
import { ReviewPromptCard } from './ReviewPromptCard.tsx';

const ACCOUNT = {
  id: 7,
  resourcesTutorial: true,
  telemetryConsent: 'denied' as const,
  hotkey: 'F8',
  createdAt: new Date(Date.now() - 8 * 86_400_000).toISOString(),
  triggersState: { starterHelloKey: 'hello' },
};
const SITES = (['g2', 'capterra'] as const).map((key) => ({
  key,
  address: `https://${key}.example`,
  label: `reviewPrompt.${key}Button` as const,
}));

let bridge: ReturnType<typeof installFakeBridge>;
let server: ReturnType<typeof installFakeServer>;
let store: ReturnType<typeof configureStore>;
let guide: { step: string | null; resourceId: string | null; dismissed: boolean; missing: boolean };
let expansions: number;
let isAway: boolean;
let address = '';

const answer = (path: string, body: unknown): FakeAnswer => {
  if (isAway) return 'ERR_NETWORK';
  if (path.startsWith('/secured/statistics/')) {
    return { body: { data: { user_id: 7, resources_success: expansions } } };
  }
  if (!path.endsWith('onboarding-guide')) return { body: { data: body ?? {} } };
  const { action, resourceId } = (body ?? {}) as { action?: string; resourceId?: string };
  if (action === 'start' || action === 'restart') Object.assign(guide, { step: 'create', resourceId: null });
  if (action === 'saved') Object.assign(guide, { step: 'try', resourceId });
  if (action === 'complete') guide.step = 'done';
  if (action === 'dismiss') guide.dismissed = true;
  const { step, missing, ...rest } = guide;
  const snippet = { id: rest.resourceId, name: 'Greeting', key: 'hi', prefix: ';', type: 'text' };
  const data = {
    eligible: step !== 'done' && !rest.dismissed,
    resource: rest.resourceId && !missing ? snippet : null,
    resourceMissing: missing,
    progress: step || rest.dismissed ? { version: 1, step: step ?? 'create', ...rest } : null,
  };
  return { body: { data } };
};

const Address = () => {
  const { pathname, search, state } = useLocation();
  address = `${pathname}${search} ${JSON.stringify(state)}`;
  return null;
};

const show = async (children: ReactNode, account: object = {}) => {
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { ...ACCOUNT, ...account } } });
  store.dispatch({ type: 'TOGGLE_RESOURCES_WATCHER', payload: true });
  render(
    <Provider store={store}>
      <MemoryRouter>
        <OnboardingFollower />
        <Address />
        {children}
      </MemoryRouter>
    </Provider>,
  );
  await act(async () => {});
};
const press = (name: string | RegExp) =>
  act(async () => void fireEvent.click(screen.getByRole('button', { name })));
const title = () => screen.queryByRole('heading')?.textContent ?? null;
const sent = () => server.requests.flatMap(({ method, body }) => (method === 'PATCH' ? [body] : []));

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  authService.authenticate({ id: 7, email: 'a@b.c', accessToken: 'token', refresh_token: 'r' });
  bridge = installFakeBridge({ getAllCachedResources: [] });
  guide = { step: null, resourceId: null, dismissed: false, missing: false };
  expansions = 0;
  isAway = false;
  server = installFakeServer(({ path, body }) => answer(path, body));
  store = configureStore();
  onboardingGuideStore.setGuideAccount(null);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(cleanup);

test('the card leads to the form, waits for the snippet in another application, and goes for good', async () => {
  await show(<OnboardingGuideCard />);
  expect(title()).toBe('Create your first snippet');
  await press('Guide me');
  expect(address).toBe('/manage-resources?action=create-snippet {"onboardingGuide":true}');
  expect(title()).toBe('Finish your first snippet');

  const made = { id: 12, name: 'Greeting', key: 'hi', prefix: ';', type: 'text' as const };
  await act(async () => void (await onboardingGuideStore.rememberGuideSnippet(7, made)));
  expect(title()).toBe('Now use it in your app');
  expect(screen.getByText(';hi').tagName).toBe('KBD');

  await act(async () => bridge.emit('GuideExpandedEvent', { resourceId: '12', mode: 'inline' }));
  await vi.waitFor(() => expect(title()).toMatch(/works everywhere/));
  await press('Done');
  expect(title()).toBeNull();
  expect(sessionStorage.getItem('zqDiscoverDeferred')).toBe('1');
});

test('the card promises nothing that the form has just warned of', async () => {
  const snippet = { id: '12', name: 'Signature', key: '签名', prefix: null, type: 'text' as const };
  await show(<GuidedTry user={ACCOUNT as never} snippet={snippet as never} />);
  expect(screen.queryByText(/expands the moment/)).toBeNull();
  expect(screen.getByText(/typed through an IME/)).toBeTruthy();
  await press('Switch to Hotkey');
  expect(address).toContain('/triggers');
});

test('a failure keeps the card, and the next try goes on', async () => {
  await show(<OnboardingGuideCard />);
  isAway = true;
  await press('Guide me');
  expect(title()).toBe('Create your first snippet');
  expect(screen.getByRole('alert').textContent).toMatch(/couldn't be saved/);
  isAway = false;
  await press('Try again');
  expect(address).toContain('create-snippet');
});

test('a closed card stays closed; a deleted snippet gives way to a new one', async () => {
  Object.assign(guide, { step: 'try', resourceId: '12', missing: true });
  await show(<OnboardingGuideCard />);
  expect(title()).toBe('Your guide snippet was deleted');
  await press('Close');
  expect([title(), sent()]).toEqual([null, [{ action: 'dismiss' }]]);
});

test('what was closed on another computer is gone here too, once one comes back to the window', async () => {
  await show(<OnboardingGuideCard />);
  guide.dismissed = true;
  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 61_000);
  await act(async () => void window.dispatchEvent(new Event('focus')));
  await vi.waitFor(() => expect(title()).toBeNull());
  now.mockRestore();
});

test('before the tutorial is over nothing is offered', async () => {
  await show(<OnboardingGuideCard />, { resourcesTutorial: false });
  expect([title(), server.paths()]).toEqual([null, []]);
});

test('a guided trigger that the keyboard can not type gives way to a newer one', async () => {
  Object.assign(guide, { step: 'try', resourceId: '12' });
  Object.assign(bridge.answers, {
    checkCanTypeChar: (character: string) => character !== 'h',
    getAllCachedResources: [
      { id: 13, key: 'bonjour', prefix: null, value: 'x', userId: 7, teamId: null, companyId: null },
      { id: 14, key: 'high', prefix: null, value: 'x', userId: 7, teamId: null, companyId: null },
    ],
  });
  await show(<OnboardingGuideCard />);
  await vi.waitFor(() => expect(sent()).toEqual([{ action: 'saved', resourceId: '13' }]));
});

test('without the guide, the plain hint shows until the first expansion after the tutorial', async () => {
  Object.assign(guide, { step: 'done' });
  guide.step = null;
  isAway = true;
  localStorage.setItem('firstExpansionBaseline', '4');
  await show(<OnboardingGuideCard />);
  expect(title()).toContain('Try your first expansion!');
  isAway = false;
  const count = (resources_success: number) =>
    act(async () => {
      const payload = { data: { data: { user_id: 7, resources_success } } };
      store.dispatch({ type: 'GET_STATISTICS_SUCCESS', payload });
    });
  await count(4);
  expect(title()).toContain('Try your first expansion!');
  await count(5);
  expect([title(), sent().at(-1)]).toEqual([null, { firstExpansionHintDismissed: true }]);
});

test('with a hotkey still to be chosen the hint offers the other way, and never speaks of F1', async () => {
  const triggersState = { activationMode: 'hotkey', inlineExpandOnPunctuation: true };
  await show(<OnboardingGuideCard />, { hotkey: null, triggersState });
  expect(screen.getByRole('region').textContent).toMatch(/haven't set an expand hotkey/);
  expect(screen.getByRole('region').textContent).not.toContain('F1');
  await press(/Switch to Inline/);
  expect(sent()).toEqual([
    {
      triggersState: {
        activationMode: 'inline',
        inlineExpansionStyle: 'instant',
      },
    },
  ]);
});

test('the discover card comes after the guide and the first real expansion, and opens the tour of features', async () => {
  Object.assign(guide, { step: 'done', resourceId: '12' });
  expansions = 1;
  // The walk through the navigation is about to open, and would stand before it.
  await show(<DiscoverFeaturesCard />);
  expect(title()).toBeNull();
  await act(async () => {
    const data = { data: { tutorialDone: true } };
    store.dispatch({ type: 'UPDATE_USER_PROP_SUCCESS', payload: { data } });
  });
  expect(title()).toContain('Discover what else');
  await press('Take the tour');
  expect([title(), localStorage.getItem('discoverFeaturesDismissed')]).toEqual([null, 'true']);
  expect(store.getState().generalReducer.featureTourOpen).toBe(true);
});

test.each([
  [19, {}, false],
  [20, {}, true],
  [20, { createdAt: new Date(Date.now() - 6.9 * 86_400_000).toISOString() }, false],
  [20, { createdAt: undefined }, false],
  [20, { reviewPromptStatus: 'declined' }, false],
])('with %i expansions and %j the review is asked for: %s', async (count, account, asked) => {
  Object.assign(guide, { step: 'done' });
  expansions = count;
  await show(<ReviewPromptCard sites={SITES} />, account);
  expect(Boolean(screen.queryByRole('dialog'))).toBe(asked);
});

test('each answer to the review is kept once', async () => {
  Object.assign(guide, { step: 'done' });
  expansions = 30;
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  await show(<ReviewPromptCard sites={SITES} />);
  await press('Review on G2');
  await press('Review on G2');
  expect(open).toHaveBeenCalledTimes(2);
  await press('No thanks');
  expect(sent()).toEqual([{ reviewPromptStatus: 'pending' }, { reviewPromptStatus: 'reviewed' }]);
  expect(screen.queryByRole('dialog')).toBeNull();
});
