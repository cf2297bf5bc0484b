import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { fakeNativeHelper } from '#main/helper/nativeHelper.fake.ts';
import { createEvdevDeafSentinel } from '../matcher/hook/evdevDeafSentinel.ts';
import { createInputBackend } from './inputBackend.ts';
import type { LinuxInputProbe } from './inputProbe.ts';
import { createLinuxInputAccess } from './linuxInputAccess.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const DENIED: LinuxInputProbe = {
  procReadable: true,
  keyboardsReadable: 0,
  keyboardsDenied: 1,
  keyboardsTotal: 1,
  pointersReadable: 0,
  pointersDenied: 1,
  uinput: 'eacces',
  nodes: [],
};
const GRANTED: LinuxInputProbe = { ...DENIED, keyboardsReadable: 1, keyboardsDenied: 0, uinput: 'ok' };
const XWAYLAND = { XDG_SESSION_TYPE: 'wayland', DISPLAY: ':0' };

const follow = (env: NodeJS.ProcessEnv = XWAYLAND) => {
  const devices = { probe: DENIED, looks: 0 };
  const probe = () => {
    devices.looks += 1;
    return devices.probe;
  };
  const events: string[] = [];
  const helper = fakeNativeHelper();
  const restart = vi.spyOn(helper, 'restart');
  const backend = createInputBackend({ platform: 'linux', env, probe });
  const sentinel = createEvdevDeafSentinel();
  const access = createLinuxInputAccess({
    env,
    backend,
    helper,
    sentinel,
    showSummary() {},
    report: (event, { state, phase }) => events.push([event, state ?? phase].filter(Boolean).join(' ')),
    probe,
  });
  access.start();
  return { devices, events, helper, restart, backend, sentinel, access };
};

it('starts the input helper as soon as the permission is there', async () => {
  const { devices, events, helper, restart, backend } = follow();
  expect(backend.usesEvdevHelper()).toBe(false);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(restart).not.toHaveBeenCalled();
  devices.probe = GRANTED;
  await vi.advanceTimersByTimeAsync(5000);
  expect(restart).toHaveBeenCalledTimes(1);
  expect(backend.usesEvdevHelper()).toBe(true);

  helper.says('evdev-open', { keyboards: 1, pointers: 1, denied: 0 });
  helper.says('uinput-ready');
  const looks = devices.looks;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(devices.looks - looks).toBe(2);
  expect(restart).toHaveBeenCalledTimes(1);
  expect(events).toEqual([
    'linux_input_state keyboard_denied',
    'linux_input_state ok',
    'linux_input_devices open',
  ]);
});

it('notices that the user types and the helper hears nothing', async () => {
  const { devices, events, helper, sentinel } = follow();
  devices.probe = GRANTED;
  await vi.advanceTimersByTimeAsync(2000);
  sentinel.armForHelperSession();
  for (let keys = 0; keys < 8; keys += 1) sentinel.noteDomKeydown();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(events.filter((event) => event.startsWith('linux_input_deaf'))).toHaveLength(1);
  helper.says('gone', { exited: true });
  expect(sentinel.isSuspected()).toBe(false);
});

it('looks at nothing on X11, until X11 itself proves deaf', async () => {
  const { devices, backend, events } = follow({ XDG_SESSION_TYPE: 'x11', DISPLAY: ':0' });
  devices.probe = GRANTED;
  await vi.advanceTimersByTimeAsync(60_000);
  expect([devices.looks, events]).toEqual([0, []]);
  expect(backend.usesEvdevHelper()).toBe(false);
  backend.giveUpX11();
  expect(backend.usesEvdevHelper()).toBe(true);
  expect(follow({ XDG_SESSION_TYPE: 'wayland' }).backend.usesEvdevHelper()).toBe(true);
});
