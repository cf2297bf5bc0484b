import { expect, test } from 'vitest';
import { kernelFor } from './mainConfig.ts';

const fast = { processors: 8, speed: 3200, memoryGiB: 16 };
const slow = { processors: 4, speed: 2000, memoryGiB: 8 };

test.each([
  ['a fast computer with Windows', 'win32', fast, {}, [100, 140, 60]],
  ['a slow one with Linux', 'linux', slow, {}, [330, 350, 80]],
  ['a Mac that tells nothing', 'darwin', null, {}, [220, 240, 100]],
  [
    'values out of bounds',
    'linux',
    slow,
    { ZQ_EXECUTE_DELAY_MS: '20', ZQ_SEGMENTS_DELAY_MS: '1000' },
    [80, 140, 300],
  ],
  [
    'a unit, and no number',
    'win32',
    fast,
    { ZQ_EXECUTE_DELAY_MS: '120ms', ZQ_CLIPBOARD_DELAY_MS: 'abc' },
    [120, 140, 60],
  ],
] as const)('waits on %s', (_, platform, machine, env, expected) => {
  const { executeDelay, clipboardDelay, segmentsDelay } = kernelFor(platform, machine, env);
  expect([executeDelay, clipboardDelay, segmentsDelay]).toEqual(expected);
});
