// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { SuggestionMessages } from '#renderer/dashboard/library/list/SuggestionMessages.tsx';
import { authService } from '#renderer/foundation/authService.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { SUGGEST_PRESETS } from '#shared/suggest/suggestTuning.ts';
import { SuggestionSettings } from './SuggestionSettings.tsx';
import { keepUnsavedFlags, pushSuggestFlagsToMain, readSuggestFlags, unsavedFlags } from './suggestFlags.ts';

let bridge: ReturnType<typeof installFakeBridge>;
let server: ReturnType<typeof installFakeServer>;
let store: ReturnType<typeof configureStore>;
/** What the account wants. */
let held: { tuning?: object };

beforeEach(() => {
  localStorage.clear();
  authService.authenticate({ id: 7, email: 'a@b.c', accessToken: 'token', refresh_token: 'r' });
  bridge = installFakeBridge({ readSuggestSavings: { accepts: 2, chars: 90 } });
  held = {};
  server = installFakeServer(({ body }) => {
    const { suggestFlags } = (body as { triggersState: { suggestFlags: typeof held } }).triggersState;
    // As the service merges them.
    held = { ...held, ...suggestFlags, tuning: { ...held.tuning, ...suggestFlags.tuning } };
    return { body: { data: { id: 7, triggersState: { suggestFlags: held } } } };
  });
  store = configureStore();
});
afterEach(cleanup);

const signIn = (suggestFlags?: object) =>
  act(() => {
    held = suggestFlags ?? {};
    const triggersState = { resourceTrigger: true, inlinePrefix: ';', ...(suggestFlags && { suggestFlags }) };
    store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 7, triggersState } } });
  });
const open = () =>
  render(
    <Provider store={store}>
      <SuggestionMessages />
      <SuggestionSettings title="Suggestions" source="test" />
    </Provider>,
  );
const told = () => bridge.payloadsOf('applySuggestConfig') as Record<string, unknown>[];

test('the main process hears what the account wants, once the account is there', async () => {
  open();
  expect(told()).toEqual([]);
  signIn({ suggestions: false, recall: false });
  await waitFor(() => expect(told()).toHaveLength(1));
  expect(told()[0]).toMatchObject({ suggestions: false, recall: false, phraseDiscovery: true });
  signIn({ suggestions: false, recall: false });
  expect(told()).toHaveLength(1);
});

test('what the popup turns off is all that the account is told', async () => {
  open();
  signIn();
  act(() => bridge.emit('SuggestFlagsNotice', { recall: false }));
  await waitFor(() => expect(server.requests).toHaveLength(1));
  expect(server.requests[0]?.body).toEqual({ triggersState: { suggestFlags: { recall: false } } });
  expect(readSuggestFlags(undefined).recall).toBe(false);
});

test('while the server is away, what was turned off before stays off', async () => {
  open();
  signIn();
  server = installFakeServer(() => ({ status: 503 }));
  act(() => bridge.emit('SuggestFlagsNotice', { recall: false }));
  await waitFor(() => expect(server.requests).toHaveLength(1));
  act(() => bridge.emit('SuggestFlagsNotice', { suggestions: false }));
  await waitFor(() => expect(told().at(-1)).toMatchObject({ suggestions: false, recall: false }));
  fireEvent.click(screen.getByRole('radio', { name: 'Eager' }));
  await waitFor(() =>
    expect(told().at(-1)).toMatchObject({ suggestions: false, recall: false, tuning: SUGGEST_PRESETS.eager }),
  );
});

test('what was turned off while the server was away reaches the account at the next start', async () => {
  keepUnsavedFlags(7, { recall: false });
  keepUnsavedFlags(7, { suggestions: false });
  open();
  signIn({ recall: true });
  await waitFor(() => expect(told().at(-1)).toMatchObject({ suggestions: false, recall: false }));
  // Another computer may have changed the others.
  const suggestFlags = { suggestions: false, recall: false };
  await waitFor(() => expect(server.requests[0]?.body).toEqual({ triggersState: { suggestFlags } }));
  await waitFor(() => expect(unsavedFlags(7)).toBeNull());
  expect(unsavedFlags(8)).toBeNull();
});

test('levels and numbers are one setting, and each change is saved', async () => {
  open();
  signIn({ tuning: SUGGEST_PRESETS.eager });
  expect(screen.getByRole('radio', { name: 'Eager' }).getAttribute('aria-checked')).toBe('true');
  fireEvent.click(screen.getByRole('radio', { name: '4 words' }));
  expect(screen.getByRole('radio', { name: 'Custom' }).getAttribute('aria-disabled')).toBe('true');
  expect(screen.getByText('Your own mix: suggests after 2 letters, Zazazo after 4 words.')).toBeTruthy();
  await waitFor(() => expect(told().at(-1)).toMatchObject({ tuning: { minLetters: 2, recallMinWords: 4 } }));

  fireEvent.keyDown(screen.getByRole('radio', { name: 'Custom' }), { key: 'ArrowRight' });
  await waitFor(() => expect(told().at(-1)).toMatchObject({ tuning: SUGGEST_PRESETS.quiet }));
  expect(screen.queryByRole('radio', { name: 'Custom' })).toBeNull();
  expect(screen.getByText(/accepted 2 times — about 90 keystrokes/)).toBeTruthy();
});

test('a quiet message leaves paused suggestions paused', () => {
  pushSuggestFlagsToMain({}, {}, { quiet: true });
  pushSuggestFlagsToMain({ suggestions: false }, {}, { quiet: true });
  expect(told().map(({ suggestions }) => suggestions)).toEqual([undefined, false]);
});
