// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import type { TriggersState } from '#shared/records.ts';
import { readTriggerSettings, saveTriggerSettings } from './triggerSettings.ts';

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

test('an account that has never chosen has everything on, typed and at once', () => {
  const defaults = {
    resourceTrigger: true,
    previewResourceTrigger: true,
    aiEnhanceTrigger: true,
    aiSpeechTrigger: true,
    offReminder: true,
    elevatedWarning: true,
    activationMode: 'inline',
    inlineExpansionStyle: 'instant',
    inlineExpandOnPunctuation: false,
  };
  expect(readTriggerSettings()).toEqual(defaults);
  const odd = { aiEnhanceTrigger: null, activationMode: 'both', inlineExpandOnPunctuation: 'yes' };
  expect(readTriggerSettings(odd as unknown as TriggersState)).toEqual(defaults);
  const chosen = { offReminder: false, activationMode: 'trigger-based', inlineExpansionStyle: 'delimiter' };
  expect(readTriggerSettings(chosen as unknown as TriggersState)).toEqual({
    ...defaults,
    offReminder: false,
    activationMode: 'hotkey',
    inlineExpansionStyle: 'delimiter',
  });
});

test('a save answers what the server has merged, and only a real success is one', async () => {
  const store = configureStore();
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 7 } } });
  let answer: FakeAnswer = { body: { data: { triggersState: { offReminder: false, inlinePrefix: ';' } } } };
  const server = installFakeServer(() => answer);
  const save = () => store.dispatch(saveTriggerSettings(7, { offReminder: false }));
  expect(await save()).toEqual({ offReminder: false, inlinePrefix: ';' });
  expect(server.requests[0]).toMatchObject({
    method: 'PATCH',
    path: '/secured/users/7',
    body: { triggersState: { offReminder: false } },
  });
  expect(store.getState().usersReducer.user?.triggersState).toMatchObject({ inlinePrefix: ';' });
  for (const failure of [{ status: 204 }, { status: 503 }, 'ERR_NETWORK']) {
    answer = failure;
    expect(await save()).toBeNull();
  }
});
