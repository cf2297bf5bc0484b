/** Windows keeps a program's keys from programs with more rights: how many rights each has, and what the user does. */
import { logger } from '../../log.ts';
import { foreignFunctions } from '../foreignFunctions.ts';

const log = logger('processIntegrity');

const TOKEN_QUERY = 8;
const TOKEN_INTEGRITY_LEVEL = 25;
const PROCESS_QUERY_LIMITED_INFORMATION = 0x1000;
const LONGEST_LABEL = 256;

export interface InputActivity {
  /** When a key or the mouse was last touched, on the system's clock. */
  lastInputTick: number | null;
  cursor: { x: number; y: number } | null;
}

/** The calls to Windows, with plain answers; null is what can't be told. */
export interface WindowsIntegrity {
  ofThisProcess(): number | null;
  ofProcess(pid: number): number | null;
  foregroundProcess(): number | null;
  readInputActivity(): InputActivity;
}

const bind = (): WindowsIntegrity => {
  const koffi = foreignFunctions();
  const [user32, kernel32, advapi32] = ['user32.dll', 'kernel32.dll', 'advapi32.dll'].map((name) =>
    koffi.load(name),
  ) as [ReturnType<typeof koffi.load>, ReturnType<typeof koffi.load>, ReturnType<typeof koffi.load>];
  const foregroundWindow = user32.func('void * __stdcall GetForegroundWindow()');
  const threadOf = user32.func('uint32_t __stdcall GetWindowThreadProcessId(void *window, void *pid)');
  const lastInput = user32.func('int __stdcall GetLastInputInfo(void *info)');
  const cursorPlace = user32.func('int __stdcall GetCursorPos(void *point)');
  const openProcess = kernel32.func(
    'void * __stdcall OpenProcess(uint32_t access, int inherit, uint32_t pid)',
  );
  const thisProcess = kernel32.func('void * __stdcall GetCurrentProcess()');
  const closeHandle = kernel32.func('int __stdcall CloseHandle(void *handle)');
  const openToken = advapi32.func(
    'int __stdcall OpenProcessToken(void *process, uint32_t access, void *token)',
  );
  const tokenInformation = advapi32.func(
    'int __stdcall GetTokenInformation(void *token, int kind, void *buffer, uint32_t size, void *needed)',
  );
  const partCount = advapi32.func('uint8_t * __stdcall GetSidSubAuthorityCount(void *sid)');
  const partAt = advapi32.func('uint32_t * __stdcall GetSidSubAuthority(void *sid, uint32_t index)');

  const levelOfToken = (token: bigint): number | null => {
    const needed = Buffer.alloc(4);
    tokenInformation(token, TOKEN_INTEGRITY_LEVEL, null, 0, needed);
    const size = needed.readUInt32LE();
    if (size === 0 || size > LONGEST_LABEL) return null;
    const label = Buffer.alloc(size);
    if (!tokenInformation(token, TOKEN_INTEGRITY_LEVEL, label, size, needed)) return null;
    // The label begins with a pointer to the identifier, whose last part is the level.
    const sid = label.readBigUInt64LE();
    if (sid === 0n) return null;
    const count: number = koffi.decode(partCount(sid), 'uint8_t');
    return count === 0 ? null : koffi.decode(partAt(sid, count - 1), 'uint32_t');
  };

  const levelOf = (process: unknown): number | null => {
    const handle = Buffer.alloc(8);
    if (!openToken(process, TOKEN_QUERY, handle)) return null;
    const token = handle.readBigUInt64LE();
    try {
      return levelOfToken(token);
    } finally {
      closeHandle(token);
    }
  };

  return {
    ofThisProcess: () => levelOf(thisProcess()),
    ofProcess(pid) {
      const process: unknown = pid > 0 ? openProcess(PROCESS_QUERY_LIMITED_INFORMATION, 0, pid) : null;
      if (!process) return null;
      try {
        return levelOf(process);
      } finally {
        closeHandle(process);
      }
    },
    foregroundProcess() {
      const window: unknown = foregroundWindow();
      const pid = Buffer.alloc(4);
      return window && threadOf(window, pid) !== 0 ? pid.readUInt32LE() : null;
    },
    readInputActivity() {
      const info = Buffer.alloc(8);
      info.writeUInt32LE(info.length);
      const point = Buffer.alloc(8);
      return {
        lastInputTick: lastInput(info) ? info.readUInt32LE(4) : null,
        cursor: cursorPlace(point) ? { x: point.readInt32LE(0), y: point.readInt32LE(4) } : null,
      };
    },
  };
};

let calls: WindowsIntegrity | null | undefined;

/** Null off Windows, and after one line in the log where the calls can't be had. */
export const windowsIntegrity = (): WindowsIntegrity | null => {
  if (calls !== undefined) return calls;
  calls = null;
  if (process.platform !== 'win32') return calls;
  try {
    calls = bind();
  } catch (error) {
    log.info('Windows bindings unavailable — integrity unknown:', error);
  }
  return calls;
};
