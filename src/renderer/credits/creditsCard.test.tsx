// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setAISpeechCreditsLeft } from '#renderer/foundation/actions/creditActions.ts';
import { creditsReducer } from '#renderer/foundation/slices/creditsReducer.ts';
import { createWindowStore, sharedSlices } from '#renderer/foundation/store.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import type { HelperHealth } from '#shared/records.ts';
import { AICreditsCardWrapper } from './AICreditsCard.tsx';
import { pillOf } from './SpeechState.tsx';

let server: ReturnType<typeof installFakeServer>;

beforeEach(() => {
  localStorage.clear();
  server = installFakeServer(({ path }) => ({
    body: { data: { aiCredits: 4, aiSpeechCredits: path.includes('companies') ? 30 : 10 } },
  }));
});
afterEach(cleanup);

const show = (account: object) => {
  const store = createWindowStore({ ...sharedSlices, creditsReducer });
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 12, ...account } } });
  render(
    <Provider store={store}>
      <AICreditsCardWrapper />
    </Provider>,
  );
  return store;
};
const later = () => act(() => new Promise((resolve) => setTimeout(resolve, 0)));

test('the dictation window finds the balances that were read, never the zero before', async () => {
  installFakeBridge();
  show({ company: { id: 5, name: 'Acme' } });
  expect(localStorage.getItem('cached_ai_speech_credits:12')).toBeNull();
  await later();
  expect(localStorage.getItem('cached_ai_speech_credits:12')).toBe('10');
  expect(localStorage.getItem('cached_company_speech_credits:5')).toBe('30');
  screen.getByRole('radio', { name: 'Company Speech Credits' }).click();
  expect(JSON.parse(localStorage.getItem('whisper_speech_credit_source')!)).toMatchObject({
    billingOwner: 'company',
  });
  window.dispatchEvent(new Event('focus'));
  expect(server.paths().filter((path) => path.includes('/companies/5'))).toHaveLength(2);
});

test('a balance that drops says by how much; one that rises says nothing', async () => {
  installFakeBridge();
  localStorage.setItem(
    'whisper_speech_credit_source',
    '{"userId":"12","companyId":"5","billingOwner":"company"}',
  );
  const store = show({});
  await later();
  expect(localStorage.getItem('whisper_speech_credit_source')).toContain('"user"');
  act(() => void store.dispatch(setAISpeechCreditsLeft(12)));
  expect(screen.queryByText(/^-/)).toBeNull();
  act(() => void store.dispatch(setAISpeechCreditsLeft(11.5)));
  expect(screen.getByText('-0.50 credits')).toBeTruthy();
});

test.each([
  [{ isOn: false, state: 'blocked' }, 'disabled'],
  [{ state: 'missing', isBlocked: true }, 'blocked'],
  [{ state: 'recovering' }, 'reconnecting'],
  [{ link: 'connecting' }, 'connecting'],
  [{ link: 'disconnected' }, 'offline'],
  [{}, undefined],
] as const)('dictation with %j is %s', (health, text) => {
  expect(pillOf({ isOn: true, link: 'connected', state: 'ok', isBlocked: false, ...health })?.text).toBe(
    text,
  );
});

test('an answer about the helper never replaces news that came since it was asked for', async () => {
  const answers: ((health: HelperHealth) => void)[] = [];
  const ask = () => new Promise<HelperHealth>((resolve) => answers.push(resolve));
  const bridge = installFakeBridge({
    getSpeechLinkStatus: 'connected',
    getHelperHealth: ask as never,
    retryNativeHelper: ask as never,
  });
  show({});
  act(() => bridge.emit('pushHelperHealth', { state: 'missing', errorCode: 2 }));
  answers[0]!({ state: 'ok', errorCode: null });
  await later();
  expect(screen.getByRole('status').textContent).toContain('Restore it from your antivirus');

  const retry = screen.getByRole('button', { name: 'Retry' });
  act(() => retry.click());
  act(() => retry.click());
  expect(bridge.names().filter((name) => name === 'retryNativeHelper')).toHaveLength(1);
  expect(retry.textContent).toBe('Retrying…');
  answers[1]!({ state: 'ok', errorCode: null });
  await vi.waitFor(() => expect(screen.queryByRole('status')).toBeNull());
});
