import type { ForegroundWindowRef } from '../foregroundWindow.ts';
import type { X11Display } from './x11Display.ts';
import type { X11Pings } from './x11Pings.ts';
import { x11Properties } from './x11Properties.ts';
import { clientOf, type SelectionNews } from './x11SelectionNews.ts';

/** Who hangs for longer is not waited for. */
const LIMIT_MS = 500;
const LOOK_EVERY_MS = 1;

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
export const lossHeard = (connection: X11Display, pings: X11Pings, news: () => SelectionNews[]) => {
  const { display, xlib } = connection;
  const { atom } = x11Properties(connection);
  const sync = xlib.func('int XSync(void *display, int discard)');

  return async (target: ForegroundWindowRef | null): Promise<void> => {
    if (target === null || typeof target === 'bigint') return;
    const window = target.x11;
    const client = clientOf(window);
    sync(display, 0);
    const heard = news();
    const lost = heard.findLastIndex(
      (it) => it.kind === 'lost' && clientOf(it.window) === client && it.selection === atom('CLIPBOARD'),
    );
    if (lost < 0) return;

    const began = performance.now();
    const inTime = () => performance.now() - began < LIMIT_MS;
    let before = heard.slice(lost);
    let hadQuestions = true;
    // An answer may lead to the next question.
    while (hadQuestions && inTime()) {
      const number = pings.ping(window);
      if (number === null) return;
      const { take, isOver, asked } = hearing(client, (message) => pings.answeredBy(message) === number);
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
