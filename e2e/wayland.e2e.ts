/**
 * A Wayland session, as far as it can be had without one: an application gets the keys from a keyboard that the
 * program only reads at its device, and what the program types on its own keyboard.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { TYPING_KEYS } from '#main/layout/typingKeys.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { type InputDevices, inputDevices } from './harness/inputDevices.ts';
import { openRealKeys, type RealKeys } from './harness/realKeys.ts';
import { type Host, startHost } from './harness/startHost.ts';
import { openEditor, openTerminal, type Target } from './harness/targets.ts';

const X11_OFFSET = 8;

let display: Display;
let devices: InputDevices;
let host: Host<null>;
let keys: RealKeys;
let passOn: NodeJS.Timeout;

beforeAll(async () => {
  display = await startDisplay();
  devices = inputDevices();
  devices.plug('event0', 'keyboard');
  keys = openRealKeys(display);
  let passed = 0;
  passOn = setInterval(() => {
    const typed = devices.typed();
    for (const code of typed.slice(passed)) keys.send(Math.abs(code) + X11_OFFSET, code > 0);
    passed = typed.length;
  }, 2);
  const env = { ...display.env, XDG_SESSION_TYPE: 'wayland' };
  host = await startHost({ env }, 'waylandHost.ts', [devices.folder, ';sig', 'Kind regards']);
});
afterAll(async () => {
  clearInterval(passOn);
  await host.stop();
  devices.remove();
  await display.stop();
});

const type = async (text: string) => {
  for (const character of text) {
    const code = TYPING_KEYS.find(({ label }) => label === character)!.x11;
    for (const down of [true, false]) {
      keys.send(code, down);
      devices.press('event0', (code - X11_OFFSET) * (down ? 1 : -1));
    }
    await new Promise((resolve) => setTimeout(resolve, 15));
  }
};

const DELETED = [14, -14, 14, -14, 14, -14, 14, -14];

test.each<[string, number[], () => Promise<Target>]>([
  ['an editor', [29, 47, -47, -29], () => openEditor(display)],
  ['a terminal', [42, 110, -110, -42], () => openTerminal(display)],
])('a typed trigger becomes its snippet in %s', async (_, paste, open) => {
  expect((await host.order(null)).answer).toBe('ok');
  const target = await open();
  await target.focus();
  const typedBefore = devices.typed().length;
  await type('dear all, ;sig');
  // The trigger is deleted and the snippet pasted on the program's own keyboard. Only then the text may be asked
  // for: some targets save with Ctrl+S.
  await expect.poll(() => devices.typed().slice(typedBefore)).toEqual([...DELETED, ...paste]);
  await expect.poll(target.text, { interval: 500 }).toBe('dear all, Kind regards');
  await target.stop();
});
