import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { expansionSwitches } from '#main/expansionSwitches.ts';
import { matcherRig } from '#main/matcher/matcherRig.fake.ts';
import { joinOffReminder } from './joinOffReminder.ts';

vi.mock('electron', () => ({ app: {}, Notification: {} }));

const SETTINGS = { how: 'instant', punctuation: false, hotkey: null } as const;
const settings = (on: boolean) => ({
  ...SETTINGS,
  on,
  quietFrom: 0,
  quietUntil: 0,
  snoozedUntil: 0,
  notified: [],
});

beforeEach(() => {
  vi.useFakeTimers();
  expansionSwitches.expansionOn = false;
});
afterEach(() => {
  vi.useRealTimers();
});

const open = (enabled: boolean) => {
  const shown: string[] = [];
  const offStates: boolean[] = [];
  const program = {
    windows: { live: () => undefined } as never,
    openDashboard() {},
    showSwitchedOff: (off: boolean) => offStates.push(off),
  };
  const area = joinOffReminder(program, () => rig.matcher, {
    notice: { show: (reason) => shown.push(reason), hide: () => shown.push('hidden') },
    attention: { draw() {}, stop() {} },
  });
  const rig = matcherRig({ snippets: [';sig'], config: { enabled }, deps: { offReminder: area.hooks } });
  const configure = (on: boolean) => area.requests.configureOffReminder(settings(on));
  return { rig, area, shown, offStates, configure };
};

test('switched off, a typed trigger is noticed and nothing expands', async () => {
  const { rig, shown, configure } = open(false);
  rig.type(';sig ');
  expect(configure(true)).toBe(true);
  rig.type(';sig');
  await rig.settle();
  expect(rig.expansions).toEqual([]);
  expect(rig.named('OffReminderTyped')).toEqual([{ notified: true, at: expect.any(Number) }]);
  expect(shown).toEqual(['typed']);
  expect(configure(false)).toBe(false);
  expect(rig.matcher.getDiagnostics().started).toBe(false);
  rig.close();
});

test('switched on, the same keys expand, and the notice goes', async () => {
  const { rig, area, shown, offStates, configure } = open(false);
  configure(true);
  expansionSwitches.expansionOn = true;
  rig.matcher.setConfig({ enabled: true, expansionStyle: 'instant', expandOnPunctuation: false });
  area.switched({ state: true });
  expect(configure(true)).toBe(false);
  rig.type(';sig');
  await rig.settle();
  expect(rig.expansions).toHaveLength(1);
  expect(shown).toEqual(['hidden']);
  expect(offStates).toEqual([true, false]);

  expansionSwitches.expansionOn = false;
  rig.matcher.disable();
  area.switched({ state: false });
  rig.type(';sig');
  await rig.settle();
  expect(rig.expansions).toHaveLength(1);
  expect(shown).toEqual(['hidden', 'typed']);
  rig.close();
});

test('a program that has armed itself at the start keeps its keys', async () => {
  const { rig, configure } = open(true);
  expect(configure(true)).toBe(false);
  rig.type(';sig');
  await rig.settle();
  expect(rig.expansions).toHaveLength(1);
  rig.close();
});
