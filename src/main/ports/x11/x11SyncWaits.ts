import { foreignFunctions } from '../foreignFunctions.ts';
import type { X11Display } from './x11Display.ts';

const RELATIVE = 1;
const ABSOLUTE = 0;
const POSITIVE_COMPARISON = 2;
const CONDITION_SIZE = 32;
const OWN = 0;
const FIRST = 10;

/**
 * Lets the server read nothing more from `waiting` for a while. What was sent behind the wait lies in its hands already,
 * and happens also when this program hangs.
 */
export const x11SyncWaits = (waiting: X11Display, other: X11Display) => {
  const { load, decode } = foreignFunctions();
  const xext = load('libXext.so.6');
  const initialize = xext.func('int XSyncInitialize(void *display, void *major, void *minor)');
  const listCounters = xext.func('void *XSyncListSystemCounters(void *display, void *count)');
  const freeCounters = xext.func('void XSyncFreeSystemCounterList(void *counters)');
  // Its 64 bit value is a record of two halves, the upper one first.
  const createCounter = xext.func('unsigned long XSyncCreateCounter(void *display, uint64_t value)');
  const setCounter = xext.func('int XSyncSetCounter(void *display, unsigned long counter, uint64_t value)');
  const queryCounter = xext.func('int XSyncQueryCounter(void *display, unsigned long counter, void *value)');
  const setPriority = xext.func('int XSyncSetPriority(void *display, unsigned long client, int priority)');
  const awaitConditions = xext.func('int XSyncAwait(void *display, void *conditions, int count)');
  const sync = other.xlib.func('int XSync(void *display, int discard)');
  const flush = other.xlib.func('int XFlush(void *display)');

  const [major, minor] = [Buffer.alloc(4), Buffer.alloc(4)];
  for (const { display } of [waiting, other]) {
    if (!initialize(display, major, minor)) throw new Error('the X server has no SYNC');
  }
  const serverTime = () => {
    const count = Buffer.alloc(4);
    const counters = listCounters(other.display, count);
    if (!counters) return 0;
    const all = Array.from({ length: count.readInt32LE() }, (_, at) => ({
      name: decode.string(decode(counters, at * 24, 'void *')),
      id: Number(decode(counters, at * 24 + 8, 'unsigned long')),
    }));
    freeCounters(counters);
    return all.find(({ name }) => name === 'SERVERTIME')?.id ?? 0;
  };
  const clock = serverTime();
  if (!clock) throw new Error('the X server has no clock');
  const swapHalves = (value: bigint) => BigInt.asUintN(64, (value << 32n) | (value >> 32n));
  const reached = Number(createCounter(other.display, 0n));
  sync(other.display, 0);

  const now = Buffer.alloc(8);
  const conditions = Buffer.alloc(2 * CONDITION_SIZE);
  const setCondition = (at: number, counter: number, type: number, value: bigint) => {
    conditions.writeBigUInt64LE(BigInt(counter), at);
    conditions.writeInt32LE(type, at + 8);
    conditions.writeBigUInt64LE(swapHalves(value), at + 12);
    conditions.writeInt32LE(POSITIVE_COMPARISON, at + 20);
  };
  const wait = (number: number, timeType: number, time: bigint) => {
    setCondition(0, clock, timeType, time);
    setCondition(CONDITION_SIZE, reached, ABSOLUTE, BigInt(number));
    awaitConditions(waiting.display, conditions, 2);
  };
  return {
    /** Until `reach` was called with the number or a higher one, or the time is over. */
    until: (number: number, limitMs: number) => wait(number, RELATIVE, BigInt(limitMs)),
    /** The same with the server's clock, for several waits with one end. */
    untilTime: (number: number, time: bigint) => wait(number, ABSOLUTE, time),
    /** The server's clock after so many milliseconds. */
    timeIn(ms: number): bigint {
      queryCounter(other.display, clock, now);
      return swapHalves(now.readBigUInt64LE()) + BigInt(ms);
    },
    /** What was waited for happens before the server listens to anybody else, such as to a change of windows. */
    comeFirst() {
      for (const { display } of [waiting, other]) setPriority(display, OWN, FIRST);
    },
    reach(number: number) {
      setCounter(other.display, reached, swapHalves(BigInt(number)));
      flush(other.display);
    },
  };
};
