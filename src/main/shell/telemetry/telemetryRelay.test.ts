import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { connectPages } from '#main/pages.ts';
import { closeTelemetry, emitQueuedTelemetry, openTelemetry } from './telemetryRelay.ts';

interface Event {
  event: string;
  props: { n?: number; queuedMs?: number };
}

let sent: Event[];
let disconnect: () => void;

beforeEach(() => {
  vi.useFakeTimers({ now: 1000 });
  sent = [];
  disconnect = connectPages((_to, _name, payload) => sent.push(payload as Event));
});
afterEach(() => {
  openTelemetry({ isLoading: () => false });
  closeTelemetry();
  disconnect();
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

describe('emitQueuedTelemetry', () => {
  it('keeps the newest fifty events until the page listens, then sends them in order', () => {
    for (let n = 0; n < 60; n += 1) emitQueuedTelemetry('typed', { n });
    vi.setSystemTime(1500);
    expect(sent).toEqual([]);
    openTelemetry({ isLoading: () => false });
    expect(sent.map(({ props }) => props.n)).toEqual(Array.from({ length: 50 }, (_, i) => i + 10));
    expect(sent[0]?.props.queuedMs).toBe(500);

    emitQueuedTelemetry('later');
    expect(sent.at(-1)).toEqual({ event: 'later', props: {} });
  });

  it('waits again while the page loads anew', () => {
    let loading = true;
    openTelemetry({ isLoading: () => loading });
    emitQueuedTelemetry('first');
    expect(sent).toEqual([]);
    loading = false;
    emitQueuedTelemetry('second');
    closeTelemetry();
    emitQueuedTelemetry('third');
    expect(sent.map(({ event }) => event)).toEqual(['first', 'second']);
  });

  it('is mute in test mode unless asked for', () => {
    openTelemetry({ isLoading: () => false });
    vi.stubEnv('ZQ_TEST_MODE', '1');
    emitQueuedTelemetry('muted');
    vi.stubEnv('ZQ_TEST_TELEMETRY', '1');
    emitQueuedTelemetry('heard');
    expect(sent.map(({ event }) => event)).toEqual(['heard']);
  });
});
