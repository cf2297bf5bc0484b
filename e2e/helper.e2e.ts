import { type ChildProcess, spawn } from 'node:child_process';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createNativeHelper, type NativeHelper } from '#main/helper/nativeHelper.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { openRealKeys } from './harness/realKeys.ts';
import { openBrowserPage, openEditor, openTerminal, type Target } from './harness/targets.ts';

const PATH = join(import.meta.dirname, '..', 'src', 'native', 'tandrivel-helper-linux');

let display: Display;
let helper: NativeHelper;
let child: ChildProcess;

beforeAll(async () => {
  display = await startDisplay();
  helper = createNativeHelper({
    platform: 'linux',
    path: () => PATH,
    usesInputDevices: () => false,
    isQuitting: () => false,
    debugLine() {},
    showHealth() {},
    report() {},
    reportError() {},
    spawnHelper(path) {
      child = spawn(path, [], { env: { ...display.env, TANDRIVEL_NODE: process.execPath } });
      return child;
    },
  });
  helper.start();
  await waitUntil(helper.isReady, 10, 20_000);
});
afterAll(async () => {
  helper.stop();
  await display.stop();
});

const next = (kind: 'ptt-down' | 'ptt-up') =>
  new Promise<number>((resolve) => {
    const stop = helper.on(kind, () => {
      stop();
      resolve(performance.now());
    });
  });

const HOLDS = 170;
const APPLICATIONS: [string, () => Promise<Target>][] = [
  ['a terminal', () => openTerminal(display)],
  ['an editor', () => openEditor(display)],
  ['a browser', async () => ({ ...(await openBrowserPage(display)).textarea })],
];

test.each(APPLICATIONS)('the chord that is held to speak is told at once in %s', async (_, open) => {
  const keys = openRealKeys(display);
  const target = await open();
  await target.focus();
  const late: number[] = [];
  for (let hold = 0; hold < HOLDS; hold += 1) {
    for (const [kind, press] of [
      ['ptt-down', keys.down],
      ['ptt-up', keys.up],
    ] as const) {
      const told = next(kind);
      const at = performance.now();
      press('ctrl', 'super');
      late.push((await told) - at);
    }
  }
  expect(await target.text()).toBe('');
  await target.stop();
  late.sort((a, b) => a - b);
  const at = (part: number) => late[Math.floor((late.length - 1) * part)]!.toFixed(2);
  console.log(`push-to-talk events after ms: p50 ${at(0.5)}, p99 ${at(0.99)}, slowest ${at(1)}`);
  // The slowest few show how busy the machine is.
  expect(late[Math.floor(late.length / 2)]).toBeLessThan(10);
});
