import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { createNativeHelper, type NativeHelper } from '#main/helper/nativeHelper.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import type { Display } from './display.ts';
import { openRealKeys } from './realKeys.ts';

const PATH = join(import.meta.dirname, '..', '..', 'src', 'native', 'tandrivel-helper-linux');

export interface SpeechHelper {
  helper: NativeHelper;
  /** Holds the chord that many times; milliseconds until each press and each release was told. */
  hold(times: number): Promise<number[]>;
}

/** The helper that hears the chord which is held to speak, on a display. */
export const startSpeechHelper = async (display: Display): Promise<SpeechHelper> => {
  const helper = createNativeHelper({
    platform: 'linux',
    path: () => PATH,
    usesInputDevices: () => false,
    isQuitting: () => false,
    debugLine() {},
    showHealth() {},
    report() {},
    reportError() {},
    spawnHelper: (path) => spawn(path, [], { env: { ...display.env, TANDRIVEL_NODE: process.execPath } }),
  });
  helper.start();
  await waitUntil(helper.isReady, 10, 20_000);
  const keys = openRealKeys(display);
  const next = (kind: 'ptt-down' | 'ptt-up') =>
    new Promise<number>((resolve) => {
      const stop = helper.on(kind, () => {
        stop();
        resolve(performance.now());
      });
    });
  return {
    helper,
    async hold(times) {
      const late: number[] = [];
      for (let hold = 0; hold < times; hold += 1) {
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
      return late;
    },
  };
};
