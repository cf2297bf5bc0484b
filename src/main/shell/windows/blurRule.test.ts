import { expect, it } from 'vitest';
import { afterBlur } from './blurRule.ts';

const state = { session: 1, graceUntil: 1000, pinned: false, hidesOnBlur: true, ignoresNextBlur: false };

it.each([
  ['a click elsewhere', {}, 'linux', 1001, 'hide'],
  ['the echo of its own show', {}, 'win32', 999, 'stay'],
  ['a pinned window', { pinned: true }, 'linux', 1001, 'stay'],
  ['macOS, soon after the show', {}, 'darwin', 800, { lookAgainInMs: 210 }],
  ['macOS, later', {}, 'darwin', 5000, { lookAgainInMs: 30 }],
  ['macOS, a form with something in it', { awayMs: 250 }, 'darwin', 5000, { lookAgainInMs: 250 }],
  ['macOS, while it comes onto the Space', { ignoresNextBlur: true }, 'darwin', 5000, 'stay'],
])(
  '%s',
  (_what, { awayMs, ...change }: Partial<typeof state> & { awayMs?: number }, platform, now, answer) => {
    expect(afterBlur({ ...state, ...change }, now, awayMs, platform)).toEqual(answer);
  },
);
