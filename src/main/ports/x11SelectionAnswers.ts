import { foreignFunctions } from './foreignFunctions.ts';
import type { X11Display } from './x11Display.ts';

/** One application's answer to another one that pastes. */
export interface SelectionAnswer {
  requestor: number;
  /** The format's atom. */
  target: number;
}

const ALL_CLIENTS = 3;
const FROM_SERVER = 0;
const SELECTION_NOTIFY = 31;
/** In the server's record of what it delivers. */
const RANGE = { size: 32, deliveredEvents: 16 };
const INTERCEPTED = { category: 24, data: 32 };
const EVENT = { length: 32, requestor: 8, target: 16, property: 20 };

/**
 * Hears of every paste on the display. Both connections must be its own; `read` calls `listener` for what has come
 * since the last time, without a question to the server.
 */
export const x11SelectionAnswers = (control: X11Display, data: X11Display) => {
  const koffi = foreignFunctions();
  const xtst = koffi.load('libXtst.so.6');
  const createContext = xtst.func(
    'unsigned long XRecordCreateContext(void *display, int flags, void *clients, int clientCount, void *ranges, int rangeCount)',
  );
  const enable = xtst.func(
    'int XRecordEnableContextAsync(void *display, unsigned long context, void *callback, void *closure)',
  );
  const processReplies = xtst.func('void XRecordProcessReplies(void *display)');
  const freeData = xtst.func('void XRecordFreeData(void *data)');
  const sync = control.xlib.func('int XSync(void *display, int discard)');

  const clients = Buffer.alloc(8);
  clients.writeBigUInt64LE(BigInt(ALL_CLIENTS));
  const range = Buffer.alloc(RANGE.size);
  range.fill(SELECTION_NOTIFY, RANGE.deliveredEvents, RANGE.deliveredEvents + 2);
  const ranges = Buffer.alloc(8);
  ranges.writeBigUInt64LE(BigInt(koffi.address(range)));
  const context = createContext(control.display, 0, clients, 1, ranges, 1);
  if (!context) throw new Error('the X server does not tell of pastes');
  sync(control.display, 0);

  let heard: SelectionAnswer[] = [];
  const onData = (_closure: unknown, intercepted: unknown) => {
    if (koffi.decode(intercepted, INTERCEPTED.category, 'int') === FROM_SERVER) {
      const address = koffi.decode(intercepted, INTERCEPTED.data, 'void *');
      const event = Buffer.from(koffi.decode(address, 'uint8_t', EVENT.length) as Uint8Array);
      if (event.readUInt32LE(EVENT.property) !== 0) {
        heard.push({
          requestor: event.readUInt32LE(EVENT.requestor),
          target: event.readUInt32LE(EVENT.target),
        });
      }
    }
    freeData(intercepted);
  };
  const callback = koffi.register(onData, koffi.pointer(koffi.proto('void', ['void *', 'void *'])));
  if (!enable(data.display, context, callback, null)) throw new Error('the X server records nothing');

  return (): SelectionAnswer[] => {
    processReplies(data.display);
    const answers = heard;
    heard = [];
    return answers;
  };
};
