// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, expect, test, vi } from 'vitest';
import { creditsReducer } from '#renderer/foundation/slices/creditsReducer.ts';
import { createWindowStore, sharedSlices } from '#renderer/foundation/store.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { SpeechCreditSourceSelector } from './SpeechCreditSourceSelector.tsx';
import { getSpeechCreditSelection, setSpeechCreditSelection } from './speechCreditSource.ts';
import { nextSpeechOwner, useSpeechCreditAutoSwitch } from './speechCreditSwitch.ts';

afterEach(cleanup);

const Watcher = () => {
  useSpeechCreditAutoSwitch();
  return null;
};

test.each([
  ['company', 0.5, 0, 'user'],
  ['user', 0, 3, 'company'],
  ['company', 0, 0, null],
  ['user', 0, 0, null],
  ['company', 5, 0.1, null],
] as const)('with %s paying, %d and %d left: %s', (owner, personal, company, next) => {
  expect(nextSpeechOwner(owner, personal, company)).toBe(next);
});

test('an empty company is relieved once, and the user hears of it', async () => {
  const account = { id: 12, company: { id: 5 } };
  const bridge = installFakeBridge();
  installFakeServer(({ path }) => ({
    body: { data: { aiCredits: 0, aiSpeechCredits: path.includes('companies') ? 0 : 7 } },
  }));
  setSpeechCreditSelection({ userId: '12', companyId: '5', billingOwner: 'company' });
  const store = createWindowStore({ ...sharedSlices, creditsReducer });
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: account } });
  render(
    <Provider store={store}>
      <Watcher />
    </Provider>,
  );
  await vi.waitFor(() => expect(getSpeechCreditSelection(account).billingOwner).toBe('user'));
  expect(bridge.payloadsOf('showOsNotification')).toHaveLength(1);
  expect(store.getState().snackbarReducer.message).toMatch(/Company Speech credits ran out/);
});

test('an empty balance stays chosen, but can not be chosen', () => {
  const onSelect = vi.fn();
  render(
    <SpeechCreditSourceSelector
      personalCredits={1234567}
      personalLoading={false}
      companyCredits={0}
      companyLoaded
      companyLoading={false}
      companyName="Acme"
      selectedOwner="company"
      onSelect={onSelect}
      pricingDetails="prices"
    />,
  );
  const company = screen.getByRole<HTMLInputElement>('radio', { name: 'Company Speech Credits' });
  expect([company.checked, company.disabled]).toEqual([true, true]);
  expect(screen.getByRole('status').textContent).toBe(
    'Next recording: Company This balance is empty. Add credits or select another source.',
  );
  screen.getByRole('radio', { name: 'My Speech Credits' }).click();
  expect(onSelect).toHaveBeenCalledWith('user');
});
