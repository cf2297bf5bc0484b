import { afterEach, expect, test, vi } from 'vitest';
import type { Devtools, Params } from './devtools.ts';
import { linkPage, type PageEvents } from './pageLink.ts';

const SESSION = 'session';
const TARGET = 'target';
const WORLD = 7;

afterEach(() => vi.restoreAllMocks());

const openPage = () => {
  const calls: string[] = [];
  let hasCrashed = false;
  const listeners = new Map<string, ((params: Params, session: string) => void)[]>();
  const devtools = {
    call(method: string) {
      calls.push(method);
      const isUnanswered = method === 'Runtime.evaluate' && hasCrashed;
      return isUnanswered ? new Promise<never>(() => {}) : Promise.resolve({});
    },
    on(event: string, listener: (params: Params, session: string) => void) {
      listeners.set(event, [...(listeners.get(event) ?? []), listener]);
      return () => {};
    },
  } as Devtools;
  const events = new Proxy({}, { get: () => () => true }) as PageEvents;
  const page = { session: SESSION, target: TARGET, blank: 'file:///blank' };
  const link = linkPage(devtools, page, { page: '', preload: '', transparent: false }, events);
  const hear = (event: string, params: Params = {}) => {
    hasCrashed ||= event === 'Inspector.targetCrashed';
    for (const listener of listeners.get(event) ?? []) listener(params, SESSION);
  };
  return { link, calls, hear };
};

test('goes nowhere before the preload is in force, though a load was heard of', async () => {
  const { link, calls, hear } = openPage();
  // The last word to the browser: what it tells after that comes after the scripts, too.
  expect(calls.at(-1)).toBe('Page.setLifecycleEventsEnabled');
  const going = link.navigate('file:///page');
  hear('Page.loadEventFired');
  hear('Page.lifecycleEvent', { frameId: TARGET, name: 'commit' });
  await new Promise(setImmediate);
  expect(calls).not.toContain('Page.navigate');
  hear('Page.lifecycleEvent', { frameId: TARGET, name: 'load' });
  await going;
  expect(calls).toContain('Page.navigate');
});

test('says so when a page comes up without its preload', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { hear } = openPage();
  const load = (says: string[]) => {
    hear('Page.frameNavigated', { frame: { id: TARGET, url: 'file:///page' } });
    hear('Runtime.executionContextCreated', {
      context: { id: WORLD, name: 'preload', auxData: { frameId: TARGET } },
    });
    for (const payload of says) hear('Runtime.bindingCalled', { payload, executionContextId: WORLD });
    hear('Page.domContentEventFired');
  };
  load(['{"kind":"theme","dark":false}', 'preloaded']);
  expect(error).not.toHaveBeenCalled();
  load(['{"kind":"theme","dark":false}']);
  expect(error).toHaveBeenCalledOnce();
});

test('a page that has crashed is not asked before it loads anew', async () => {
  const { link, calls, hear } = openPage();
  hear('Runtime.executionContextCreated', {
    context: { id: WORLD, name: 'preload', auxData: { frameId: TARGET } },
  });
  hear('Inspector.targetCrashed');
  link.reload();
  await new Promise(setImmediate);
  expect(calls).toContain('Page.reload');
});
