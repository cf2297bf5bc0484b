// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { appActions } from '#renderer/foundation/actions/appActions.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import type { AICommand } from '#shared/records.ts';
import { createAICommand, deleteAICommand, updateAICommand } from './aiCommandActions.ts';
import { freeKeys, keyOptions } from './commandKeys.ts';

const body = {
  name: 'Correct',
  command: 'x',
  invokingImediately: false,
  billingType: 'user',
  modelTier: 'rapid',
} as const;
const saved = { ...body, id: 7, keybinds: ['F8'], user_id: 1 } as AICommand;

let bridge: ReturnType<typeof installFakeBridge>;
let store: ReturnType<typeof configureStore>;
let answer: FakeAnswer;
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  bridge = installFakeBridge();
  installFakeServer(() => answer);
  store = configureStore();
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 1, aiCommands: [] } } });
});
const ofAccount = () => store.getState().usersReducer.user?.aiCommands?.map(({ name }) => name);

test('account and hotkeys follow each change', async () => {
  answer = { body: { data: saved } };
  await store.dispatch(createAICommand(body));
  expect(ofAccount()).toEqual(['Correct']);
  // Nothing is bound while expansion is off.
  expect(bridge.names()).not.toContain('upsertAICommandBinding');
  store.dispatch(appActions.toggleResourcesWatcher(true));
  answer = { body: saved };
  await store.dispatch(createAICommand(body));
  expect(bridge.payloadsOf('upsertAICommandBinding')).toEqual([saved]);

  answer = { body: { data: { ...saved, name: 'Shorten' } } };
  await store.dispatch(updateAICommand('7', body));
  expect(ofAccount()).toEqual(['Shorten']);
  await store.dispatch(deleteAICommand(7));
  expect(ofAccount()).toEqual([]);
  expect(bridge.payloadsOf('removeAICommandBinding')).toEqual([{ id: 7 }]);
});

test('forms hear of failures, and nothing changes then', async () => {
  answer = { body: {} };
  await expect(store.dispatch(updateAICommand(7, body))).rejects.toThrow('did not return');
  answer = { status: 400, body: { message: 'no' } };
  await expect(store.dispatch(createAICommand(body))).rejects.toThrow();
  expect(await store.dispatch(deleteAICommand(7))).toBeUndefined();
  expect([ofAccount(), bridge.names()]).toEqual([[], []]);
});

test('a key belongs to one command alone', () => {
  expect(keyOptions).toHaveLength(50);
  const commands = [{ keybinds: ['CommandOrControl+Shift+A'] }, { keybinds: ['CommandOrControl+Shift+F1'] }];
  expect(freeKeys(commands)).toEqual(keyOptions.filter((key) => key !== 'A' && key !== 'F1'));
  expect(freeKeys(commands, 'A')).toContain('A');
});
