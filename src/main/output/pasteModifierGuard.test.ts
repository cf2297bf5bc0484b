import { expect, test } from 'vitest';
import type { ModifierState } from '../ports/osModifiers.ts';
import { waitPasteModifiersClear } from './pasteModifierGuard.ts';

const NONE: ModifierState = { shiftKey: false, ctrlKey: false, altKey: false, metaKey: false };

const guard = (
  held: Partial<ModifierState>,
  {
    platform = 'win32' as NodeJS.Platform,
    releasedAt = Number.POSITIVE_INFINITY,
    chord = undefined as ModifierState | undefined,
  } = {},
) => {
  let time = 0;
  return waitPasteModifiersClear({
    read: () => (time < releasedAt ? { ...NONE, ...held } : NONE),
    platform,
    now: () => time,
    wait: async (ms) => {
      time += ms;
    },
    chordModifiers: chord,
  });
};
const atOnce = { waitedMs: 0, held: null, sentAnyway: false };

test('a held Shift delays the chord until it is let go, at most a quarter of a second', async () => {
  expect(await guard({ shiftKey: true }, { releasedAt: 20 })).toEqual({
    waitedMs: 24,
    held: 'shiftKey',
    sentAnyway: false,
  });
  expect(await guard({ shiftKey: true })).toEqual({ waitedMs: 256, held: 'shiftKey', sentAnyway: true });
});

const ctrlShiftV = { shiftKey: true, ctrlKey: true, altKey: false, metaKey: false };
test.each([
  ['Ctrl on Windows', { ctrlKey: true }, {}],
  ['Command on macOS', { metaKey: true }, { platform: 'darwin' as const }],
  ['Shift, as part of the chord', { shiftKey: true }, { chord: ctrlShiftV }],
  ['anything on Linux', { shiftKey: true }, { platform: 'linux' as const }],
])('%s does not delay it', async (_, held, options) => {
  expect(await guard(held, options)).toEqual(atOnce);
});

test.each([
  ['ctrlKey', { platform: 'darwin' as const }],
  ['metaKey', {}],
  ['altKey', { chord: ctrlShiftV }],
] as const)('%s does', async (modifier, options) => {
  expect(await guard({ [modifier]: true }, options)).toMatchObject({ held: modifier });
});

test('a keyboard that cannot be read delays nothing', async () => {
  const read = () => {
    throw new Error('no');
  };
  expect(await waitPasteModifiersClear({ read, platform: 'win32' })).toEqual(atOnce);
  expect(await waitPasteModifiersClear({ read: () => null, platform: 'win32' })).toEqual(atOnce);
});
