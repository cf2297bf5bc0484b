import x11, { type XEvent } from 'x11';
import { type ClipContent, encode, targetsOf, USUAL_TYPES } from './clipFormats.ts';
import type { XDisplay } from './xDisplay.ts';

/** The X server takes no request above 256 KB: what is larger goes in pieces. */
const PIECE = 128 * 1024;
const PIECE_LIMIT_MS = 5000;

const REPLACE = 0;
const PROPERTY_DELETED = 1;

export interface SelectionOwner {
  /** What we hold, or undefined when another application has copied since. */
  content(): Promise<ClipContent | undefined>;
  /** Takes the selection over; with no content it is emptied. */
  offer(content: ClipContent): Promise<void>;
  /** Asks a clipboard manager, where there is one, to keep the content when we end. */
  handOver(): Promise<void>;
}

interface Offer {
  content: ClipContent;
  answers: Map<number, { type: number; format: 8 | 32; data: () => Buffer | number[] }>;
}

/** Holds a selection such as "CLIPBOARD" and answers the applications that paste from it. */
export const selectionOwner = async (display: XDisplay, name: string): Promise<SelectionOwner> => {
  const { x } = display;
  const window = display.createWindow();
  const [selection, TARGETS, MULTIPLE, TIMESTAMP, INCR, ATOM, ATOM_PAIR, INTEGER, UTF8_STRING] =
    (await Promise.all(
      [name, 'TARGETS', 'MULTIPLE', 'TIMESTAMP', 'INCR', 'ATOM', 'ATOM_PAIR', 'INTEGER', 'UTF8_STRING'].map(
        display.atom,
      ),
    )) as [number, number, number, number, number, number, number, number, number];

  let current: Offer | undefined;
  /** The number of the request by which we took the selection: older events speak of an earlier time. */
  let takenAt = 0;
  /** When we took the selection, on the server's clock. */
  let takenTime = 0;

  await Promise.all(USUAL_TYPES.flatMap(targetsOf).map(display.atom));

  const prepare = async (content: ClipContent): Promise<Offer> => {
    const answers: Offer['answers'] = new Map();
    for (const [type, data] of content) {
      for (const target of targetsOf(type)) {
        const id = await display.atom(target);
        answers.set(id, {
          type: target === 'TEXT' ? UTF8_STRING : id,
          format: 8,
          data: () => encode(type, target, data),
        });
      }
    }
    answers.set(TIMESTAMP, { type: INTEGER, format: 32, data: () => [takenTime] });
    answers.set(TARGETS, { type: ATOM, format: 32, data: () => [...answers.keys(), MULTIPLE] });
    return { content, answers };
  };

  const sendInPieces = (requestor: number, property: number, type: number, data: Buffer) => {
    let sent = 0;
    let timer: NodeJS.Timeout;
    const stop = () => {
      clearTimeout(timer);
      unsubscribe();
    };
    const wait = () => {
      clearTimeout(timer);
      timer = setTimeout(stop, PIECE_LIMIT_MS);
      timer.unref();
    };
    const unsubscribe = display.onEvent((event) => {
      if (event.name !== 'PropertyNotify' || event.wid !== requestor) return;
      if (event.atom !== property || event.state !== PROPERTY_DELETED) return;
      const piece = data.subarray(sent, sent + PIECE);
      x.ChangeProperty(REPLACE, requestor, property, type, 8, piece);
      sent += piece.length;
      // An empty piece tells the reader that it has everything.
      if (piece.length === 0) stop();
      else wait();
    });
    x.ChangeWindowAttributes(requestor, { eventMask: x11.eventMask.PropertyChange! });
    x.ChangeProperty(REPLACE, requestor, property, INCR, 32, [data.length]);
    wait();
  };

  const answer = (requestor: number, target: number, property: number): boolean => {
    const found = current?.answers.get(target);
    if (!found) return false;
    const data = found.data();
    if (Buffer.isBuffer(data) && data.length > PIECE) sendInPieces(requestor, property, found.type, data);
    else x.ChangeProperty(REPLACE, requestor, property, found.type, found.format, data);
    return true;
  };

  const answerSeveral = async (requestor: number, property: number) => {
    const pairs = (await display.property(requestor, property))?.data;
    if (!pairs) return false;
    const results: number[] = [];
    for (let at = 0; at + 8 <= pairs.length; at += 8) {
      const target = pairs.readUInt32LE(at);
      const into = pairs.readUInt32LE(at + 4);
      results.push(target, answer(requestor, target, into) ? into : 0);
    }
    x.ChangeProperty(REPLACE, requestor, property, ATOM_PAIR, 32, results);
    return true;
  };

  const onRequest = async (event: XEvent) => {
    const requestor = event.requestor as number;
    const target = event.target as number;
    // Old applications name no property; the target's name serves then.
    const property = (event.property as number) || target;
    const done =
      target === MULTIPLE ? await answerSeveral(requestor, property) : answer(requestor, target, property);
    x.SendEvent(requestor, false, 0, {
      name: 'SelectionNotify',
      seq: 0,
      time: event.time!,
      requestor,
      selection,
      target,
      property: done ? property : 0,
    });
  };

  display.onEvent((event) => {
    if (event.name === 'PropertyNotify' && event.wid === window) takenTime = event.time as number;
    if (event.owner !== window || event.selection !== selection) return;
    if (event.name === 'SelectionRequest') void onRequest(event);
    if (event.name === 'SelectionClear' && (event.seq as number) >= takenAt) current = undefined;
  });

  const ownerNow = () =>
    new Promise<number>((resolve) => x.GetSelectionOwner(selection, (_, owner) => resolve(owner)));

  return {
    async content() {
      // The answer comes after every event that was on its way.
      return current && (await ownerNow()) === window ? current?.content : undefined;
    },
    async offer(content) {
      const next = content.size > 0 ? await prepare(content) : undefined;
      // What we hold already is replaced as of the time when we took it: a user who copies or selects something in
      // this very moment would lose it otherwise, since the later claim wins.
      x.SetSelectionOwner(next ? window : 0, selection, current && takenTime);
      current = next;
      takenAt = x.seq_num;
      // The property changes nothing; its event tells the server's time.
      x.ChangeProperty(REPLACE, window, selection, INTEGER, 32, []);
      // A later offer may have taken it meanwhile.
      if ((await ownerNow()) !== window && current === next) current = undefined;
    },
    async handOver() {
      if (!current) return;
      const manager = await display.atom('CLIPBOARD_MANAGER');
      const owner = await new Promise<number>((resolve) =>
        x.GetSelectionOwner(manager, (_, id) => resolve(id)),
      );
      if (!owner) return;
      await new Promise<void>((resolve) => {
        const timer = setTimeout(resolve, 500);
        display.onEvent((event) => {
          if (event.name !== 'SelectionNotify' || event.requestor !== window) return;
          clearTimeout(timer);
          resolve();
        });
        void display.atom('SAVE_TARGETS').then((save) => x.ConvertSelection(window, manager, save, save));
      });
    },
  };
};
