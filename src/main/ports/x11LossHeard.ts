import type { ForegroundWindowRef } from './foregroundWindow.ts';
import { foreignFunctions } from './foreignFunctions.ts';
import type { X11Display } from './x11Display.ts';
import { ATOM, x11Properties } from './x11Properties.ts';
import { clientOf, type SelectionNews } from './x11SelectionNews.ts';

/** Who hangs for longer is not waited for. */
const LIMIT_MS = 500;
const LOOK_EVERY_MS = 1;
const MOST_PROTOCOLS = 32;
const CLIENT_MESSAGE = 33;

/** Over once the client has answered the ping and got an answer to whatever it asked of the clipboard. */
export const hearing = (client: number, isPong: (message: readonly number[]) => boolean) => {
  let questions = 0;
  let open = 0;
  let answered = false;
  return {
    take(news: readonly SelectionNews[]) {
      for (const it of news) {
        if (it.kind === 'asked' && clientOf(it.requestor) === client) {
          questions += 1;
          open += 1;
        }
        if (it.kind === 'answered' && clientOf(it.requestor) === client) open -= 1;
        if (it.kind === 'message' && isPong(it.data)) answered = true;
      }
    },
    isOver: () => answered && open <= 0,
    asked: () => questions > 0,
  };
};

/**
 * LibreOffice asks for the new formats when it loses the clipboard, and until they are there it pastes what it had
 * copied. So: a ping, which an application answers behind all earlier events, then the end of its questions.
 */
export const lossHeard = (connection: X11Display, news: () => SelectionNews[]) => {
  const { display, xlib } = connection;
  const { decode } = foreignFunctions();
  const { atom, read } = x11Properties(connection);
  const sendEvent = xlib.func(
    'int XSendEvent(void *display, unsigned long window, int propagate, long mask, void *event)',
  );
  const sync = xlib.func('int XSync(void *display, int discard)');

  const answersPings = (window: number) =>
    read(window, 'WM_PROTOCOLS', ATOM.atom, MOST_PROTOCOLS, (data, items) =>
      Array.from(decode(data, 'unsigned long', items) as ArrayLike<number | bigint>, Number).includes(
        atom('_NET_WM_PING'),
      ),
    );
  let pings = 0;
  const ping = (window: number) => {
    pings += 1;
    const event = Buffer.alloc(192);
    event.writeInt32LE(CLIENT_MESSAGE, 0);
    event.writeBigUInt64LE(BigInt(window), 32);
    event.writeBigUInt64LE(BigInt(atom('WM_PROTOCOLS')), 40);
    event.writeInt32LE(32, 48);
    event.writeBigInt64LE(BigInt(atom('_NET_WM_PING')), 56);
    event.writeBigInt64LE(BigInt(pings), 64);
    event.writeBigInt64LE(BigInt(window), 72);
    sendEvent(display, window, 0, 0, event);
    sync(display, 0);
    return pings;
  };

  return async (target: ForegroundWindowRef | null): Promise<void> => {
    if (target === null || typeof target === 'bigint') return;
    const window = target.x11;
    const client = clientOf(window);
    sync(display, 0);
    const heard = news();
    const lost = heard.findLastIndex(
      (it) => it.kind === 'lost' && clientOf(it.window) === client && it.selection === atom('CLIPBOARD'),
    );
    if (lost < 0 || !answersPings(window)) return;

    const began = performance.now();
    const inTime = () => performance.now() - began < LIMIT_MS;
    let before = heard.slice(lost);
    let hadQuestions = true;
    // An answer may lead to the next question.
    while (hadQuestions && inTime()) {
      const number = ping(window);
      const { take, isOver, asked } = hearing(
        client,
        ([name, at]) => name === atom('_NET_WM_PING') && at === number,
      );
      take(before);
      before = [];
      while (!isOver() && inTime()) {
        await new Promise((resolve) => setTimeout(resolve, LOOK_EVERY_MS));
        take(news());
      }
      hadQuestions = asked();
    }
  };
};
