// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { useExpansionReadiness } from '#renderer/dashboard/expansion/health/useExpansionReadiness.ts';
import { appActions } from '#renderer/foundation/actions/appActions.ts';
import { apiClient } from '#renderer/foundation/apiClient.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { readyKeyboard } from '#renderer/foundation/testing/readyKeyboard.ts';
import type { ExpansionReadinessSnapshot, TriggersState } from '#shared/records.ts';
import { captionOf } from './caption.ts';
import { createTutorial, type Tutorial } from './tutorial.ts';

const MESSAGE = 'Hello! I’ll get back to you soon.';

let keyboard: ExpansionReadinessSnapshot;
let diagnostics: Record<string, string | number | boolean>;
let bridge: ReturnType<typeof installFakeBridge>;
let server: ReturnType<typeof installFakeServer>;
let store: ReturnType<typeof configureStore>;
let tutorial: Tutorial;
let field: HTMLTextAreaElement;

const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));

const begin = async (triggersState: TriggersState = {}, platform: NodeJS.Platform = 'linux') => {
  bridge = installFakeBridge(
    {
      readExpansionReadiness: () => keyboard,
      readMatcherDiagnostics: () => diagnostics,
      getAllCachedResources: (payload) =>
        payload?.after && payload.after > 0
          ? []
          : ([{ id: 1, key: 'hello', prefix: ';', value: `<p>${MESSAGE}</p>`, userId: 7 }] as never),
      htmlToPlainTextForPage: MESSAGE,
      readPrefixToTeach: ';',
      checkCanTypeChar: true,
    },
    { platform },
  );
  store = configureStore();
  authService.setLocalStorageItem('accessToken', 'token');
  const user = { id: 7, triggersState: { starterHelloKey: 'hello', ...triggersState } };
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: user } });
  server = installFakeServer(({ body }) => {
    const saved = body as { triggersState?: TriggersState } | undefined;
    const triggers = { ...store.getState().usersReducer.user?.triggersState, ...saved?.triggersState };
    return { body: { data: { ...saved, ...(saved?.triggersState && { triggersState: triggers }) } } };
  });
  renderHook(useExpansionReadiness, {
    wrapper: ({ children }: { children: ReactNode }) => <Provider store={store}>{children}</Provider>,
  });
  await pass();
  tutorial = createTutorial(store, vi.fn());
  tutorial.setOpen(true);
};

/** As far as the field of the first lesson. */
const enter = async (...settings: Parameters<typeof begin>) => {
  await begin(...settings);
  const started = tutorial.begin();
  await pass(3000);
  await started;
  tutorial.follow();
  field = document.body.appendChild(document.createElement('textarea'));
  tutorial.field.attach(field);
  await pass(1000);
};

const write = (text: string, pasted = false) => {
  field.value = text;
  tutorial.typed({ pasted });
};
const type = (text: string) => {
  for (const letter of text) write(field.value + letter);
};
const fire = (bare: boolean, more: object = {}) => {
  const attempt = bridge.payloadsOf('recordDemoAttempt').at(-1) as { attempt: number };
  bridge.emit('DemoFiredEvent', { bare, literal: 'x', pasted: true, ownWindow: true, ...attempt, ...more });
};
const state = () => tutorial.lesson.get();

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  keyboard = readyKeyboard;
  diagnostics = { hasDemoKey: true, os: 'linux' };
});
afterEach(() => {
  tutorial.setOpen(false);
  cleanup();
  document.body.replaceChildren();
  localStorage.clear();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('the user’s own snippet is taught, as text, and is live before its field shows', async () => {
  await enter();
  expect(bridge.payloadsOf('armTutorialDemo')).toEqual([
    { key: 'hello', prefix: ';', value: MESSAGE, bareTwin: true },
  ]);
  expect(tutorial.topic.target()).toEqual({ beat: 1, full: ';hello', literal: 'hello' });
  expect(state().isPreparing).toBe(false);
});

test.each(['report first', 'text first'])('the word ends the first part: %s', async (order) => {
  await enter();
  type('hello');
  if (order === 'report first') fire(true);
  write(MESSAGE, true);
  if (order === 'text first') fire(true);
  expect(tutorial.lesson.part()).toMatchObject({ expanded: true, bare: true });
  // A blank behind the trigger leaves everything as it is.
  type(' ');
  await pass(3000);
  expect([field.value, state().symbolStepOpen]).toEqual([`${MESSAGE} `, false]);
});

test('whoever comes back to the lesson finds the message where it had come', async () => {
  await enter();
  type('hello');
  fire(true);
  write(MESSAGE, true);
  await pass(1000);
  tutorial.handleNext();
  type(';hello');
  write(MESSAGE, true);
  fire(false);
  await pass(1000);
  tutorial.handleNext();
  // The screen goes first, and the next one comes before the lesson hears of it.
  tutorial.field.attach(null);
  tutorial.follow();
  tutorial.handlePrev();
  field = document.createElement('textarea');
  tutorial.field.attach(field);
  tutorial.follow();
  expect([field.value, tutorial.lesson.part().expanded]).toEqual([MESSAGE, true]);
  tutorial.handlePrev();
  expect([field.value, tutorial.lesson.part().expanded]).toEqual([MESSAGE, true]);
});

test('whoever goes back to the start can begin as often as they like', async () => {
  await enter();
  for (let times = 0; times < 3; times += 1) {
    tutorial.handlePrev();
    tutorial.follow();
    expect(state().isPreparing).toBe(false);
    const started = tutorial.begin();
    await pass();
    await started;
    tutorial.follow();
    expect(store.getState().generalReducer.resourcesTutorialStep).toBe(1);
  }
});

test('a word that nothing comes of opens the second part, and its late text is taken out again', async () => {
  await enter();
  type('hello');
  const attempt = bridge.payloadsOf('recordDemoAttempt').at(-1) as object;
  await pass(700);
  expect([state().symbolStepOpen, state().parts[0].expanded, field.value]).toEqual([true, false, '']);
  write(MESSAGE, true);
  fire(true, attempt);
  expect([field.value, state().hints.bareExpanded]).toEqual(['', false]);
});

test('a trigger that the matcher has lost is armed once more, and the user asked to repeat it', async () => {
  await enter();
  diagnostics = { hasDemoKey: false };
  type(';hello');
  await pass(700);
  expect(bridge.payloadsOf('armTutorialDemo')).toHaveLength(2);
  expect([field.value, state().hints.stuck]).toEqual(['', 'trie_empty']);
});

test('what the user pastes is no expansion', async () => {
  await enter();
  write('Something from the clipboard', true);
  await pass(2000);
  expect([tutorial.lesson.part().expanded, state().hints.wrongWord, field.value]).toEqual([false, true, '']);
});

test('Windows: a hook that hears nothing is named after four letters', async () => {
  diagnostics = {
    os: 'win32',
    enabled: true,
    started: true,
    nativeHookStarted: true,
    totalKeydowns: 0,
    uptimeSec: 9,
    hasDemoKey: true,
  };
  await enter({}, 'win32');
  type('hell');
  await pass();
  const { lesson, topic } = tutorial;
  const { text } = captionOf({
    lesson: state(),
    part: lesson.part(),
    target: topic.target(),
    spec: topic.spec(),
    isInline: true,
    fieldLength: 4,
    platform: 'win32',
    t: (key) => key,
    needsWaylandAccess: false,
    macAccessRefused: false,
    hotkey: '',
  });
  expect(text).toBe('tutorialModal.activateResource.stuckHintKeyboardBlockedWindows');
});

test('nobody who looks elsewhere is idle', async () => {
  await enter();
  window.dispatchEvent(new Event('blur'));
  await pass(60_000);
  expect(state().hints.idle).toBe(false);
  window.dispatchEvent(new Event('focus'));
  await pass(44_000);
  expect(state().hints.idle).toBe(false);
  await pass(1000);
  expect(state().hints.idle).toBe(true);
});

test('the first skip shows what would be missed, the second one skips', async () => {
  await enter();
  tutorial.skipStep();
  expect([state().filmOpen, store.getState().generalReducer.resourcesTutorialStep]).toEqual([true, 1]);
  tutorial.skipTutorial();
  expect(state().skipConfirm).toBe('tutorial');
  tutorial.skipAnyway();
  await pass(1000);
  expect(server.requests.find(({ path }) => path === '/secured/tutorial-outcome')?.body).toEqual({
    outcome: 'skipped',
    step: 'activateResource',
    stepNumber: 2,
  });
  expect(store.getState().usersReducer.user?.resourcesTutorial).toBe(true);
  expect(bridge.names()).toContain('disarmTutorialDemo');
});

test('who leaves while the lesson is still prepared may switch expansion off', async () => {
  await begin();
  let answer = (_: unknown) => {};
  vi.spyOn(apiClient, 'patch').mockReturnValue(
    new Promise((resolve) => {
      answer = resolve as typeof answer;
    }),
  );
  void tutorial.begin();
  await pass(500);
  expect(apiClient.patch).toHaveBeenCalled();
  tutorial.setOpen(false);
  void store.dispatch(appActions.toggleResourcesWatcher(false));
  answer({ status: 200, data: { data: {} } });
  await pass(3000);
  expect(store.getState().generalReducer.watchResources).toBe(false);
});

test('"Insert it for me" goes on from the word to the whole message', async () => {
  await enter();
  tutorial.insertDemoForMe();
  tutorial.insertDemoForMe();
  await pass(5 * 95 + 450);
  expect([state().symbolStepOpen, field.value]).toEqual([true, '']);
  await pass(6 * 95 + 450);
  expect([field.value, tutorial.lesson.part().insertedByApp]).toEqual([MESSAGE, true]);
});

test('a Thai keyboard gets a Thai word and the hotkey; after a mere look at the features all is as before', async () => {
  keyboard = { ...readyKeyboard, category: 'thai', isLatin: false };
  await begin({ activationMode: 'inline', starterHelloKey: '' });
  tutorial.setOpen(false);
  await store.dispatch(appActions.openFeatureTour());
  tutorial.setOpen(true);
  await store.dispatch(appActions.tutorialSetStep(1));
  tutorial.follow();
  await pass(3000);
  expect([tutorial.topic.mode(), tutorial.topic.literal()]).toEqual(['hotkey', 'นก']);
  expect(store.getState().usersReducer.user?.triggersState).toMatchObject({ activationMode: 'hotkey' });
  const ended = tutorial.finishTutorial();
  await pass(3000);
  await ended;
  expect(store.getState().usersReducer.user?.triggersState).toMatchObject({ activationMode: 'inline' });
  expect(server.paths()).not.toContain('POST /secured/tutorial-outcome');
});

test('nothing empties the field while an input method composes in it', async () => {
  await enter();
  field.value = 'hello';
  tutorial.typed({ composing: true });
  await pass(3000);
  expect([field.value, state().symbolStepOpen]).toEqual(['hello', false]);
  tutorial.typed();
  await pass(1000);
  expect(state().symbolStepOpen).toBe(true);
});
