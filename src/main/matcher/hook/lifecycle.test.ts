import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { matcherRig, snippet } from '../matcherRig.fake.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const ENABLED = { enabled: true, expansionStyle: 'instant', expandOnPunctuation: false } as const;

test('starting twice listens once; a soft stop leaves the native hook running', () => {
  const rig = matcherRig({ snippets: [';sig'] });
  rig.matcher.start();
  expect(rig.hook.listening).toBe(1);
  rig.matcher.stop();
  expect(rig.hook).toMatchObject({ listening: 0, running: true });
  rig.matcher.start();
  expect(rig.hook).toMatchObject({ listening: 1, starts: 1 });
  expect(rig.matcher.shutdown({ skipNativeStop: true })).toBe(true);
  expect(rig.hook.running).toBe(true);
  expect(rig.matcher.shutdown()).toBe(false);
  expect(rig.hook.running).toBe(false);
  rig.close();
});

test('a new style empties the typed text and keeps the matcher running; switched off, it forgets all', () => {
  const rig = matcherRig({ snippets: [';sig'] });
  rig.type(';si');
  rig.matcher.setConfig({ ...ENABLED, expansionStyle: 'delimiter' });
  expect(rig.matcher.getDiagnostics()).toMatchObject({ bufferLen: 0, started: true });
  expect(rig.matcher.getClaimPhraseTail()).toBe(';si');
  rig.matcher.disable();
  expect(rig.matcher.getDiagnostics()).toMatchObject({ enabled: false, started: false, indexSize: 0 });
  expect(rig.matcher.getClaimPhraseTail()).toBe('');
  rig.close();
});

test('the keyboard layout is followed for those who use the hotkey, too, as long as the program runs', () => {
  const rig = matcherRig({ config: { enabled: false } });
  expect([rig.matcher.getDiagnostics().started, rig.layout.isWatched]).toEqual([false, true]);
  rig.matcher.shutdown();
  expect(rig.layout.isWatched).toBe(false);
  rig.close();
});

test('the triggers follow the user’s snippets', async () => {
  const rig = matcherRig({ snippets: [';old'] });
  rig.setSnippets(';new');
  rig.type(';old ;new');
  await rig.settle();
  expect(rig.field.text).toBe(';old value of ;new');
  rig.close();
});

test('new snippets wait until the application has taken the one that was pasted', async () => {
  const rig = matcherRig({ snippets: [';old'] });
  rig.type(';old');
  do await rig.settle(5);
  while (rig.matcher.getDiagnostics().pasteInFlight);
  expect(rig.field.text).toBe('value of ;old');
  const read = vi.spyOn(rig.deps.cache, 'getAllResources');
  rig.setSnippets(';new');
  await rig.settle(60);
  expect(read).not.toHaveBeenCalled();
  await rig.settle(60);
  expect(read).toHaveBeenCalledOnce();
  rig.close();
});

describe('a start that can’t succeed', () => {
  test('without the hook library it is said once, however often it is tried', async () => {
    const loadHook = () => ({ hook: null, error: 'libXtst.so.6: not found in /home/ana/lib' });
    const rig = matcherRig({ deps: { loadHook } });
    await rig.settle(60_000);
    for (let tries = 0; tries < 10; tries += 1) rig.matcher.start();
    expect(rig.named('SnackbarRequest')).toEqual([
      expect.objectContaining({ messageKey: 'header.inlineLinuxLibMissing' }),
    ]);
    expect(rig.reported('inline_matcher_start_failed')).toEqual([
      { reason: 'hook_library_unavailable', os: 'linux', error: 'libXtst.so.6: not found in /home/~/lib' },
    ]);
    rig.close();
  });

  test('a pure Wayland session is told apart from one with XWayland', () => {
    const pure = matcherRig({ deps: { env: { XDG_SESSION_TYPE: 'WAYLAND', DISPLAY: '  ' } } });
    expect(pure.matcher.getDiagnostics().started).toBe(false);
    expect(pure.named('SnackbarRequest')).toHaveLength(1);
    pure.close();
    const mixed = matcherRig({ deps: { env: { XDG_SESSION_TYPE: 'wayland', DISPLAY: ':0' } } });
    expect(mixed.matcher.getDiagnostics()).toMatchObject({ started: true, x11ProbeState: 'never_started' });
    mixed.close();
  });

  test('a refused hook is tried again at the next tick', async () => {
    const rig = matcherRig();
    rig.matcher.shutdown();
    rig.hook.refusal = new Error('refused');
    rig.matcher.start();
    expect(rig.matcher.getDiagnostics().started).toBe(false);
    expect(rig.hook.listening).toBe(0);
    rig.hook.refusal = null;
    await rig.settle(3000);
    expect(rig.matcher.getDiagnostics().started).toBe(true);
    expect(rig.reported('inline_matcher_start_failed')).toHaveLength(1);
    rig.close();
  });
});

describe('the X server’s own view of the keyboard', () => {
  test.each([
    ['says that the hook is dead', true, 8, 'verdict'],
    ['can’t be had', null, 0, 'no_xquerykeymap'],
  ])('%s', async (_what, pressed, hits, state) => {
    const rig = matcherRig();
    rig.matcher.shutdown();
    rig.deps.layout.x11PrintableKeyDown = () => pressed;
    const dead = vi.fn();
    rig.matcher.setOnX11CaptureDead(dead);
    rig.matcher.start();
    await rig.settle(2000);
    expect(rig.matcher.getDiagnostics()).toMatchObject({
      x11ProbeState: state,
      x11ProbeHits: hits,
      x11CaptureDead: hits > 0,
    });
    expect(dead).toHaveBeenCalledTimes(hits > 0 ? 1 : 0);
    rig.close();
  });

  test('is not asked any more once a key came', async () => {
    const rig = matcherRig();
    rig.type('a');
    await rig.settle(200);
    expect(rig.matcher.getDiagnostics().x11ProbeState).toBe('key_delivered');
    rig.close();
  });
});

test('diagnostics hold plain values only, and say how the prefix is typed', () => {
  const rig = matcherRig({ snippets: [snippet('word'), snippet('sig', { prefix: ' ; ' })] });
  const diagnostics = rig.matcher.getDiagnostics();
  for (const value of Object.values(diagnostics)) expect(Object(value)).not.toBe(value);
  expect(diagnostics).toMatchObject({ prefixFindability: 'home', os: 'linux', uptimeSec: 0 });
  rig.deps.layout.keyComboForChar = () => ({ base: ',', modifier: 'shift' });
  expect(rig.matcher.getDiagnostics().prefixFindability).toBe('shift');
  rig.close();
});

describe('keys from the native helper', () => {
  const evdevRig = () => {
    const rig = matcherRig({ snippets: [';sig', ';é'] });
    rig.matcher.stop();
    rig.matcher.setWaylandEvdevMode(true);
    rig.matcher.setConfig(ENABLED);
    const key = (evdev: number, more: object = {}) =>
      rig.matcher.ingestWaylandKey({ evdev, down: true, ...more });
    return { ...rig, key };
  };

  test('fire triggers, and a held letter counts once', async () => {
    const rig = evdevRig();
    rig.key(39, { utf8: ';' });
    rig.key(39, { utf8: ';', repeat: true });
    rig.key(31, { utf8: 's' });
    rig.matcher.ingestWaylandKey({ evdev: 31, down: false, utf8: 's' });
    rig.key(23, { utf8: 'i' });
    rig.key(42, { shift: true });
    rig.key(34, { utf8: 'g' });
    await rig.settle();
    expect(rig.expansions).toHaveLength(1);
    expect(rig.hook.listening).toBe(0);
    // The hook tells of no keys here, neither the user's nor the program's own.
    expect([rig.used, rig.named('InlineExpansionFailure')]).toEqual([[1], []]);
    rig.close();
  });

  test.each([
    ['a held Backspace', 14, { repeat: true }],
    ['Enter', 28, {}],
    ['an arrow key', 105, {}],
    ['the keypad without Num Lock', 71, {}],
    ['a command', 46, { ctrl: true, utf8: 'c' }],
  ])('%s ends the typed text', async (_what, evdev, more) => {
    const rig = evdevRig();
    rig.key(39, { utf8: ';' });
    rig.key(31, { utf8: 's' });
    rig.key(evdev, more);
    expect(rig.matcher.getDiagnostics().bufferLen).toBe(0);
    rig.close();
  });
});
