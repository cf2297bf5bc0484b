import type { LibraryHandle } from 'koffi';
import { logger } from '../../log.ts';
import { foreignFunctions } from '../foreignFunctions.ts';

const log = logger('foregroundWindow');

interface Edges {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** The calls to Windows about windows and their processes, with plain answers. */
export interface WindowsWindowCalls {
  foreground(): bigint | null;
  setForeground(window: bigint): null;
  isHung(window: bigint): boolean | null;
  /** 0 when the window has gone. */
  processId(window: bigint): number;
  processPath(pid: number): string | null;
  /** Whether a control of the thread in front has the keyboard. */
  hasFocusedControl(): boolean | null;
  windowFrame(window: bigint): Edges | null;
  /** The window's edges without the invisible border for resizing. */
  visibleFrame(window: bigint): Edges | null;
}

const DWMWA_EXTENDED_FRAME_BOUNDS = 9;
const PROCESS_QUERY_LIMITED_INFORMATION = 0x1000;
const LONGEST_PATH = 1024;
/** The record GUITHREADINFO of 64-bit Windows. */
const GUI_THREAD_INFO = { size: 72, focus: 16 };

const optional = <T>(load: () => T): T | null => {
  try {
    return load();
  } catch {
    return null;
  }
};

const bindProcesses = (kernel32: LibraryHandle) => ({
  open: kernel32.func('void * __stdcall OpenProcess(uint32_t access, int inherit, uint32_t pid)'),
  imageName: kernel32.func(
    'int __stdcall QueryFullProcessImageNameW(void *process, uint32_t flags, void *name, void *size)',
  ),
  close: kernel32.func('int __stdcall CloseHandle(void *object)'),
});

const bind = (): WindowsWindowCalls => {
  const { load } = foreignFunctions();
  const user32 = load('user32.dll');
  const getForegroundWindow = user32.func('void * __stdcall GetForegroundWindow()');
  const setForegroundWindow = user32.func('int __stdcall SetForegroundWindow(void *window)');
  const getWindowRect = user32.func('int __stdcall GetWindowRect(void *window, void *rect)');
  const getProcessId = user32.func('uint32_t __stdcall GetWindowThreadProcessId(void *window, void *pid)');
  const threadInfo = optional(() =>
    user32.func('int __stdcall GetGUIThreadInfo(uint32_t thread, void *info)'),
  );
  const isHungWindow = optional(() => user32.func('int __stdcall IsHungAppWindow(void *window)'));
  const windowAttribute = optional(() =>
    load('dwmapi.dll').func(
      'int32_t __stdcall DwmGetWindowAttribute(void *window, uint32_t attribute, void *value, uint32_t size)',
    ),
  );
  const processes = optional(() => bindProcesses(load('kernel32.dll')));

  const edgesOf = (rect: Buffer): Edges => ({
    left: rect.readInt32LE(0),
    top: rect.readInt32LE(4),
    right: rect.readInt32LE(8),
    bottom: rect.readInt32LE(12),
  });

  return {
    foreground: () => getForegroundWindow(),
    setForeground(window) {
      setForegroundWindow(window);
      return null;
    },
    isHung: (window) => isHungWindow && isHungWindow(window) !== 0,
    processId(window) {
      const pid = Buffer.alloc(4);
      getProcessId(window, pid);
      return pid.readUInt32LE();
    },
    processPath(pid) {
      const handle = processes?.open(PROCESS_QUERY_LIMITED_INFORMATION, 0, pid);
      if (!processes || !handle) return null;
      try {
        const name = Buffer.alloc(LONGEST_PATH * 2);
        const size = Buffer.alloc(4);
        size.writeUInt32LE(LONGEST_PATH);
        if (!processes.imageName(handle, 0, name, size)) return null;
        return name.toString('utf16le', 0, size.readUInt32LE() * 2);
      } finally {
        processes.close(handle);
      }
    },
    hasFocusedControl() {
      const info = Buffer.alloc(GUI_THREAD_INFO.size);
      info.writeUInt32LE(GUI_THREAD_INFO.size);
      if (!threadInfo?.(0, info)) return null;
      return info.readBigUInt64LE(GUI_THREAD_INFO.focus) !== 0n;
    },
    windowFrame(window) {
      const rect = Buffer.alloc(16);
      return getWindowRect(window, rect) ? edgesOf(rect) : null;
    },
    visibleFrame(window) {
      const rect = Buffer.alloc(16);
      const result = windowAttribute?.(window, DWMWA_EXTENDED_FRAME_BOUNDS, rect, rect.length);
      return result === 0 ? edgesOf(rect) : null;
    },
  };
};

let calls: WindowsWindowCalls | null | undefined;

/** Null, after one line in the log, where user32 cannot be loaded. */
export const windowsWindowCalls = (): WindowsWindowCalls | null => {
  if (calls !== undefined) return calls;
  try {
    calls = bind();
  } catch (error) {
    calls = null;
    log.info('user32 unavailable — restore is left to the OS:', error);
  }
  return calls;
};
