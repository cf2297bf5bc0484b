import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createReplacementTelemetry, replacementSourceOf } from './fillInTelemetry.ts';

beforeEach(() => vi.useFakeTimers({ now: 0 }));
afterEach(() => vi.useRealTimers());

const watch = () => {
  const events: unknown[] = [];
  const telemetry = createReplacementTelemetry({ emit: (event, props) => events.push([event, props]) });
  return { telemetry, events };
};
const onScreen = { visible: true, focused: true, minimized: false };

describe('the telemetry of the fill-in window', () => {
  it('follows one window from its request to its end', () => {
    const { telemetry, events } = watch();
    telemetry.requested('inline');
    vi.advanceTimersByTime(200);
    telemetry.arrived();
    telemetry.opened('inline', 2);
    telemetry.shown(onScreen);
    telemetry.shown(onScreen);
    vi.advanceTimersByTime(5000);
    telemetry.closed('submit');
    telemetry.closed('blur');
    expect(events).toEqual([
      ['replacement_window_shown', { source: 'inline', var_count: 2, ...onScreen, request_ms: 200 }],
      [
        'replacement_window_closed',
        { source: 'inline', var_count: 2, how: 'submit', open_ms: 5000, closed_before_check: false },
      ],
    ]);
  });

  it('tells of windows that never came, failed or were replaced', () => {
    const { telemetry, events } = watch();
    telemetry.requested('hotkey');
    vi.advanceTimersByTime(4000);
    telemetry.failed('picker', 'window_unavailable');
    telemetry.opened('picker', 1);
    telemetry.opened('picker', 1);
    expect(events).toEqual([
      [
        'replacement_window_not_opened',
        { source: 'hotkey', reason: 'request_never_arrived', waited_ms: 4000 },
      ],
      ['replacement_window_not_opened', { source: 'picker', reason: 'window_unavailable' }],
      [
        'replacement_window_closed',
        { source: 'picker', var_count: 1, how: 'superseded', open_ms: 0, closed_before_check: true },
      ],
    ]);
  });

  it.each([
    [{ fromInlineTyping: true, quickAccess: true }, 'inline'],
    [{ fromMultipleResourcesWindow: true, quickAccess: true }, 'picker'],
    [{ quickAccess: true }, 'quick_access'],
    [{ previewWindowAccess: true }, 'preview'],
    [{}, 'hotkey'],
  ])('names the source of %j', (request, source) => {
    expect(replacementSourceOf(request)).toBe(source);
  });
});
