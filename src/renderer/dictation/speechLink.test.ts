// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createSpeechLink, type SpeechLink } from './speechLink.ts';
import { fakeSockets } from './testing/fakeSockets.ts';

const tokenOf = (id: number, lifeSec = 3600) =>
  `h.${btoa(JSON.stringify({ id, exp: Date.now() / 1000 + lifeSec }))}.s`;

let token: string | null;
let renewed: string | null | Error;
let wire: ReturnType<typeof fakeSockets>;
let link: SpeechLink;
let reports: string[];
let renewals: number;
const lost = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  token = tokenOf(7);
  renewed = new Error('not asked');
  renewals = 0;
  wire = fakeSockets();
  reports = [];
  link = createSpeechLink({
    openSocket: wire.open,
    address: () => 'ws://server/whisper',
    readToken: () => token,
    async renewToken() {
      renewals += 1;
      if (renewed instanceof Error) throw renewed;
      token = renewed ?? token;
      return renewed;
    },
    onStatus: () => {},
    report: (status) => reports.push(status),
    onOpen: () => {},
    onMessage: () => {},
    onLost: lost,
    log: () => {},
  });
});
afterEach(() => {
  link.stop();
  vi.useRealTimers();
});

const after = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const count = () => wire.sockets.length;

test('a line that breaks again and again is tried less and less often', async () => {
  link.connectSpeechSocket();
  for (const waitMs of [0, 2000, 5000, 5000]) {
    wire.last().open();
    const before = count();
    wire.last().drop();
    if (waitMs) await after(waitMs - 1);
    expect(count()).toBe(before);
    await after(1);
    expect(count()).toBe(before + 1);
  }
  // A clean end, or a long life, makes good for it.
  wire.last().open();
  wire.last().drop(1000, '', true);
  await after(1);
  wire.last().open();
  await after(30_001);
  wire.last().drop();
  const before = count();
  await after(1);
  expect(count()).toBe(before + 1);
  wire.last().drop(1008);
  await after(4999);
  expect(count()).toBe(before + 1);
  await after(1);
  expect(count()).toBe(before + 2);
});

test('where no socket ever opens, the token is renewed once and not each time', async () => {
  renewed = tokenOf(7, 7200);
  link.startWatchdog();
  for (let tries = 0; tries < 10; tries += 1) {
    wire.last().drop(1006);
    await after(8000);
  }
  expect(count()).toBeGreaterThan(8);
  expect(renewals).toBe(1);
});

test('a session that another program took over is left there until the user comes back', async () => {
  link.startWatchdog();
  wire.last().open();
  wire.last().drop(4001);
  await after(60_000);
  link.connectForPress();
  expect(count()).toBe(1);
  link.connectAfterSignIn();
  expect(count()).toBe(2);
  wire.last().open();
  wire.last().drop(1000, 'session_replaced');
  token = tokenOf(7, 7200);
  await after(2000);
  expect(count()).toBe(3);
});

test('the main process hears of a break only when it lasts', async () => {
  link.connectSpeechSocket();
  wire.last().open();
  wire.last().drop();
  await after(500);
  wire.last().open();
  await after(5000);
  expect(reports).toEqual(['connecting', 'connected', 'connected']);
  wire.last().drop();
  await after(1500);
  expect(reports.slice(3)).toEqual(['disconnected']);
  await after(1000);
  wire.last().open();
  token = null;
  wire.last().drop();
  link.connectSpeechSocket();
  // Signed out: that is no moment's break.
  expect(reports.slice(4)).toEqual(['connecting', 'connected', 'disconnected']);
});

test('a line belongs to one user: it ends with the sign-out and with another sign-in', async () => {
  link.startWatchdog();
  wire.last().open();
  token = tokenOf(8);
  await after(2000);
  expect(wire.sockets[0]!.closedWith).toEqual([4005, 'identity_changed']);
  await after(1);
  wire.last().open();
  token = null;
  await after(2000);
  expect(wire.last().closedWith).toEqual([4005, 'logged_out']);
  await after(30_000);
  expect(count()).toBe(2);
});

test('a deaf line is replaced, one that answers is kept', async () => {
  link.startWatchdog();
  const first = wire.last();
  first.answer = ({ type }) => (type === 'ping' ? { type: 'pong' } : undefined);
  first.open();
  await after(120_000);
  expect(first.closedWith).toBeNull();
  first.answer = () => undefined;
  await after(36_000);
  expect(first.closedWith).toEqual([4000, 'stale_inbound']);

  await after(1);
  await after(22_000);
  expect(wire.sockets[1]!.closedWith).toEqual([4002, 'connecting_timeout']);
});

test('after a sleep the line is asked at once whether it still stands', async () => {
  link.startWatchdog();
  const socket = wire.last();
  socket.open();
  await after(2000);
  expect(socket.types()).toEqual([]);
  vi.setSystemTime(Date.now() + 600_000);
  await after(2000);
  expect(socket.types()).toContain('ping');
});

test('a token that has run out is renewed first; what the server refuses for good is not tried again', async () => {
  token = tokenOf(7, -1);
  renewed = tokenOf(7);
  link.startWatchdog();
  await after(0);
  expect(wire.last().token).toBe(renewed);

  // Refused at the door, though it looks good: this computer's clock may be wrong.
  renewed = null;
  wire.last().drop();
  await after(60_000);
  expect([count(), renewals]).toEqual([1, 2]);
  token = tokenOf(7, 9999);
  await after(2000);
  expect(count()).toBe(2);
});

test('what a replaced socket still says is not heard', async () => {
  link.connectSpeechSocket();
  const old = wire.last();
  old.open();
  old.close();
  await after(1);
  wire.last().open();
  lost.mockClear();
  old.drop();
  expect(lost).not.toHaveBeenCalled();
  expect(link.isOpen()).toBe(true);
});
