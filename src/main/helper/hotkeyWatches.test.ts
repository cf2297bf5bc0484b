import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createHotkeyWatches } from './hotkeyWatches.ts';
import { fakeNativeHelper } from './nativeHelper.fake.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const watch = (platform: NodeJS.Platform = 'linux') => {
  const helper = fakeNativeHelper();
  const refused = vi.fn();
  return { helper, refused, watches: createHotkeyWatches({ platform, helper, refused }) };
};

it('hands each new helper the chords that are still wanted', () => {
  const { helper, watches } = watch();
  helper.running = false;
  const press = vi.fn();
  expect(watches.arm('resource', 'Ctrl + K', vi.fn(), true)).toBe(true);
  watches.arm('resource', 'Ctrl + Shift + Space', press, true);
  watches.arm('preview', 'Alt+P', vi.fn(), true);
  watches.unwatch('preview');
  helper.running = true;
  helper.says('ready');
  expect(helper.commands).toEqual(['watch resource Ctrl+Shift+Space']);
  helper.says('hotkey-down', { id: 'resource' });
  helper.says('hotkey-down', { id: 'preview' });
  expect(press).toHaveBeenCalledTimes(1);
  expect(watch('win32').watches.arm('resource', 'Ctrl+K', press, false)).toBe(false);
});

it('warns of what nobody can hear: at once when the helper refuses, later when there is none', () => {
  const { helper, refused, watches } = watch();
  watches.arm('aicommand:7', 'Hyper+K', vi.fn(), true);
  helper.says('hotkey-watch-unsupported', { id: 'aicommand:7', chord: 'Hyper+K' });
  expect(refused.mock.calls).toEqual([['aiCommand', 'Hyper+K']]);

  refused.mockClear();
  watches.arm('quickAccess', 'Alt+Q', vi.fn(), false);
  watches.arm('suggest:tab', 'Tab', vi.fn(), false);
  vi.advanceTimersByTime(20_000);
  expect(refused).not.toHaveBeenCalled();
  helper.running = false;
  watches.arm('preview', 'Alt+P', vi.fn(), true);
  watches.arm('resource', 'Alt+R', vi.fn(), false);
  vi.advanceTimersByTime(20_000);
  expect(refused.mock.calls).toEqual([
    ['quickAccess', 'Alt+Q'],
    ['resource', 'Alt+R'],
  ]);
});
