import { logger } from '#main/log.ts';
import { foreignFunctions } from '../foreignFunctions.ts';

const log = logger('contextEngineMac');

/** An object of the system; whoever gets one releases it. */
export type AxRef = bigint;

export interface AxAnswer {
  /** 0 for a success. */
  code: number;
  value: AxRef | null;
}

export interface AxRange {
  location: number;
  length: number;
}

/** macOS's accessibility calls with plain answers; only `ok` answers hold a value. */
export interface MacAccessibility {
  systemWide(): AxRef | null;
  application(pid: number): AxRef | null;
  copy(element: AxRef, attribute: string): AxAnswer;
  copyFor(element: AxRef, attribute: string, parameter: AxRef): AxAnswer;
  set(element: AxRef, attribute: string, value: AxRef): number;
  /** False where the system's own "true" can't be had. */
  setTrue(element: AxRef, attribute: string): number | false;
  pidOf(element: AxRef): number;
  /** Empty for what is no text, or too long a one. */
  textOf(value: AxRef): string;
  makeRange(range: AxRange): AxRef | null;
  rangeOf(value: AxRef): AxRange | null;
  /** As many numbers as a point (2), a size (2) or a rectangle (4) has. */
  numbersOf(value: AxRef, kind: 'point' | 'size' | 'rect'): number[] | null;
  release(object: AxRef): void;
}

const UTF8 = 134217984;
const TEXT_BYTES = 65_536;
const KINDS = { point: [1, 2], size: [2, 2], rect: [3, 4] } as const;
const RANGE = 4;

const bind = (): MacAccessibility => {
  const { load, decode } = foreignFunctions();
  const services = load('/System/Library/Frameworks/ApplicationServices.framework/ApplicationServices');
  const foundation = load('/System/Library/Frameworks/CoreFoundation.framework/CoreFoundation');
  const createSystemWide = services.func('uintptr_t AXUIElementCreateSystemWide()');
  const createApplication = services.func('uintptr_t AXUIElementCreateApplication(int pid)');
  const copyValue = services.func(
    'int AXUIElementCopyAttributeValue(uintptr_t element, uintptr_t attribute, void *value)',
  );
  const copyParameterized = services.func(
    'int AXUIElementCopyParameterizedAttributeValue(uintptr_t element, uintptr_t attribute, uintptr_t parameter, void *value)',
  );
  const setValue = services.func(
    'int AXUIElementSetAttributeValue(uintptr_t element, uintptr_t attribute, uintptr_t value)',
  );
  const createValue = services.func('uintptr_t AXValueCreate(uint32_t type, void *value)');
  const getValue = services.func('bool AXValueGetValue(uintptr_t value, uint32_t type, void *result)');
  const getPid = services.func('int AXUIElementGetPid(uintptr_t element, void *pid)');
  const makeString = foundation.func(
    'uintptr_t CFStringCreateWithCString(void *allocator, const char *text, uint32_t encoding)',
  );
  const getString = foundation.func(
    'bool CFStringGetCString(uintptr_t text, void *buffer, long size, uint32_t encoding)',
  );
  const release = foundation.func('void CFRelease(uintptr_t object)');
  const typeOf = foundation.func('unsigned long CFGetTypeID(uintptr_t object)');

  const refOf = (value: number | bigint): AxRef | null => (value ? BigInt(value) : null);
  const out = Buffer.alloc(8);
  const text = Buffer.alloc(TEXT_BYTES);

  /** Only what surely is the system's own value may be set in other applications. */
  const findTrue = (): AxRef | null => {
    try {
      const value = refOf(decode(foundation.symbol('kCFBooleanTrue'), 'uintptr_t') as bigint);
      const booleanType = foundation.func('unsigned long CFBooleanGetTypeID()')();
      const isTrue = foundation.func('bool CFBooleanGetValue(uintptr_t value)');
      return value && typeOf(value) === booleanType && isTrue(value) ? value : null;
    } catch {
      return null;
    }
  };
  const systemTrue = findTrue();

  const named = <T>(attribute: string, use: (name: AxRef) => T): T => {
    const name = refOf(makeString(null, attribute, UTF8));
    if (!name) throw new Error(`no name for ${attribute}`);
    try {
      return use(name);
    } finally {
      release(name);
    }
  };
  const answer = (ask: () => number): AxAnswer => {
    out.fill(0);
    const code = ask();
    return { code, value: code === 0 ? refOf(out.readBigUInt64LE()) : null };
  };

  return {
    systemWide: () => refOf(createSystemWide()),
    application: (pid) => refOf(createApplication(pid)),
    copy: (element, attribute) => named(attribute, (name) => answer(() => copyValue(element, name, out))),
    copyFor: (element, attribute, parameter) =>
      named(attribute, (name) => answer(() => copyParameterized(element, name, parameter, out))),
    set: (element, attribute, value) => named(attribute, (name) => setValue(element, name, value)),
    setTrue: (element, attribute) =>
      systemTrue !== null && named(attribute, (name) => setValue(element, name, systemTrue)),
    pidOf: (element) => (getPid(element, out) === 0 ? out.readInt32LE() : 0),
    textOf(value) {
      if (!getString(value, text, TEXT_BYTES, UTF8)) return '';
      return text.toString('utf8', 0, text.indexOf(0));
    },
    makeRange({ location, length }) {
      const range = Buffer.alloc(16);
      range.writeBigInt64LE(BigInt(location), 0);
      range.writeBigInt64LE(BigInt(length), 8);
      return refOf(createValue(RANGE, range));
    },
    rangeOf(value) {
      const range = Buffer.alloc(16);
      if (!getValue(value, RANGE, range)) return null;
      return { location: Number(range.readBigInt64LE(0)), length: Number(range.readBigInt64LE(8)) };
    },
    numbersOf(value, kind) {
      const [type, count] = KINDS[kind];
      const numbers = Buffer.alloc(8 * count);
      if (!getValue(value, type, numbers)) return null;
      return Array.from({ length: count }, (_, at) => numbers.readDoubleLE(8 * at));
    },
    release,
  };
};

let bound: MacAccessibility | null | undefined;

/** Bound on first use; null for good where the system refuses. */
export const macAccessibility = (): MacAccessibility | null => {
  if (bound !== undefined) return bound;
  bound = null;
  try {
    bound = bind();
  } catch (error) {
    log.info('AX unavailable, using the keystroke path:', error);
  }
  return bound;
};
