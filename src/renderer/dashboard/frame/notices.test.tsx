// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createTurns } from '#renderer/ui/turns.ts';
import { setSnackbarMessage } from '../../foundation/actions/setSnackbarMessage.ts';
import { actionTypes } from '../../foundation/actionTypes.ts';
import { installFakeBridge } from '../../foundation/testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '../../foundation/testing/fakeServer.ts';
import { AskForConsent } from '../account/consent/AskForConsent.tsx';
import { configureStore } from '../data/stores.ts';
import { ElevatedTarget } from '../expansion/notices/ElevatedTarget.tsx';
import { EmailConfirmBanner } from './EmailConfirmBanner.tsx';
import { HeaderTools } from './HeaderTools.tsx';
import { PreviewWindow } from './previewWindow.ts';
import { QuickAccessButton } from './QuickAccessButton.tsx';
import { PostponedUpdate, UpdateBanner } from './update/UpdateNotices.tsx';
import { DownloadedUpdate } from './update/useDownloadedUpdate.ts';

const account = { id: 7, email: 'ada@example.org', roles: ['ROLE_USER'] };

let store: ReturnType<typeof configureStore>;
let bridge: ReturnType<typeof installFakeBridge>;
let server: ReturnType<typeof installFakeServer>;
let answers: Record<string, FakeAnswer>;

const show = (children: ReactNode, user: object = account) => {
  store.dispatch({ type: actionTypes.GET_USER_SUCCESS, payload: { data: user } });
  return render(<Provider store={store}>{children}</Provider>);
};
const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }));
const message = () => store.getState().snackbarReducer.message;

beforeEach(() => {
  localStorage.clear();
  store = configureStore();
  bridge = installFakeBridge();
  answers = {};
  server = installFakeServer(({ path }) => answers[path] ?? { body: { data: {} } });
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

describe('dialogs that open by themselves', () => {
  test('come one after the other; who is shown stays', async () => {
    const turns = createTurns(['consent', 'tutorial', 'elevatedTarget'], { shownStays: true });
    const leave = turns.wait('elevatedTarget');
    const answer = turns.wait('consent');
    expect(turns.holder()).toBe('elevatedTarget');
    leave();
    await Promise.resolve();
    expect(turns.holder()).toBe('consent');
    // The answer lets the next one in, who has not waited yet and still comes first.
    turns.wait('elevatedTarget');
    answer();
    const finish = turns.wait('tutorial');
    await Promise.resolve();
    expect(turns.holder()).toBe('tutorial');
    finish();
    await Promise.resolve();
    expect(turns.holder()).toBe('elevatedTarget');
  });

  test('wait for each other and for the user’s own on the screen too', async () => {
    show(
      <>
        <AskForConsent />
        <ElevatedTarget />
      </>,
    );
    const dialogs = () => screen.queryAllByRole('dialog').map(({ textContent }) => textContent!.slice(0, 15));
    act(() => bridge.emit('ElevatedTargetNotice', { via: 'typing', notify: false }));
    expect(dialogs()).toEqual(['Help us improve']);
    const userOpens = (opened: boolean) =>
      act(() => void store.dispatch({ type: actionTypes.TOGGLE_GLOBAL_MODAL, payload: { opened } }));
    // Perhaps from within the question.
    userOpens(true);
    expect(dialogs()).toEqual(['Help us improve']);
    press('Allow analytics');
    await waitFor(() => expect(dialogs()).toEqual([]));
    userOpens(false);
    await waitFor(() => expect(dialogs()).toHaveLength(1));
    expect(dialogs()).not.toEqual(['Help us improve']);
  });
});

describe('the question about usage data', () => {
  test.each([
    ['Allow analytics', 'granted', null],
    ['No thanks', 'denied', 'true'],
  ])('%s is stored here and with the account, once', async (button, decision, optOut) => {
    show(<AskForConsent />);
    const [first] = screen.getAllByRole('button', { name: button });
    fireEvent.click(first!);
    fireEvent.click(first!);
    await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
    expect(localStorage.getItem('telemetryConsent')).toBe(decision);
    expect(localStorage.getItem('telemetryOptOut')).toBe(optOut);
    expect(server.requests).toMatchObject([
      { method: 'PATCH', path: '/secured/users/7', body: { telemetryConsent: decision } },
    ]);
  });

  test('is not asked of who has answered, nor where nothing can be sent', () => {
    show(<AskForConsent />, { ...account, telemetryConsent: 'denied' });
    expect(screen.queryByRole('dialog')).toBeNull();
    cleanup();
    installFakeBridge({}, { telemetryMutedForTests: true });
    show(<AskForConsent />);
    expect(screen.queryByRole('dialog')).toBeNull();
  });
});

describe('the address that waits for its confirmation', () => {
  const waiting = { ...account, isActive: false };

  test('can be sent the mail again, and the banner says what came of it', async () => {
    show(<EmailConfirmBanner />, waiting);
    answers['/secured/users/resend-activate-account'] = { body: { data: { sent: false } } };
    press('Resend email');
    await waitFor(() => expect(message()).toContain('Please try again in a minute'));
    expect(store.getState().snackbarReducer.type).toBe('warning');
    answers['/secured/users/resend-activate-account'] = { body: { data: { sent: true } } };
    press('Resend email');
    await screen.findByRole('button', { name: 'Email sent' });
    press('Email sent');
    expect(server.requests).toHaveLength(2);
  });

  test('is asked for anew, by a press or when the user comes back', async () => {
    show(<EmailConfirmBanner />, waiting);
    answers['/secured/users/7'] = { body: { data: waiting } };
    press("I've confirmed");
    await waitFor(() => expect(message()).toContain('Not confirmed yet'));
    answers['/secured/users/7'] = { status: 500 };
    press("I've confirmed");
    await waitFor(() => expect(message()).toContain('Could not check right now'));
    answers['/secured/users/7'] = { body: { data: { ...account, isActive: true } } };
    fireEvent.focus(window);
    fireEvent.focus(window);
    await waitFor(() => expect(screen.queryByRole('status')).toBeNull());
    expect(server.requests).toHaveLength(3);
  });

  test('is none when the account says nothing about it', () => {
    show(<EmailConfirmBanner />);
    expect(screen.queryByRole('status')).toBeNull();
  });
});

const Notices = () => (
  <DownloadedUpdate>
    <PostponedUpdate />
    <UpdateBanner />
  </DownloadedUpdate>
);

describe('a downloaded update', () => {
  const arrive = () => act(() => bridge.emit('UpdateAvailableNotice', { version: '2.0.0' }));

  test('is announced once, and installed only by a press', async () => {
    const shown = vi.fn();
    vi.stubGlobal('Notification', Object.assign(shown, { permission: 'granted' }));
    show(<Notices />);
    arrive();
    arrive();
    expect(shown).toHaveBeenCalledTimes(1);
    expect(screen.getByText('Version 2.0.0 is ready')).toBeTruthy();
    expect(bridge.names()).not.toContain('installUpdateNow');

    bridge.answers.installUpdateNow = false;
    press('Restart & Install');
    await waitFor(() => expect(message()).toContain('could not be installed'));
    bridge.answers.installUpdateNow = true;
    press('Restart & Install');
    await screen.findByRole('button', { name: 'Installing…' });

    // The program says it again once the installation has failed after all.
    store.dispatch(setSnackbarMessage('', 'info'));
    arrive();
    expect(message()).toContain('could not be installed');
    press('Restart & Install');
  });

  test('can be put off for a day, and then waits in the header', () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    show(<Notices />);
    arrive();
    press('Remind me tomorrow');
    const inBanner = () => screen.queryByRole('status') !== null;
    vi.advanceTimersByTime(23 * 3_600_000);
    arrive();
    expect(inBanner()).toBe(false);
    expect(screen.getByRole('button', { name: 'Restart & Install' })).toBeTruthy();
    vi.advanceTimersByTime(3_600_000);
    arrive();
    expect(inBanner()).toBe(true);
  });
});

test('the header follows the other windows', async () => {
  bridge.answers.getSpeechLinkStatus = 'connecting';
  const controls = (
    <PreviewWindow>
      <QuickAccessButton />
      <HeaderTools />
    </PreviewWindow>
  );
  show(controls, { ...account, appSettings: { whisperEnabled: true } });
  await screen.findByRole('img', { name: 'DU Ruvavo: Connecting…' });
  press('Quick Access');
  expect(bridge.payloadsOf('toggleQuickAccessWindow')).toEqual([{ state: true }]);
  act(() => {
    bridge.emit('quickAccessVisibility', { opened: true });
    bridge.emit('speechLinkStatusChanged', 'connected');
  });
  press('Quick Access');
  expect(bridge.payloadsOf('toggleQuickAccessWindow').at(-1)).toEqual({ state: false });
  expect(screen.getByRole('img', { name: 'DU Ruvavo: Connected' })).toBeTruthy();
});
