import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { createNativeHelper, type NativeHelper } from '#main/helper/nativeHelper.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { type InputDevices, inputDevices, spawnInputHelper } from './harness/inputDevices.ts';

const [CTRL, SHIFT, SUPER, TAB, SPACE] = [29, 42, 125, 15, 57];
const [A, Y, Z, V] = [30, 21, 44, 47];

let devices: InputDevices;
let helper: NativeHelper;
let heard: string[];

beforeAll(async () => {
  devices = inputDevices();
  devices.plug('event0', 'keyboard');
  devices.plug('event1', 'mouse');
  helper = createNativeHelper({
    platform: 'linux',
    path: () => import.meta.filename,
    usesInputDevices: () => true,
    isQuitting: () => false,
    debugLine() {},
    showHealth() {},
    report() {},
    reportError() {},
    spawnHelper: () => spawnInputHelper(devices.folder),
  });
  helper.on('key', ({ utf8, dead, deadMark, evdev }) =>
    heard.push(String(dead ? `dead ${deadMark}` : (utf8 ?? evdev))),
  );
  for (const kind of ['ptt-down', 'ptt-up', 'pointer', 'evdev-hotplug', 'evdev-removed'] as const) {
    helper.on(kind, () => heard.push(kind));
  }
  helper.on('hotkey-down', ({ id }) => heard.push(`hotkey ${id}`));
  helper.on('inject-done', ({ seq }) => heard.push(`done ${seq}`));
  helper.on('key-on-clear-timeout', ({ seq }) => heard.push(`late ${seq}`));
  helper.on('popup-grab', ({ active }) => heard.push(`popup ${active}`));
  helper.on('layout-sample', ({ chars }) => heard.push(`layout ${chars?.slice(0, 6)}`));
  heard = [];
  helper.start();
  if (!(await waitUntil(helper.isReady, 20, 20_000))) throw new Error('The helper is not ready');
});
afterAll(() => {
  helper.kill();
  devices.remove();
});
beforeEach(() => {
  heard = [];
});

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
const hears = (...what: string[]) => expect.poll(() => heard).toEqual(what);

test('keys become text by the layout of the user', async () => {
  devices.press('event0', Y, -Y, SHIFT, Y, -Y, -SHIFT, SPACE, -SPACE);
  await hears('y', '42', 'Y', ' ');
  heard = [];
  helper.send('set-layout', 'de,us', 'nodeadkeys,');
  helper.send('set-layout', 'nowhere');
  await hears('layout qwertz');
  devices.press('event0', Y, -Y, 13, -13);
  await hears('layout qwertz', 'z', '´');
  heard = [];
  helper.send('set-layout', 'de', '-', 'ctrl:swapcaps');
  await hears('layout qwertz');
  devices.press('event0', 13, -13, A, -A);
  await hears('layout qwertz', 'dead ´', 'a');
  heard = [];
  const [CAPS_LOCK, ESCAPE] = [58, 1];
  devices.press('event0', CAPS_LOCK, -CAPS_LOCK);
  await hears(String(CAPS_LOCK));
  helper.send('set-layout', 'us', '-', 'caps:escape');
  await hears(String(CAPS_LOCK), 'layout qwerty');
  devices.press('event0', CAPS_LOCK, -CAPS_LOCK);
  await hears(String(CAPS_LOCK), 'layout qwerty', String(ESCAPE));
});

test('the keypad types its digits while Num Lock is on, also when the desktop has set it or the layout changes', async () => {
  helper.send('set-layout', 'us');
  await hears('layout qwerty');
  const [KEYPAD_7, NUM_LOCK] = [71, 69];
  heard = [];
  devices.press('event0', KEYPAD_7, -KEYPAD_7);
  await hears('71');
  devices.light('event0', 0, true);
  devices.press('event0', KEYPAD_7, -KEYPAD_7);
  await hears('71', '7');
  helper.send('set-layout', 'de');
  await hears('71', '7', 'layout qwertz');
  devices.press('event0', KEYPAD_7, -KEYPAD_7, NUM_LOCK, -NUM_LOCK);
  devices.light('event0', 0, false);
  devices.press('event0', KEYPAD_7, -KEYPAD_7);
  await hears('71', '7', 'layout qwertz', '7', '69', '71');
});

test('chords reach the program from every keyboard, also from one that was plugged in later', async () => {
  helper.send('set-layout', 'us');
  await hears('layout qwerty');
  devices.plug('event7', 'keyboard');
  await hears('layout qwerty', 'evdev-hotplug');
  heard = [];
  helper.send('watch', 'resource', 'Ctrl+Shift+Z');
  helper.send('watch', 'none', 'Hyper+Z');
  devices.press('event7', CTRL, SUPER, -SUPER, -CTRL);
  await hears('29', '125', 'ptt-down', 'ptt-up');
  heard = [];
  devices.press('event7', CTRL, SHIFT, Z, -Z, -SHIFT, -CTRL);
  devices.press('event1', 0x110, -0x110);
  await expect.poll(() => heard).toContain('pointer');
  expect(heard).toContain('hotkey resource');
  heard = [];
  devices.unplug('event7');
  await hears('evdev-removed');
});

test('what somebody else types at this computer stays with them', async () => {
  const seat = join(devices.folder, 'seat');
  const sits = async (text: string) => {
    writeFileSync(seat, text);
    await pause(400);
  };
  devices.press('event0', CTRL);
  await hears('29');
  for (const stranger of ['ACTIVE=7\nACTIVE_UID=99999\n', 'IS_SEAT0=1\n']) {
    await sits(stranger);
    // The button shows that the keys before it were read.
    devices.press('event0', SUPER, A, -A, -SUPER, 0x110, -0x110);
    await expect.poll(() => heard.at(-1)).toBe('pointer');
    expect(heard).toHaveLength(2);
    heard.pop();
  }
  await sits(`ACTIVE_UID=${process.getuid!()}\n`);
  devices.press('event0', A, -A);
  await hears('29', 'a');
  rmSync(seat);
});

test('a tap on a touchpad counts as a click, the palm of somebody who types does not', async () => {
  const TOUCH = 0x14a;
  devices.press('event0', A, -A);
  devices.press('event1', TOUCH, -TOUCH);
  await pause(600);
  devices.press('event1', TOUCH);
  await pause(250);
  devices.press('event1', -TOUCH);
  await hears('a');
  devices.press('event1', TOUCH, -TOUCH);
  await hears('a', 'pointer');
});

test('the program types, and pastes once the user holds no modifier', async () => {
  const before = devices.typed().length;
  const typed = () => devices.typed().slice(before);
  devices.press('event0', SHIFT);
  await hears('42');
  helper.send('backspace', '2', '@1');
  helper.send('key-on-clear', 'ctrl+v', '@2');
  await hears('42', 'done 1');
  expect(typed()).toEqual([14, -14, 14, -14]);
  devices.press('event0', -SHIFT);
  await hears('42', 'done 1', 'done 2');
  expect(typed().slice(4)).toEqual([CTRL, V, -V, -CTRL]);
  devices.press('event0', CTRL);
  await expect.poll(() => heard).toContain('29');
  helper.send('key-on-clear', 'shift+insert', '@3');
  await expect.poll(() => heard, { timeout: 5000 }).toContain('late 3');
  devices.press('event0', -CTRL);
  expect(typed()).toHaveLength(8);
});

test('the keys of the popup stay with it, all others are typed on', async () => {
  const before = devices.typed().length;
  devices.press('event0', A);
  await hears('a');
  helper.send('popup-grab', 'on', '0');
  expect(devices.grabs()).toBe('');
  devices.press('event0', -A);
  await hears('a', 'popup true');
  devices.press('event0', TAB, -TAB, A, -A, 103, -103);
  await hears('a', 'popup true', '15', 'a', '103');
  helper.send('popup-grab', 'off');
  // The mouse stays the desktop's.
  await expect.poll(devices.grabs).toBe('10');
  devices.press('event0', A, -A);
  await hears('a', 'popup true', '15', 'a', '103', 'popup false', 'a');
  expect(devices.typed().slice(before)).toEqual([A, -A, 103, -103]);
});
