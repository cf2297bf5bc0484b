import { EventEmitter } from 'node:events';
import { createContext, runInContext } from 'node:vm';
import { describe, expect, it, vi } from 'vitest';
import type { WindowBridge } from '#shared/windowBridge.ts';
import { connectBridge } from './connectBridge.ts';
import { publishBridge } from './publishBridge.ts';

interface Loose {
  [operation: string]: (name: string, value?: unknown) => unknown;
}

/** A page with its bridge; `answers` is what the main process says to synchronous questions. */
const openPage = (
  answers: Record<string, unknown> = {},
  { env = {}, version = '1.2.3' }: { env?: Record<string, string>; version?: string } = {},
) => {
  const notices = new EventEmitter();
  const sent = vi.fn();
  const transport = {
    send: sent,
    sendSync: vi.fn((name: string) => {
      if (!(name in answers)) throw new Error('the main process is busy');
      return answers[name];
    }),
    invoke: vi.fn(async (name: string) => `answer to ${name}`),
    on: (name: string, listener: (event: unknown, payload: unknown) => void) => notices.on(name, listener),
    removeListener: (name: string, listener: (event: unknown, payload: unknown) => void) =>
      notices.removeListener(name, listener),
  };
  const parts = connectBridge(transport, { platform: 'linux', arch: 'x64', env }, version);
  // The shell evaluates the function's text in the page, where nothing else of this program exists.
  const page = createContext({ parts });
  runInContext(`(${publishBridge.toString()})(parts)`, page);
  const bridge = runInContext('tandrivel', page) as WindowBridge;
  const notice = (name: string, payload?: unknown) => notices.emit(name, { sender: 'secret' }, payload);
  return { bridge, api: bridge.api as unknown as Loose, transport, notice };
};

describe('facts of the bridge', () => {
  it('come from the build and the main process', () => {
    const { bridge } = openPage({
      readDeviceIdentity: { id: 'id-1', name: 7 },
      readApiServer: 'http://127.0.0.1:4100',
    });
    expect(bridge).toMatchObject({
      platform: 'linux',
      arch: 'x64',
      isMacOs: false,
      appVersion: '1.2.3',
      deviceId: 'id-1',
      deviceName: '',
      apiServer: 'http://127.0.0.1:4100',
    });
  });

  it('fall back when nothing answers', () => {
    expect(openPage({}, { version: '' }).bridge).toMatchObject({
      appVersion: 'unknown',
      deviceId: '',
      deviceName: '',
      apiServer: '',
    });
    expect(openPage({ getAppVersion: '9' }, { version: '' }).bridge.appVersion).toBe('9');
  });

  it.each([
    [{}, false],
    [{ ZQ_TEST_MODE: '1' }, true],
    [{ ZQ_TEST_MODE: '1', ZQ_TEST_TELEMETRY: '1' }, false],
  ])('with %o mute telemetry: %s', (env, muted) => {
    expect(openPage({}, { env }).bridge.telemetryMutedForTests).toBe(muted);
  });

  it('cannot be changed by the page', () => {
    const { bridge } = openPage();
    expect(Object.isFrozen(bridge) && Object.isFrozen(bridge.api)).toBe(true);
  });
});

describe('messages', () => {
  it('pass only under names of their own catalogue', async () => {
    const { api, transport } = openPage({ isTestModeSync: true, getAppVersion: '1' });
    transport.sendSync.mockClear();

    api.send?.('noteFirstFrame');
    api.send?.('getSystemTheme');
    api.send?.('constructor');
    expect(transport.send.mock.calls).toEqual([['noteFirstFrame', undefined]]);

    expect(api.sendSync?.('isTestModeSync')).toBe(true);
    expect(api.sendSync?.('getAppVersion')).toBeUndefined();
    expect(transport.sendSync).toHaveBeenCalledTimes(1);

    expect(await api.invoke?.('getSystemTheme')).toBe('answer to getSystemTheme');
    expect(await api.invoke?.('noteFirstFrame')).toBeUndefined();
    expect(transport.invoke).toHaveBeenCalledTimes(1);

    expect(api.receive?.('noteFirstFrame', vi.fn())).toBeUndefined();
    expect(() => api.removeAll?.('anything')).not.toThrow();
  });

  it('reach listeners with their payload alone, until these are removed', () => {
    const { api, notice } = openPage();
    const [first, second, third] = [vi.fn(), vi.fn(), vi.fn()];
    const end = api.receive?.('previewWindowReset', first) as () => void;
    api.receive?.('previewWindowReset', second);
    api.receiveOnce?.('previewWindowReset', third);

    notice('previewWindowReset', 'payload');
    expect(first.mock.calls).toEqual([['payload']]);

    api.removeListener?.('previewWindowReset', first);
    notice('previewWindowReset');
    expect([first, second, third].map((one) => one.mock.calls.length)).toEqual([1, 2, 1]);

    end();
    api.removeAll?.('previewWindowReset');
    notice('previewWindowReset');
    expect(second).toHaveBeenCalledTimes(2);
  });

  it('keep a snippet that was asked for until the page listens', () => {
    const { api, notice } = openPage();
    const [first, second] = [vi.fn(), vi.fn()];
    notice('ExecuteResourceRequest', 'sig');
    api.receive?.('ExecuteResourceRequest', first);
    api.receive?.('ExecuteResourceRequest', second);
    notice('ExecuteResourceRequest', 'bye');
    expect(first.mock.calls).toEqual([['sig'], ['bye']]);
    expect(second.mock.calls).toEqual([['bye']]);
  });

  it('end one subscription of a callback that has two', () => {
    const { api, notice } = openPage();
    const heard = vi.fn();
    const end = api.receive?.('expandSoundCue', heard) as () => void;
    api.receive?.('expandSoundCue', heard);
    end();
    notice('expandSoundCue');
    expect(heard).toHaveBeenCalledTimes(1);
  });
});
