import { expect, test, vi } from 'vitest';
import { joinRearm } from './joinRearm.ts';

const program = (stored = new Map<string, unknown>()) => {
  const setMatcherConfig = vi.fn();
  const init = vi.fn();
  const rearm = joinRearm({
    settings: {
      get: <T>(key: string) => stored.get(key) as T,
      set: (key, value) => void stored.set(key, value),
    },
    userDataFolder: '/data',
    profile: () => undefined,
    cache: { getCurrentUserId: () => 7, init, hasAny: () => true },
    setMatcherConfig,
  });
  return { rearm, stored, setMatcherConfig, init };
};
const ON = { state: true, triggersState: { inlineExpansionStyle: 'delimiter' as const } };

test('the next start arms itself for the same account, until somebody switches off or signs out', () => {
  const first = program();
  first.rearm.arm();
  expect(first.setMatcherConfig).not.toHaveBeenCalled();
  first.rearm.switched(ON);

  const second = program(first.stored);
  second.rearm.arm();
  expect(second.init).toHaveBeenCalledWith('/data', '7');
  expect(second.setMatcherConfig).toHaveBeenCalledWith({
    enabled: true,
    expansionStyle: 'delimiter',
    expandOnPunctuation: false,
  });

  const ends = [
    () => second.rearm.switched({ state: false }),
    () => second.rearm.forget(),
    () => second.rearm.switched({ state: true, triggersState: { activationMode: 'hotkey' } }),
  ];
  for (const end of ends) {
    second.rearm.switched(ON);
    end();
    const third = program(second.stored);
    third.rearm.arm();
    expect(third.setMatcherConfig).not.toHaveBeenCalled();
  }
});

test.each([null, 'x', { userId: '../7', config: { enabled: true }, profile: {} }, { userId: '7' }])(
  'what the settings hold instead, %j, arms nothing',
  (value) => {
    const { rearm, setMatcherConfig } = program(new Map([['lastArming', value]]));
    rearm.arm();
    expect(setMatcherConfig).not.toHaveBeenCalled();
  },
);

test('a library that can not be opened keeps the program from nothing else', () => {
  const { rearm, stored } = program();
  rearm.switched(ON);
  const next = program(stored);
  next.init.mockImplementation(() => {
    throw new Error('damaged');
  });
  next.rearm.arm();
  expect(next.setMatcherConfig).not.toHaveBeenCalled();
});
