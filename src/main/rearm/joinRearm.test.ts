import { expect, test, vi } from 'vitest';
import type { SessionProfile } from '#shared/records.ts';
import { joinRearm } from './joinRearm.ts';

const ADA = { id: 7, fullName: 'Ada', aiCommands: [], credits: { aiCredits: 3 }, accessToken: 'secret' };
const ON = { state: true, hotkey: 'Alt+X', triggersState: { inlineExpansionStyle: 'delimiter' as const } };
const FLAGS = { suggestions: false } as never;

const program = (stored = new Map<string, unknown>(), account: object = ADA) => {
  const setMatcherConfig = vi.fn();
  const init = vi.fn();
  const rearm = joinRearm({
    settings: {
      get: <T>(key: string) => stored.get(key) as T,
      set: (key, value) => void stored.set(key, value),
    },
    userDataFolder: '/data',
    profile: () => account as SessionProfile,
    suggestionFlags: () => FLAGS,
    cache: { getCurrentUserId: () => 7, init, hasAny: () => true },
    setMatcherConfig,
  });
  const dashboard = { profile: vi.fn(), suggestions: vi.fn(), toggle: vi.fn() };
  const start = () => {
    rearm.arm();
    return rearm.goOn(dashboard);
  };
  return { rearm, stored, setMatcherConfig, init, dashboard, start };
};

test('the next start goes on for the same account, until somebody switches off or signs out', () => {
  const first = program();
  expect(first.start()).toBe(false);
  first.rearm.switched(ON);
  first.rearm.stop();
  expect(JSON.stringify([...first.stored])).not.toMatch(/secret|credits/);

  const second = program(first.stored);
  expect(second.start()).toBe(true);
  expect(second.init).toHaveBeenCalledWith('/data', '7');
  expect(second.setMatcherConfig).toHaveBeenCalledWith({
    enabled: true,
    expansionStyle: 'delimiter',
    expandOnPunctuation: false,
  });
  expect(second.dashboard.profile).toHaveBeenCalledWith({ id: 7, fullName: 'Ada', aiCommands: [] });
  expect(second.dashboard.suggestions).toHaveBeenCalledWith(FLAGS);
  expect(second.dashboard.toggle).toHaveBeenCalledWith(ON);

  for (const end of [() => second.rearm.switched({ state: false }), () => second.rearm.forget()]) {
    second.rearm.switched(ON);
    end();
    second.rearm.stop();
    expect(program(second.stored).start()).toBe(false);
  }
});

test('the tray switches it on again before the dashboard knows its account, and not after a sign-out', () => {
  const { rearm, stored } = program();
  rearm.switched(ON);
  rearm.switched({ state: false });
  rearm.stop();

  const next = program(stored, {});
  expect(next.start()).toBe(false);
  expect(next.dashboard.toggle.mock.calls).toEqual([[{ state: false }]]);
  expect(next.setMatcherConfig).not.toHaveBeenCalled();
  expect(next.rearm.turnOn(next.dashboard)).toBe(true);
  expect(next.setMatcherConfig).toHaveBeenCalled();
  expect(next.dashboard.toggle).toHaveBeenLastCalledWith(ON);

  const loaded = program(stored);
  loaded.start();
  expect(loaded.rearm.turnOn(loaded.dashboard)).toBe(false);
  loaded.rearm.switched({ state: false, force: true });
  const nobody = program(stored, {});
  nobody.start();
  expect(nobody.rearm.turnOn(nobody.dashboard)).toBe(false);
});

test('who calls snippets by a hotkey keeps the hotkey, and no typed triggers', () => {
  const { rearm, stored } = program();
  rearm.switched({ ...ON, triggersState: { activationMode: 'hotkey' } });
  rearm.stop();
  const next = program(stored);
  expect(next.start()).toBe(true);
  expect(next.setMatcherConfig).not.toHaveBeenCalled();
});

test.each([
  null,
  'x',
  { userId: '../7', toggle: ON, profile: { id: '../7' }, suggestions: {} },
  { userId: '7', toggle: ON, profile: { id: 8 }, suggestions: {} },
  { userId: '7' },
])('what the settings hold instead, %j, arms nothing', (value) => {
  const { start, setMatcherConfig } = program(new Map([['lastArming', value]]));
  expect(start()).toBe(false);
  expect(setMatcherConfig).not.toHaveBeenCalled();
});

test('a library that can not be opened keeps the program from nothing else', () => {
  const { rearm, stored } = program();
  rearm.switched(ON);
  rearm.stop();
  const next = program(stored);
  next.init.mockImplementation(() => {
    throw new Error('damaged');
  });
  expect(next.start()).toBe(true);
  expect(next.setMatcherConfig).not.toHaveBeenCalled();
});
