import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { diagnoseInjectionBlock } from '../injectionBlock.ts';
import { createActivityWatch, type InputActivitySample, judgeActivityTick } from './activityWatch.ts';
import { elevatedRelaunchCommand, relaunchArgsForElevation, windowsArgument } from './elevatedRelaunch.ts';
import { createElevatedReminder, type ElevatedVia, sanitizePersisted } from './elevatedReminder.ts';
import { createProcessIntegrity, keyboardActivityIsEvidence } from './processIntegrity.ts';
import { createSelfElevation, parseNetErrorCode } from './selfElevation.ts';

const MINUTE = 60_000;
const NOON = new Date(2026, 4, 12, 12).getTime();

const openReminder = (stored?: unknown) => {
  let now = NOON;
  const saved: unknown[] = [];
  const reminder = createElevatedReminder(() => now, {
    load: () => stored,
    save: (state) => saved.push(state),
  });
  return {
    saved,
    reminder,
    /** "-", "shown" or "notified". */
    at(afterNoonMs: number, via: ElevatedVia, taken = true) {
      now = NOON + afterNoonMs;
      let notified = false;
      const shown = reminder.attempt(via, (notify) => {
        notified = notify;
        return taken;
      });
      return shown ? (notified ? 'notified' : 'shown') : '-';
    },
  };
};

test.each<[what: string, attempts: [afterMs: number, via: ElevatedVia, outcome: string][]]>([
  [
    'three keys close together',
    [
      [0, 'typing', '-'],
      [1000, 'typing', '-'],
      [2000, 'typing', 'notified'],
    ],
  ],
  [
    'three keys further apart',
    [
      [0, 'typing', '-'],
      [1000, 'typing', '-'],
      [4500, 'typing', '-'],
    ],
  ],
  [
    'a quarter of a minute between two',
    [
      [0, 'hotkey', 'notified'],
      [14_999, 'expansion', '-'],
      [15_000, 'expansion', 'shown'],
    ],
  ],
  [
    'three notices a day, half an hour apart',
    [0, 20, 30, 60, 90].map((minute, at) => [
      minute * MINUTE,
      'hotkey',
      ['notified', 'shown', 'notified', 'notified', 'shown'][at]!,
    ]),
  ],
])('%s', (_, attempts) => {
  const { at } = openReminder();
  expect(attempts.map(([ms, via]) => at(ms, via))).toEqual(attempts.map(([, , outcome]) => outcome));
});

test('"Not now" gives ten minutes, also after a restart; nobody there means the next one tries again', () => {
  const first = openReminder();
  expect([first.at(0, 'hotkey', false), first.at(1, 'hotkey')]).toEqual(['-', 'notified']);
  first.reminder.notNow();
  const next = openReminder(first.saved.at(-1));
  expect([next.at(10 * MINUTE, 'hotkey'), next.at(10 * MINUTE + 1, 'hotkey')]).toEqual(['-', 'shown']);
  expect(openReminder({ snoozedUntil: NOON + 120 * MINUTE }).at(0, 'hotkey')).toBe('notified');
  const times = [-1, 'x', ...Array.from({ length: 12 }, (_, at) => at + 1)];
  expect(sanitizePersisted({ snoozedUntil: Number.NaN, notifiedAt: times })).toEqual({
    snoozedUntil: 0,
    notifiedAt: [3, 4, 5, 6, 7, 8, 9, 10, 11, 12],
  });
});

const sample: InputActivitySample = { above: true, lastInputTick: 1, cursor: { x: 5, y: 5 } };

test.each<[Partial<InputActivitySample> | null, Partial<InputActivitySample>, boolean]>([
  [{}, { lastInputTick: 2 }, true],
  [{}, {}, false],
  [null, { lastInputTick: 2 }, false],
  [{}, { lastInputTick: 2, cursor: { x: 6, y: 5 } }, false],
  [{ above: null }, { lastInputTick: 2 }, false],
  [{ lastInputTick: null }, { lastInputTick: 2 }, false],
])('after %j, %j is typing: %s', (before, now, typed) => {
  expect(judgeActivityTick(before && { ...sample, ...before }, { ...sample, ...now })).toBe(typed);
});

test.each([
  [{}, 'unknown', 'generic', 'none'],
  [
    { platform: 'win32', selfElevated: false, foregroundAboveUs: true },
    'win-uipi',
    'winUipi',
    'restart-as-admin',
  ],
  [{ platform: 'win32', selfElevated: true, foregroundAboveUs: true }, 'win-filter', 'winFilter', 'none'],
  [
    { platform: 'win32', selfElevated: null, foregroundAboveUs: true },
    'unknown',
    'winGeneric',
    'restart-as-admin',
  ],
  [
    { platform: 'darwin', secureInputActive: true, accessibilityGranted: false },
    'mac-secure',
    'macSecureInput',
    'none',
  ],
  [
    { platform: 'darwin', accessibilityGranted: false },
    'mac-a11y',
    'macAccessibility',
    'open-accessibility-settings',
  ],
  [{ platform: 'darwin', accessibilityGranted: true }, 'unknown', 'macGeneric', 'none'],
  [
    { platform: 'darwin', accessibilityGranted: null },
    'unknown',
    'macGeneric',
    'open-accessibility-settings',
  ],
  [{ platform: 'linux', uinputActive: false, x11Available: false }, 'linux-uinput', 'linuxUinput', 'none'],
  [{ platform: 'linux', uinputActive: null, x11Available: false }, 'linux-x11', 'linuxX11', 'none'],
  [{ platform: 'linux', x11Available: true }, 'unknown', 'linuxGeneric', 'none'],
])('%j: %s', (facts, cause, message, action) => {
  expect(diagnoseInjectionBlock(facts)).toEqual({ cause, messageKey: `expansionBlocked.${message}`, action });
});

test('arguments come through Windows and PowerShell as they are', () => {
  const words = ['plain', '', 'a b', 'say "hi"', String.raw`C:\my dir\ `.trim(), String.raw`a\"b`];
  expect(words.map(windowsArgument)).toEqual([
    'plain',
    '""',
    '"a b"',
    String.raw`"say \"hi\""`,
    String.raw`"C:\my dir\\"`,
    String.raw`"a\\\"b"`,
  ]);
  expect(relaunchArgsForElevation(['--hidden'], true)).toEqual(['--elevated-relaunch']);
  const argv = ['main.js', '--a11y-relaunch-reason=x', '--elevated-relaunch'];
  expect(elevatedRelaunchCommand({ execPath: "C:\\It's", argv, cwd: 'C:\\a’b', packaged: false })).toBe(
    "Start-Process -FilePath 'C:\\It''s' -Verb RunAs -ArgumentList @('main.js', '--elevated-relaunch') -WorkingDirectory 'C:\\a’’b'",
  );
});

test('the rights of the program in front are compared with our own, read once', () => {
  const levels = { own: 0x2000 as number | null, front: 0x3000 as number | null };
  const ofThisProcess = vi.fn(() => levels.own);
  const system = { ofThisProcess, ofProcess: () => levels.front, foregroundProcess: () => 7 };
  const { isForegroundAboveUs } = createProcessIntegrity(() => system as never);
  expect(isForegroundAboveUs()).toBe(true);
  levels.front = 0x2000;
  expect(isForegroundAboveUs()).toBe(false);
  levels.front = null;
  expect(isForegroundAboveUs()).toBeNull();
  expect(ofThisProcess).toHaveBeenCalledTimes(1);
  expect(createProcessIntegrity(() => null).isForegroundAboveUs()).toBeNull();
  expect([
    keyboardActivityIsEvidence(null, null),
    keyboardActivityIsEvidence(1, null),
    keyboardActivityIsEvidence(1, 1),
    keyboardActivityIsEvidence(1, 2),
  ]).toEqual([true, false, true, false]);
});

test('whether the program is an administrator is asked once, and only where its level does not tell', async () => {
  const probe = vi.fn(async () => false);
  const self = createSelfElevation({ platform: 'win32', ownIntegrity: () => null, probe });
  expect(self.cached()).toBeNull();
  expect([await self.get(), self.cached(), probe.mock.calls.length]).toEqual([false, false, 1]);
  const known = createSelfElevation({ platform: 'win32', ownIntegrity: () => 0x3000, probe });
  expect([known.cached(), await known.get()]).toEqual([true, true]);
  expect(createSelfElevation({ platform: 'linux', ownIntegrity: () => null, probe }).cached()).toBe(false);
  expect(probe).toHaveBeenCalledTimes(1);
  expect([parseNetErrorCode('System error 5 has occurred (7).'), parseNetErrorCode('no')]).toEqual([5, null]);
});

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test('the watch looks only while expansion is on', async () => {
  let active = false;
  const read = vi.fn(() => ({ lastInputTick: read.mock.calls.length, cursor: { x: 1, y: 1 } }));
  const onTick = vi.fn();
  const needs = { isActive: () => active, isForegroundAboveUs: () => true, read, onTick };
  const watch = createActivityWatch({ platform: 'win32', ...needs });
  watch.start();
  watch.start();
  await vi.advanceTimersByTimeAsync(1000);
  expect(read).not.toHaveBeenCalled();
  active = true;
  await vi.advanceTimersByTimeAsync(300);
  expect([read.mock.calls.length, onTick.mock.calls.length]).toEqual([3, 2]);
  watch.stop();
});
