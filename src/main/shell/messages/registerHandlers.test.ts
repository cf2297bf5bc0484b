import { describe, expect, it, vi } from 'vitest';
import type { AllHandlers, Sender } from '#main/handlers.ts';
import { registerHandlers } from './registerHandlers.ts';

const open = (handlers: Record<string, Record<string, unknown>>, { testMode = false } = {}) => {
  const doors = new Map<string, (event: object, payload?: unknown) => unknown>();
  const ipc = {
    handle: (name: string, door: never) => doors.set(`ask ${name}`, door),
    on: (name: string, door: never) => doors.set(`tell ${name}`, door),
  };
  registerHandlers(
    ipc as never,
    { requests: {}, sends: {}, syncs: {}, ...handlers } as unknown as AllHandlers,
    { senderOf: (event) => (event as unknown as { from: Sender | null }).from, testMode },
  );
  return (name: string, window: string | null, payload?: unknown) => {
    const event = { from: window && { window }, returnValue: 'none yet' as unknown };
    return { answer: doors.get(name)?.(event, payload), event };
  };
};

describe('registerHandlers', () => {
  it('answers requests, and rejects only when the handler throws', async () => {
    const say = open({
      requests: {
        readOsRelease: (payload: unknown, sender: Sender) => [payload, sender.window],
        clearResourceCache: () => {
          throw new Error('the file is locked');
        },
      },
    });
    expect(await say('ask readOsRelease', 'MainWindow', 1).answer).toEqual([1, 'MainWindow']);
    await expect(say('ask clearResourceCache', 'MainWindow').answer).rejects.toThrow('the file is locked');
  });

  it.each([
    ['an unknown page', 'readOsRelease', null, undefined, true, false],
    ['a self-test outside test mode', 'testEngineStatus', 'MainWindow', undefined, false, false],
    ['a self-test from the dashboard', 'testEngineStatus', 'MainWindow', undefined, true, true],
    ['a self-test from another window', 'testEngineStatus', 'AICommandWindow', undefined, true, false],
    ['a plain transcript', 'pasteDictationTranscript', 'AICommandWindow', 'hello', false, true],
    ["a lesson's transcript", 'pasteDictationTranscript', 'WhisperOverlayWindow', { text: '' }, false, true],
    [
      "a false lesson's transcript",
      'pasteDictationTranscript',
      'AICommandWindow',
      { text: '' },
      false,
      false,
    ],
  ])('for %s: %s', async (_who, name, window, payload, testMode, runs) => {
    const handler = vi.fn();
    await open({ requests: { [name]: handler } }, { testMode })(`ask ${name}`, window, payload).answer;
    expect(handler).toHaveBeenCalledTimes(runs ? 1 : 0);
  });

  it('takes telemetry readiness from the dashboard alone, and survives a failing handler', () => {
    const handler = vi.fn(() => {
      throw new Error('no');
    });
    const say = open({ sends: { markTelemetryReady: handler } });
    say('tell markTelemetryReady', 'AICommandWindow');
    say('tell markTelemetryReady', 'MainWindow');
    expect(handler).toHaveBeenCalledTimes(1);
  });

  it('always answers a page that stands still', () => {
    const say = open({
      syncs: {
        getAppVersion: () => '1.0',
        isTestModeSync: () => {
          throw new Error('no');
        },
      },
    });
    expect(say('tell getAppVersion', 'MainWindow').event.returnValue).toBe('1.0');
    expect(say('tell getAppVersion', null).event.returnValue).toBeNull();
    expect(say('tell isTestModeSync', 'MainWindow').event.returnValue).toBeNull();
  });
});
