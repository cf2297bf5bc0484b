import { foreignFunctions } from '../foreignFunctions.ts';
import type { X11Display } from './x11Display.ts';

/** What an application hears of the clipboard, by the window that hears it. */
export type SelectionNews =
  | { kind: 'lost'; window: number; selection: number }
  /** Another application asks it for a text, or for the list of formats. */
  | { kind: 'asked'; window: number; requestor: number }
  /** `target` is the format's atom, `property` where the answer lies; nothing was given when it is refused. */
  | { kind: 'answered'; requestor: number; target: number; property: number; refused: boolean }
  /** A message to the window manager, such as the answer to a ping. */
  | { kind: 'message'; data: readonly number[] };

/** Resource ids carry the number of their application above these bits. */
export const CLIENT_BITS = 21;
export const clientOf = (id: number): number => id >>> CLIENT_BITS;

const ALL_CLIENTS = 3;
const FROM_SERVER = 0;
const [SELECTION_CLEAR, SELECTION_REQUEST, SELECTION_NOTIFY, CLIENT_MESSAGE] = [29, 30, 31, 33];
/** The bit of events that an application has sent. */
const SENT = 0x80;
/** In the server's record of what it delivers. */
const RANGE = { size: 32, deliveredEvents: 16 };
const INTERCEPTED = { category: 24, data: 32 };
const EVENT_LENGTH = 32;

const newsOf = (event: Buffer): SelectionNews | null => {
  const at = (offset: number) => event.readUInt32LE(offset);
  const type = event[0]! & ~SENT;
  if (type === SELECTION_CLEAR) return { kind: 'lost', window: at(8), selection: at(12) };
  if (type === SELECTION_REQUEST) return { kind: 'asked', window: at(8), requestor: at(12) };
  if (type === SELECTION_NOTIFY) {
    const property = at(20);
    return { kind: 'answered', requestor: at(8), target: at(16), property, refused: property === 0 };
  }
  // A ping names the window that it goes to, and its answer the same one on the way to the window manager.
  if (type === CLIENT_MESSAGE && at(4) !== at(20)) {
    return { kind: 'message', data: [at(12), at(16), at(20)] };
  }
  return null;
};

/**
 * Hears of every paste on the display, and of who loses the clipboard, without a question to the server. Both
 * connections must be its own. `hear` is told at once, whoever reads.
 */
export const x11SelectionNews = (
  control: X11Display,
  data: X11Display,
  hear: (news: SelectionNews) => void,
) => {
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
  range.set([SELECTION_CLEAR, CLIENT_MESSAGE], RANGE.deliveredEvents);
  const ranges = Buffer.alloc(8);
  ranges.writeBigUInt64LE(BigInt(koffi.address(range)));
  const context = createContext(control.display, 0, clients, 1, ranges, 1);
  if (!context) throw new Error('the X server does not tell of pastes');
  sync(control.display, 0);

  let heard: SelectionNews[] = [];
  const onData = (_closure: unknown, intercepted: unknown) => {
    if (koffi.decode(intercepted, INTERCEPTED.category, 'int') === FROM_SERVER) {
      const address = koffi.decode(intercepted, INTERCEPTED.data, 'void *');
      const news = newsOf(Buffer.from(koffi.decode(address, 'uint8_t', EVENT_LENGTH) as Uint8Array));
      if (news) {
        heard.push(news);
        hear(news);
      }
    }
    freeData(intercepted);
  };
  const callback = koffi.register(onData, koffi.pointer(koffi.proto('void', ['void *', 'void *'])));
  if (!enable(data.display, context, callback, null)) throw new Error('the X server records nothing');

  return {
    /** What has come since the last time. */
    read(): SelectionNews[] {
      processReplies(data.display);
      const news = heard;
      heard = [];
      return news;
    },
    /** Lets `hear` know, and keeps it for the next reader. */
    listen: () => void processReplies(data.display),
  };
};
