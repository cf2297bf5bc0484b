// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { PromoProgressWrapper } from '#renderer/dashboard/library/examples/PromoProgressWrapper.tsx';
import { actionTypes } from '#renderer/foundation/actionTypes.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import ReferralsWrapper from './ReferralsWrapper.tsx';

let rows: { id: number; friendEmail: string; status: string; promoCode?: string }[];
let server: ReturnType<typeof installFakeServer>;

beforeEach(() => {
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      observe() {}
      disconnect() {}
    },
  );
  rows = [
    { id: 1, friendEmail: 'bob@example.org', status: 'IN_PROGRESS' },
    { id: 2, friendEmail: 'eve@example.org', status: 'ACCEPTED', promoCode: 'FREE-1' },
  ];
  server = installFakeServer(({ method, body }) => {
    if (method === 'POST') rows.unshift({ id: 3, status: 'PENDING', ...(body as { friendEmail: string }) });
    if (method === 'DELETE') rows.shift();
    return { body: { data: [...rows] }, headers: { 'x-total-count': String(rows.length) } };
  });
});
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

const row = async (email: string) => within((await screen.findByText(email)).closest('li')!);

test('friends are invited, followed and forgotten; a code shows on request', async () => {
  const bridge = installFakeBridge({ writeClipboardText: { ok: true } });
  render(
    <Provider store={configureStore()}>
      <ReferralsWrapper />
    </Provider>,
  );
  expect((await row('bob@example.org')).getByText('In Progress')).toBeTruthy();
  const accepted = await row('eve@example.org');
  expect(accepted.getByText('Valid')).toBeTruthy();
  expect(accepted.queryByRole('button', { name: /Delete/ })).toBeNull();
  expect(accepted.queryByText('FREE-1')).toBeNull();
  fireEvent.click(accepted.getByRole('button', { name: 'Show Promotion Code' }));
  fireEvent.click(accepted.getByText('FREE-1'));
  await waitFor(() => expect(bridge.payloadsOf('writeClipboardText')).toEqual(['FREE-1']));

  const field = screen.getByLabelText("Friend's Email") as HTMLInputElement;
  fireEvent.submit(field.form!);
  expect(screen.getByText('Email is required')).toBeTruthy();
  fireEvent.change(field, { target: { value: 'new@example.org' } });
  fireEvent.submit(field.form!);
  const pending = await row('new@example.org');
  expect(field.value).toBe('');
  fireEvent.click(pending.getByRole('button', { name: 'Delete Referral: new@example.org' }));
  fireEvent.click(await screen.findByRole('button', { name: 'Yes' }));
  await waitFor(() => expect(screen.queryByText('new@example.org')).toBeNull());
  expect(server.paths()).toContain('DELETE /secured/referrals/3');
});

test('a service that goes away is not asked for the next page again and again', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.stubGlobal('IntersectionObserver', function observer(see: (entries: object[]) => void) {
    return { observe: () => setTimeout(see, 0, [{ isIntersecting: true }]), disconnect() {} };
  });
  server = installFakeServer(({ params }) =>
    params?.page === 1 ? { body: { data: rows }, headers: { 'x-total-count': '40' } } : 'ERR_NETWORK',
  );
  render(
    <Provider store={configureStore()}>
      <ReferralsWrapper />
    </Provider>,
  );
  await waitFor(() => expect(server.requests.length).toBeGreaterThan(1));
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(server.requests.length).toBeLessThan(4);
});

test.each([
  [0, '0', '100 more'],
  [100, '1', '100 more'],
  [250, '2', '50 more'],
])('%i accepted examples are %s codes, and %s', (count, codes, more) => {
  const store = configureStore();
  const payload = { data: { data: count } };
  store.dispatch({ type: actionTypes.GET_PROMO_RESOURCE_EXAMPLES_COUNT_SUCCESS, payload });
  const { container } = render(
    <Provider store={store}>
      <PromoProgressWrapper />
    </Provider>,
  );
  expect(container.querySelector('strong')?.textContent).toBe(codes);
  expect(container.textContent).toContain(`${more} until your next promo code`);
});
