import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createMacLaunchA11y, type MacLaunchNeeds } from './macLaunchA11y.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** What the gate sees, and the order of what it does. */
const open = (facts: { trust?: unknown; wants?: boolean; declined?: boolean; explains?: boolean } = {}) => {
  const now = {
    trust: true as unknown,
    wants: true,
    declined: false,
    explains: true,
    later: true,
    user: 7 as number | null,
    on: false,
    modal: false,
    ...facts,
  };
  const done: string[] = [];
  const claims = { denial: false, unreadable: false };
  const claim = (report: keyof typeof claims) => {
    const isFirst = !claims[report];
    claims[report] = true;
    return isFirst;
  };
  const needs: MacLaunchNeeds = {
    async readTrust() {
      if (now.trust === 'fails') throw new Error('gone');
      return now.trust;
    },
    readHook: async () => undefined,
    userId: () => now.user,
    wantsOn: () => now.wants,
    watching: () => now.on,
    start() {
      now.on = true;
      done.push('start');
    },
    a11yModalOpen: () => now.modal,
    explain() {
      if (now.explains) done.push('explain');
      return now.explains;
    },
    laterExplanationAllowed: () => now.later,
    declined: () => now.declined,
    resolveGate: () => done.push('resolve'),
    claimDenial: () => claim('denial'),
    rearmDenial: () => {
      claims.denial = false;
    },
    claimUnreadable: () => claim('unreadable'),
    track: (event) => done.push(event),
  };
  const gate = createMacLaunchA11y(needs);
  const take = () => done.splice(0);
  const check = async () => {
    const result = gate.check();
    await vi.advanceTimersByTimeAsync(1200);
    return [await result, ...take()];
  };
  return { now, gate, check, take };
};

test.each([
  [{}, ['started', 'resolve', 'start']],
  [{ wants: false }, ['granted', 'resolve']],
  [{ declined: true }, ['granted', 'resolve']],
  [{ trust: false }, ['denied', 'explain', 'accessibility_denied']],
  [{ trust: false, declined: true }, ['denied', 'resolve', 'accessibility_denied']],
  [{ trust: null }, ['unknown', 'accessibility_unreadable', 'resolve']],
  [{ trust: 'fails' }, ['unknown', 'accessibility_unreadable', 'resolve']],
])('a start with %j', async (facts, outcome) => {
  const { check, now } = open(facts);
  expect(await check()).toEqual(outcome);
  now.user = null;
  expect(await check()).toEqual(['stale']);
});

test('each report comes once, a denial again after a grant; a later one explains only where it may', async () => {
  const { now, check } = open({ trust: false });
  await check();
  now.later = false;
  expect(await check()).toEqual(['denied', 'resolve']);
  now.trust = true;
  expect(await check()).toEqual(['started', 'resolve', 'start', 'accessibility_wait_resolved']);
  now.trust = false;
  expect(await check()).toEqual(['denied', 'resolve', 'accessibility_denied']);
});

test('it waits for the grant, and looks at the keyboard hook afterwards', async () => {
  const { now, gate, check, take } = open({ trust: false, explains: false });
  expect(gate.pollRead(true)).toBeNull();
  await check();
  expect([gate.pollRead(false), gate.pollRead('yes')]).toEqual([null, null]);
  now.modal = true;
  expect(gate.pollRead(true)).toBeNull();
  now.modal = false;
  expect(gate.pollRead(true)).toBe('started');
  expect(take()).toEqual(['resolve', 'start', 'accessibility_wait_resolved']);
  await vi.advanceTimersByTimeAsync(4000);
  expect(take()).toEqual(['accessibility_resume_hook']);
});

test('a permission that could not be read is settled by the first answer, also by a no', async () => {
  const { gate, check, take } = open({ trust: null, explains: false });
  await check();
  expect(gate.pollRead(false)).toBe('denied');
  await vi.advanceTimersByTimeAsync(0);
  expect(take()).toEqual(['resolve', 'accessibility_wait_resolved', 'accessibility_denied']);
  expect(gate.state().waiting?.kind).toBe('denied');
});

test('the open dialog carries on by itself', async () => {
  const { now, check } = open();
  now.modal = true;
  expect(await check()).toEqual(['modal']);
});

test('whoever works the switch meanwhile has the last word', async () => {
  const { gate, take } = open({ trust: null });
  const [first, second] = [gate.check(), gate.check()];
  await vi.advanceTimersByTimeAsync(500);
  gate.cancel();
  await vi.advanceTimersByTimeAsync(1000);
  expect([await first, await second, take()]).toEqual(['stale', 'stale', ['resolve']]);
  gate.technicalStop();
  gate.dispose();
  expect([await gate.check(), gate.pollRead(true), take()]).toEqual(['stale', null, []]);
});
