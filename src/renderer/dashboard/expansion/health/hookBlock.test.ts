import { expect, test } from 'vitest';
import { isKeyboardHookBlocked, macHookBlockCause } from './hookBlock.ts';

const running = { enabled: true, nativeHookStarted: true, started: true, totalKeydowns: 0, uptimeSec: 5 };
const windows = { os: 'win32', ...running };
const mac = { os: 'darwin', ...running, macSecureInput: false, macInputMonitoring: 'denied' };

test.each([
  [windows, true],
  [{ ...windows, uptimeSec: 4 }, false],
  [{ ...windows, totalKeydowns: 1, uptimeSec: 900 }, false],
  [{ ...windows, enabled: false }, false],
  [{ ...windows, nativeHookStarted: false }, false],
  [mac, false],
  [null, false],
])('on Windows %j is blocked: %s', (diagnostics, blocked) =>
  expect(isKeyboardHookBlocked(diagnostics)).toBe(blocked),
);

test.each([
  [mac, 'inputMonitoring'],
  [{ ...mac, macInputMonitoring: 'unknown' }, null],
  [{ ...mac, macSecureInput: true, totalKeydowns: 9 }, 'secureInput'],
  [{ ...mac, macSecureInput: true, nativeHookStarted: false }, null],
  [{ ...mac, macSecureInput: true, uptimeSec: 4 }, null],
  [windows, null],
])('on macOS the cause of %j is %s', (diagnostics, cause) =>
  expect(macHookBlockCause(diagnostics)).toBe(cause),
);
