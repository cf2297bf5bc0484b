import { logger } from '../../log.ts';
import type { ScreenRect } from '../foregroundWindow.ts';
import { foreignFunctions } from '../foreignFunctions.ts';

const log = logger('foregroundWindow');

export interface MacWindowEntry {
  layer: number | null;
  pid: number | null;
  /** The window's place and size, not rounded. */
  bounds(): ScreenRect | null;
}

/** The calls to macOS about windows and their processes, with plain answers. */
export interface MacWindowCalls {
  /** Hands over the windows on screen, front to back; null without a list. */
  withWindowList<T>(
    read: (count: number, entryAt: (index: number) => MacWindowEntry | null) => T | null,
  ): T | null;
  processPath(pid: number): string | null;
}

const ON_SCREEN_WITHOUT_DESKTOP = 17;
const UTF8 = 134217984;
const SINT64 = 4;
const LONGEST_PATH = 4096;

const bindWindowList = (): MacWindowCalls['withWindowList'] => {
  const { load } = foreignFunctions();
  const graphics = load('/System/Library/Frameworks/CoreGraphics.framework/CoreGraphics');
  const foundation = load('/System/Library/Frameworks/CoreFoundation.framework/CoreFoundation');
  const copyWindowInfo = graphics.func(
    'void *CGWindowListCopyWindowInfo(uint32_t option, uint32_t relativeTo)',
  );
  const makeRect = graphics.func('bool CGRectMakeWithDictionaryRepresentation(void *dictionary, void *rect)');
  const countOf = foundation.func('long CFArrayGetCount(void *array)');
  const valueAt = foundation.func('void *CFArrayGetValueAtIndex(void *array, long index)');
  const lookUp = foundation.func('void *CFDictionaryGetValue(void *dictionary, void *key)');
  const numberValue = foundation.func('bool CFNumberGetValue(void *number, long type, void *value)');
  const release = foundation.func('void CFRelease(void *object)');
  const makeString = foundation.func(
    'void *CFStringCreateWithCString(void *allocator, const char *text, uint32_t encoding)',
  );
  const key = (name: string): unknown => {
    const made: unknown = makeString(null, name, UTF8);
    if (!made) throw new Error(`no key ${name}`);
    return made;
  };
  const [layerKey, pidKey, boundsKey] = ['kCGWindowLayer', 'kCGWindowOwnerPID', 'kCGWindowBounds'].map(key);

  const numberIn = (entry: unknown, name: unknown) => {
    const number = lookUp(entry, name);
    const value = Buffer.alloc(8);
    return number && numberValue(number, SINT64, value) ? Number(value.readBigInt64LE()) : null;
  };
  const boundsOf = (entry: unknown): ScreenRect | null => {
    const dictionary = lookUp(entry, boundsKey);
    const rect = Buffer.alloc(32);
    if (!dictionary || !makeRect(dictionary, rect)) return null;
    const [x, y, width, height] = [0, 8, 16, 24].map((at) => rect.readDoubleLE(at)) as [
      number,
      number,
      number,
      number,
    ];
    return { x, y, width, height };
  };

  return (read) => {
    const list = copyWindowInfo(ON_SCREEN_WITHOUT_DESKTOP, 0);
    if (!list) return null;
    try {
      return read(countOf(list), (index) => {
        const entry = valueAt(list, index);
        if (!entry) return null;
        return {
          layer: numberIn(entry, layerKey),
          pid: numberIn(entry, pidKey),
          bounds: () => boundsOf(entry),
        };
      });
    } finally {
      release(list);
    }
  };
};

/** Binds on first use and remembers what is unavailable. */
export const macWindowCalls = (): MacWindowCalls => {
  let windowList: MacWindowCalls['withWindowList'] | null | undefined;
  let pidPath: ((pid: number, path: Buffer, size: number) => number) | null | undefined;
  return {
    withWindowList(read) {
      if (windowList === undefined) {
        try {
          windowList = bindWindowList();
        } catch (error) {
          windowList = null;
          log.info('CoreGraphics unavailable — mac window anchor disabled:', error);
        }
      }
      return windowList?.(read) ?? null;
    },
    processPath(pid) {
      if (pidPath === undefined) {
        pidPath = null;
        pidPath = foreignFunctions()
          .load('/usr/lib/libproc.dylib')
          .func('int proc_pidpath(int pid, void *path, uint32_t size)');
      }
      const path = Buffer.alloc(LONGEST_PATH);
      const length = pidPath?.(pid, path, LONGEST_PATH) ?? 0;
      return length > 0 ? path.toString('utf8', 0, length) : null;
    },
  };
};
