/** Reads what applications and the desktop's input method say to each other. */
import { DBUS_TYPE, type DbusMessage } from './dbusClient.ts';

export type InputMethodNews =
  | { engine: string }
  | { code: number; isKept: boolean }
  /** The key kept last goes to the application after all, behind what was committed. */
  | { isHandedOn: true }
  | { committed: string }
  | { isComposing: boolean };

export type ReadTalk = (message: DbusMessage) => InputMethodNews[];

/** Ctrl, Alt and the Windows key: such a press is a command, and no part of a text. */
const COMMAND = 4 | 8 | 64;
const MOST_OPEN = 64;

/** A value of any type comes with its type. */
const contentOf = (variant: unknown): unknown => (variant as [unknown, unknown[]] | undefined)?.[1]?.[0];

/** The questions about keys that are still open, by who asks and the number of the question. */
const openQuestions = () => {
  const codes = new Map<string, number>();
  return {
    ask({ sender, serial }: DbusMessage, code: number) {
      codes.set(`${sender} ${serial}`, code);
      const [oldest] = codes.keys();
      if (codes.size > MOST_OPEN && oldest !== undefined) codes.delete(oldest);
    },
    answer({ destination, replySerial }: DbusMessage): number | undefined {
      const question = `${destination} ${replySerial}`;
      const code = codes.get(question);
      codes.delete(question);
      return code;
    },
    areOpen: () => codes.size > 0,
  };
};

const FCITX_CONTEXT = 'org.fcitx.Fcitx.InputContext1';
export const FCITX_ENGINE_RULES = [`type='signal',interface='${FCITX_CONTEXT}',member='CurrentIM'`];
export const FCITX_RULES = [
  `type='signal',interface='${FCITX_CONTEXT}'`,
  `type='method_call',interface='${FCITX_CONTEXT}',member='ProcessKeyEvent'`,
  `type='method_call',interface='${FCITX_CONTEXT}',member='ProcessKeyEventBatch'`,
  `type='method_return',sender='org.fcitx.Fcitx5'`,
];
/** X11 counts its keys from 8 on. */
const X11_CODES = 8;
/** What happened at one key, where the answer brings it along. */
const BATCHED = { committed: 0, composing: 1, handedOn: 2 };

export const readFcitx = (): ReadTalk => {
  const questions = openQuestions();
  const composing = (segments: unknown) => ({ isComposing: Array.isArray(segments) && segments.length > 0 });

  return (message) => {
    const { type, member, body = [] } = message;
    if (type === DBUS_TYPE.call) {
      const [, code, state, isRelease] = body as [number, number, number, boolean];
      if (!isRelease && (state & COMMAND) === 0) questions.ask(message, code - X11_CODES);
      return [];
    }
    if (type === DBUS_TYPE.answer) {
      const code = questions.answer(message);
      if (code === undefined) return [];
      const events = (body.length > 1 ? body[0] : []) as [number, unknown][];
      const news = events.flatMap(([kind, variant]): InputMethodNews[] => {
        if (kind === BATCHED.committed) return [{ committed: String(contentOf(variant)) }];
        return kind === BATCHED.composing ? [composing((contentOf(variant) as unknown[])[0])] : [];
      });
      const isKept = body.at(-1) === true && !events.some(([kind]) => kind === BATCHED.handedOn);
      return isKept ? [{ code, isKept }, ...news] : [...news, { code, isKept }];
    }
    if (member === 'CurrentIM') return [{ engine: String(body[1]) }, { isComposing: false }];
    if (member === 'CommitString') return [{ committed: String(body[0]) }];
    if (member === 'ForwardKey') return body[2] === true ? [] : [{ isHandedOn: true }];
    return member === 'UpdateFormattedPreedit' ? [composing(body[0])] : [];
  };
};

const IBUS = 'org.freedesktop.IBus';
export const IBUS_ENGINE_RULES = [`type='signal',interface='${IBUS}',member='GlobalEngineChanged'`];
export const IBUS_RULES = [
  ...IBUS_ENGINE_RULES,
  `type='method_call',interface='${IBUS}.InputContext',member='ProcessKeyEvent'`,
  `type='method_call',interface='${IBUS}.InputContext',member='FocusIn'`,
  `type='method_return'`,
  ...['CommitText', 'ForwardKeyEvent', 'UpdatePreeditText', 'HidePreeditText'].map(
    (member) => `type='signal',interface='${IBUS}.Engine',member='${member}'`,
  ),
];
const IBUS_RELEASE = 1 << 30;

/** A text comes as a record: its type, attachments, the text itself. */
const ibusText = (variant: unknown): string =>
  String((contentOf(variant) as unknown[] | undefined)?.[2] ?? '');

export const readIbus = (): ReadTalk => {
  const questions = openQuestions();
  let focused = '';
  let isHandedOn = false;
  /** What a key brings about comes before the answer about the key itself. */
  let brought: InputMethodNews[] = [];

  const answerOf = (code: number, isTaken: boolean): InputMethodNews[] => {
    const answer = { code, isKept: isTaken && !isHandedOn };
    const news = brought;
    isHandedOn = false;
    brought = [];
    return answer.isKept ? [answer, ...news] : [...news, answer];
  };

  const signalled = ({ member, body = [] }: DbusMessage): InputMethodNews[] => {
    if (member === 'CommitText') return [{ committed: ibusText(body[0]) }];
    if (member === 'HidePreeditText') return [{ isComposing: false }];
    if (member !== 'UpdatePreeditText') return [];
    return [{ isComposing: body[2] === true && ibusText(body[0]) !== '' }];
  };

  return (message) => {
    const { type, member, sender = '', body = [] } = message;
    if (type === DBUS_TYPE.call && member === 'FocusIn') {
      const isSame = focused === sender;
      focused = sender;
      return isSame ? [] : [{ isComposing: false }];
    }
    if (type === DBUS_TYPE.call) {
      const [, code, state] = body as [number, number, number];
      if ((state & (IBUS_RELEASE | COMMAND)) === 0) questions.ask(message, code);
      return [];
    }
    if (type === DBUS_TYPE.answer) {
      const code = questions.answer(message);
      return code === undefined ? [] : answerOf(code, body[0] === true);
    }
    if (member === 'GlobalEngineChanged') return [{ engine: String(body[0]) }, { isComposing: false }];
    if (member === 'ForwardKeyEvent') isHandedOn ||= (Number(body[2]) & IBUS_RELEASE) === 0;
    const news = signalled(message);
    if (!questions.areOpen()) return news;
    brought.push(...news);
    return [];
  };
};
