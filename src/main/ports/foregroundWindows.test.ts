import { expect, test } from 'vitest';
import { type ForegroundWindow, type ForegroundWindowRef, processBaseName } from './foregroundWindow.ts';
import { macForegroundWindow } from './mac/foregroundWindowMac.ts';
import type { MacWindowEntry } from './mac/macWindowCalls.ts';
import { windowsForegroundWindow } from './windows/foregroundWindowWindows.ts';
import type { WindowsWindowCalls } from './windows/windowsWindowCalls.ts';
import { x11ForegroundWindow } from './x11/foregroundWindowX11.ts';

const OWN_PID = 7;
const [EDITOR, EDITOR_DIALOG, OURS] = [0x101n, 0x102n, 0x201n];

const onWindows = (answers: Partial<WindowsWindowCalls> = {}) => {
  const calls: string[] = [];
  let front = EDITOR;
  const windows = windowsForegroundWindow(
    () => ({
      foreground: () => front,
      setForeground(window) {
        calls.push(`front ${window}`);
        front = window;
        return null;
      },
      isHung: () => false,
      processId: (window) => (window === OURS ? OWN_PID : 42),
      processPath: () => 'C:\\Program Files\\Editor\\Editor.EXE',
      hasFocusedControl: () => true,
      windowFrame: () => ({ left: 0, top: 0, right: 100, bottom: 50 }),
      visibleFrame: () => ({ left: 8, top: 0, right: 92, bottom: 42 }),
      ...answers,
    }),
    OWN_PID,
  );
  return { windows, calls };
};

test('Windows: another window of the process counts as the target, but not as the exact one', () => {
  const { windows } = onWindows();
  expect(windows.captureForegroundWindow()).toBe(EDITOR);
  expect([windows.foregroundIsWindow(EDITOR_DIALOG), windows.foregroundIsExactWindow(EDITOR_DIALOG)]).toEqual(
    [true, false],
  );
  expect(windows.foregroundIsOurProcess()).toBe(false);
  windows.restoreForegroundWindow(OURS);
  expect([windows.foregroundIsOurProcess(), windows.foregroundIsWindow(EDITOR)]).toEqual([true, false]);
  expect(windows.getForegroundProcessName()).toBe('editor.exe');
});

test('Windows: a window that hangs is not forced to the front', () => {
  const hung = onWindows({ isHung: () => true });
  expect(hung.windows.forceForegroundWindow(OURS)).toBe(false);
  expect(hung.calls).toEqual([]);
  const untold = onWindows({
    isHung: () => {
      throw new Error('missing');
    },
  });
  expect(untold.windows.forceForegroundWindow(OURS)).toBe(true);
});

test.each([
  ['the visible frame', {}, { x: 8, y: 0, width: 84, height: 42 }],
  ['the whole frame without dwmapi', { visibleFrame: () => null }, { x: 0, y: 0, width: 100, height: 50 }],
  [
    'nothing for a minimised window',
    { visibleFrame: () => ({ left: -32000, top: -32000, right: -31840, bottom: -31972 }) },
    null,
  ],
  ['nothing for an empty one', { visibleFrame: () => ({ left: 5, top: 5, right: 5, bottom: 90 }) }, null],
])('Windows: the rectangle is %s', (_, answers, rect) => {
  expect(onWindows(answers).windows.getForegroundWindowRect()).toEqual(rect);
});

const untold = (windows: ForegroundWindow) => [
  windows.captureForegroundWindow(),
  windows.forceForegroundWindow(EDITOR),
  windows.foregroundIsOurProcess(),
  windows.foregroundIsWindow(EDITOR),
  windows.foregroundIsExactWindow(EDITOR),
  windows.foregroundHasKeyboardFocus(),
  windows.getForegroundWindowRect(),
  windows.getForegroundProcessName(),
];

test('Windows without its libraries, or with failing ones, tells nothing', () => {
  const unavailable = windowsForegroundWindow(() => null);
  const failing = windowsForegroundWindow(() => {
    throw new Error('no');
  });
  for (const windows of [unavailable, failing]) expect(new Set(untold(windows))).toEqual(new Set([null]));
});

const onX11 = (active: number | null, { wayland = false } = {}) =>
  x11ForegroundWindow({
    activeWindow: () => active,
    focusedRect: () => null,
    focus: () => {},
    touch: () => {},
    whileFocused: (window, act) => {
      if (window === active) act();
      return window === active;
    },
    isWayland: () => wayland,
  });

test('X11: windows are told apart by their ids; under Wayland there is no telling', () => {
  const x11 = onX11(5);
  expect(x11.captureForegroundWindow()).toEqual({ x11: 5 });
  expect([{ x11: 5 }, { x11: 6 }, null].map(x11.foregroundIsExactWindow)).toEqual([true, false, null]);
  expect([x11.foregroundIsOurProcess(), x11.foregroundIsOurProcess([5])]).toEqual([false, true]);
  expect(onX11(null).foregroundIsExactWindow({ x11: 5 })).toBeNull();
  const wayland = onX11(5, { wayland: true });
  expect([wayland.captureForegroundWindow(), wayland.foregroundIsExactWindow({ x11: 5 })]).toEqual([
    null,
    null,
  ]);
});

test('keys are pressed only while their window has the keyboard, or where there is no telling', () => {
  const { windows } = onWindows();
  const pressed = ([system, target]: [ForegroundWindow, ForegroundWindowRef | null]) => {
    let ran = false;
    const answer = system.whileInFront(target, () => {
      ran = true;
    });
    return answer && ran;
  };
  const wayland = onX11(5, { wayland: true });
  expect(
    [
      [onX11(5), { x11: 5 }] as const,
      [windows, EDITOR] as const,
      [wayland, { x11: 6 }] as const,
      [onX11(5), null] as const,
    ].map(([system, target]) => pressed([system, target])),
  ).toEqual([true, true, true, true]);
  expect([pressed([onX11(5), { x11: 6 }]), pressed([windows, OURS])]).toEqual([false, false]);
});

test('the number in a native handle matches that of a captured window', () => {
  const handle = Buffer.from([5, 0, 0, 0, 0, 0, 0, 0]);
  expect(onX11(5).nativeHandleAddress(handle)).toBe(onX11(5).targetWindowAddress({ x11: 5 }));
  const { windows } = onWindows();
  expect([handle, handle.subarray(0, 4), handle.subarray(0, 3)].map(windows.nativeHandleAddress)).toEqual([
    5,
    5,
    null,
  ]);
});

test('macOS: the first real window of another program', () => {
  const entry = (layer: number, pid: number, width: number): MacWindowEntry => ({
    layer,
    pid,
    bounds: () => ({ x: 10.4, y: 20.6, width, height: 300 }),
  });
  const entries = [
    entry(25, 1, 900),
    entry(0, OWN_PID, 900),
    entry(0, 2, 70),
    entry(0, 3, 640.5),
    entry(0, 4, 900),
  ];
  const mac = macForegroundWindow(
    {
      withWindowList: (read) => read(entries.length, (index) => entries[index] ?? null),
      processPath: (pid) => (pid === 3 ? '/Applications/TextEdit.app/Contents/MacOS/TextEdit' : null),
    },
    OWN_PID,
  );
  expect(mac.getForegroundWindowRect()).toEqual({ x: 10, y: 21, width: 641, height: 300 });
  expect([mac.getForegroundWindowPidMac(), mac.getForegroundProcessName()]).toEqual([3, 'textedit']);
  expect([mac.captureForegroundWindow(), mac.foregroundIsOurProcess()]).toEqual([null, null]);
});

test('a path that ends in a separator names no program', () => {
  expect([processBaseName('C:\\a\\'), processBaseName(''), processBaseName('/usr/bin/Xterm')]).toEqual([
    null,
    null,
    'xterm',
  ]);
});
