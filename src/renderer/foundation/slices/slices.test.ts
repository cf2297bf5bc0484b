// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { getAppStore } from '../appStore.ts';
import { createWindowStore, sharedSlices } from '../store.ts';

type Store = ReturnType<typeof configureStore>;
let store: Store;
beforeEach(() => {
  store = configureStore();
});

const after = <Slice extends keyof ReturnType<Store['getState']>>(
  slice: Slice,
  type: string,
  payload?: unknown,
) => {
  store.dispatch({ type, payload });
  return store.getState()[slice];
};

test('an action that no slice knows changes nothing at all', () => {
  const before = store.getState();
  store.dispatch({ type: 'constructor' });
  expect(store.getState()).toBe(before);
  const preview = createWindowStore(sharedSlices);
  const state = preview.getState();
  preview.dispatch({ type: 'DEDUCT_AI_CREDITS', payload: { used: 1 } });
  expect(preview.getState()).toBe(state);
  expect(getAppStore()).toBeNull();
});

test('the switch for dictation reads the same in the settings and in the account', () => {
  const data = { id: 7, appSettings: { whisperEnabled: false, maxTeams: 3 } };
  expect(after('usersReducer', 'SET_WHISPER_ENABLED_STATUS', true).user).toEqual({});
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data } });
  expect(store.getState().settings.whisperEnabled).toBe(false);
  store.dispatch({ type: 'SET_WHISPER_ENABLED_STATUS', payload: true });
  expect(store.getState().settings.whisperEnabled).toBe(true);
  expect(store.getState().usersReducer.user?.appSettings).toEqual({ whisperEnabled: true, maxTeams: 3 });
});

test.each([
  ['pt-BR', null, null, 'pt', 'dark'],
  ['xx', null, null, 'en', 'dark'],
  ['de', 'klingon', 'system', 'klingon', 'dark'],
  ['de', '', 'light', 'de', 'light'],
])(
  'starts in the language and theme of %s with %s, %s',
  async (preferred, locale, theme, language, shown) => {
    localStorage.clear();
    if (locale) localStorage.setItem('locale', locale);
    if (theme) localStorage.setItem('theme', theme);
    vi.spyOn(navigator, 'language', 'get').mockReturnValue(preferred);
    vi.resetModules();
    const { settings } = await import('./settings.ts');
    const state = settings(undefined, { type: '' });
    expect(state).toMatchObject({ activeLocale: language, activeTheme: shown });
  },
);

test('an empty theme is dark, an empty language English; the language is there for the other windows', () => {
  expect(after('settings', 'THEME', '')).toMatchObject({ activeTheme: 'dark' });
  expect(after('settings', 'SET_LOCALE', 'fr')).toMatchObject({ activeLocale: 'fr' });
  expect(localStorage.getItem('locale')).toBe('fr');
  expect(after('settings', 'SET_LOCALE', '')).toMatchObject({ activeLocale: 'en' });
  expect(localStorage.getItem('locale')).toBe('en');
});

test('the tutorial goes back freely and on by one step, unless the tour opens every step', () => {
  const step = (n: unknown) => after('generalReducer', 'TUTORIAL_SET_STEP', n).resourcesTutorialStep;
  expect(after('generalReducer', 'TUTORIAL_CHANGE_PREVIOUS_STEP').resourcesTutorialStep).toBe(0);
  for (let count = 0; count < 5; count += 1) store.dispatch({ type: 'TUTORIAL_CHANGE_NEXT_STEP' });
  expect([2, 4, 6, 'x', 5, '6'].map(step)).toEqual([2, 4, 4, 4, 5, 6]);
  store.dispatch({ type: 'TUTORIAL_OPEN_FEATURE_TOUR' });
  expect(step(40)).toBe(40);
  expect(after('generalReducer', 'TUTORIAL_CLOSE_FEATURE_TOUR')).toMatchObject({
    featureTourOpen: false,
    resourcesTutorialStep: 0,
    resourcesTutorialMaxStep: 0,
  });
});

test('a permission that is neither yes nor no is unknown', () => {
  const granted = (value: unknown) =>
    after('generalReducer', 'SET_MAC_ACCESSIBILITY_GRANTED', value).macAccessibilityGranted;
  expect([true, false, 'true', 1, undefined].map(granted)).toEqual([true, false, null, null, null]);
});

test('a closed maintenance banner stays closed for that window only', () => {
  after('maintenanceReducer', 'SET_MAINTENANCE_WINDOW', { id: 1 });
  after('maintenanceReducer', 'DISMISS_MAINTENANCE_WINDOW', { id: 1 });
  expect(after('maintenanceReducer', 'SET_MAINTENANCE_WINDOW', { id: 1 }).dismissedId).toBe(1);
  expect(after('maintenanceReducer', 'SET_MAINTENANCE_WINDOW', { id: 2 }).dismissedId).toBeNull();
  expect(after('maintenanceReducer', 'SET_MAINTENANCE_WINDOW', null)).toEqual({
    window: null,
    dismissedId: null,
  });
});

test('a saved property changes only what the account takes over', () => {
  after('usersReducer', 'GET_USER_SUCCESS', { data: { id: 7, language: 'en', tutorialDone: false } });
  const saved = {
    data: { data: { language: 'fr', tutorialDone: true, triggersState: { inlinePrefix: ';' } } },
  };
  expect(after('usersReducer', 'UPDATE_USER_PROP_SUCCESS', saved).user).toEqual({
    id: 7,
    language: 'en',
    tutorialDone: true,
    triggersState: { inlinePrefix: ';' },
  });
  expect(after('usersReducer', 'LOGOUT_REQUEST')).toMatchObject({ user: undefined, logout: true });
  expect(after('usersReducer', 'UPDATE_USER_PROP_SUCCESS', saved).user).toBeUndefined();
  expect(after('usersReducer', 'LOGOUT_ERROR')).not.toHaveProperty('logout');
});

test('pages of referrals that overlap hold nobody twice', () => {
  const page = (...ids: (number | undefined)[]) =>
    after('usersReducer', 'GET_REFERRALS_SUCCESS', { data: { data: ids.map((id) => ({ id })) } }).referrals;
  page(1, 2, undefined);
  expect(page(2, 3, undefined).map(({ id }) => id)).toEqual([1, 2, undefined, 3, undefined]);
});

test('credits never go below zero, and an unreadable balance keeps the old one', () => {
  const left = (payload: unknown) =>
    after('creditsReducer', 'SET_AI_CREDITS_LEFT', payload).credits.aiCredits;
  expect([{ left: '12.5' }, { left: 'none' }, { left: null, aiCredits: 3 }].map(left)).toEqual([
    12.5, 12.5, 3,
  ]);
  expect(after('creditsReducer', 'DEDUCT_AI_CREDITS', {}).credits.aiCredits).toBe(3);
  expect(after('creditsReducer', 'DEDUCT_AI_CREDITS', { used: 5 }).credits.aiCredits).toBe(0);
  expect(after('creditsReducer', 'SET_AI_SPEECH_CREDITS_LEFT', {}).creditsLoaded).toBe(false);
  expect(after('creditsReducer', 'SET_AI_SPEECH_CREDITS_LEFT', { left: 0 }).creditsLoaded).toBe(true);
});

test("another company's balance comes too late", () => {
  const request = { companyId: '2', companyCreditsLoader: true };
  const before = after('creditsReducer', 'GET_COMPANY_CREDITS_REQUEST', request);
  const late = { companyId: '1', companyCreditsLoader: false, companyCredits: { aiCredits: 9 } };
  expect(after('creditsReducer', 'GET_COMPANY_CREDITS_SUCCESS', late)).toBe(before);
  expect(after('creditsReducer', 'GET_COMPANY_CREDITS_SUCCESS', { ...late, companyId: '2' })).toMatchObject({
    companyCreditsLoader: false,
    companyCredits: { aiCredits: 9 },
  });
});

test('pages of AI commands add up, each command once, until one brings nothing new', () => {
  const page = (ids: number[], total?: number, infiniteScroll = true) =>
    after('aiCommandsReducer', 'GET_AI_COMMANDS_SUCCESS', {
      infiniteScroll,
      response: {
        data: { data: ids.map((id) => ({ id })) },
        headers: total === undefined ? {} : { 'x-total-count': String(total) },
      },
    });
  expect(page([1, 2, 3], 5)).toMatchObject({ hasMore: true, total: 5 });
  expect(page([1, 4, 5], 10)).toMatchObject({ hasMore: true });
  expect(store.getState().aiCommandsReducer.list.map(({ id }) => id)).toEqual([1, 2, 3, 4, 5]);
  expect(page([1, 2, 3], 10).hasMore).toBe(false);
  expect(page([6]).hasMore).toBe(true);
  expect(page([]).hasMore).toBe(false);
  expect(page([8], 1, false)).toMatchObject({ list: [{ id: 8 }], hasMore: false });
});

test('AI replies are marked by their id', () => {
  after('aiReducer', 'AI_CHAT_SUCCESS', { id: 1 });
  const before = after('aiReducer', 'AI_RUN_COMMAND_SUCCESS', { id: 2 });
  expect(after('aiReducer', 'AI_APPLY_RESPONSE', { id: 3 })).toBe(before);
  expect(after('aiReducer', 'AI_APPLY_RESPONSE', { id: 2 }).responses).toEqual([
    { id: 1 },
    { id: 2, applied: true },
  ]);
  expect(after('aiReducer', 'AI_REMOVE_RESPONSE', { id: 1 }).responses).toHaveLength(1);
});
