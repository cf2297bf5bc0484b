import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { expansionSwitches } from '#main/expansionSwitches.ts';
import { connectPages } from '#main/pages.ts';
import type { WatcherToggle } from '#shared/records.ts';
import { watchToggle } from './watchToggle.ts';

const matcher = { setConfig: vi.fn(), disable: vi.fn() };
const setAccountPrefix = vi.fn();
const switched = vi.fn();
const { applyWatchToggle } = watchToggle({ matcher, setAccountPrefix, switched });
const start = { ...expansionSwitches };
let heard: unknown[][];

beforeEach(() => {
  vi.clearAllMocks();
  Object.assign(expansionSwitches, start);
  heard = [];
  connectPages((to, name) => heard.push([to, name]));
});
afterEach(() => vi.unstubAllEnvs());

describe('applyWatchToggle', () => {
  it.each<[string, WatcherToggle['triggersState'], object]>([
    ['nothing else', undefined, { enabled: true, expansionStyle: 'instant', expandOnPunctuation: false }],
    [
      'delimiters and punctuation',
      { inlineExpansionStyle: 'delimiter', inlineExpandOnPunctuation: true },
      { enabled: true, expansionStyle: 'delimiter', expandOnPunctuation: true },
    ],
    [
      'hotkeys instead of typing',
      { activationMode: 'hotkey' },
      { enabled: false, expansionStyle: 'instant', expandOnPunctuation: false },
    ],
  ])('switches the matcher on with %s', (_what, triggersState, config) => {
    applyWatchToggle({ state: true, triggersState });
    expect(matcher.setConfig.mock.calls).toEqual([[config]]);
    expect(expansionSwitches.expansionOn).toBe(true);
    expect(heard).toEqual([
      ['MainWindow', 'relayCreditsRefresh'],
      ['AICommandWindow', 'relayCreditsRefresh'],
    ]);
  });

  it('takes over the prefix and the hotkey switches', () => {
    applyWatchToggle({
      state: true,
      triggersState: { inlinePrefix: null, resourceTrigger: false, aiSpeechTrigger: 'no' as never },
    });
    expect(setAccountPrefix.mock.calls).toEqual([[null]]);
    expect(expansionSwitches).toMatchObject({
      resourceHotkeyEnabled: false,
      speechTriggerEnabled: true,
      aiEnhanceHotkeyEnabled: true,
    });
  });

  it('switches everything but dictation off', () => {
    switched.mockImplementationOnce(() => {
      throw new Error('no');
    });
    applyWatchToggle({ state: true });
    applyWatchToggle({ state: false });
    expect(matcher.disable).toHaveBeenCalledTimes(1);
    expect(expansionSwitches).toMatchObject({
      expansionOn: false,
      resourceHotkeyEnabled: false,
      previewHotkeyEnabled: false,
      aiEnhanceHotkeyEnabled: false,
      speechTriggerEnabled: true,
    });
  });

  it('stays on in test mode unless it is forced off', () => {
    vi.stubEnv('ZQ_TEST_MODE', '1');
    applyWatchToggle({ state: true });
    applyWatchToggle({ state: false });
    expect(matcher.disable).not.toHaveBeenCalled();
    applyWatchToggle({ state: false, force: true });
    expect(matcher.disable).toHaveBeenCalled();
  });
});
