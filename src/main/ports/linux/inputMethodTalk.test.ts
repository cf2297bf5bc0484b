import { expect, test } from 'vitest';
import { DBUS_TYPE, type DbusMessage } from './dbusClient.ts';
import { type ReadTalk, readFcitx, readIbus } from './inputMethodTalk.ts';

const APP = ':1.11';
const variant = (value: unknown) => [[{ type: '(', child: [] }], [value]];
const ibusText = (text: string) => variant(['IBusText', [], text, variant(['IBusAttrList', [], []])]);

const ask = (serial: number, member: string, ...body: unknown[]): DbusMessage => ({
  type: DBUS_TYPE.call,
  serial,
  sender: APP,
  member,
  body,
});
const answer = (replySerial: number, ...body: unknown[]): DbusMessage => ({
  type: DBUS_TYPE.answer,
  serial: 900 + replySerial,
  replySerial,
  destination: APP,
  body,
});
const signal = (member: string, ...body: unknown[]): DbusMessage => ({
  type: DBUS_TYPE.signal,
  serial: 800,
  member,
  body,
});

const newsOf = (read: ReadTalk, messages: DbusMessage[]) => messages.flatMap(read);

/** Each as it was recorded, without what is left out of account. */
test.each([
  [
    'Fcitx, GTK 3: a letter, then Space',
    readFcitx(),
    [
      ask(1, 'ProcessKeyEvent', 110, 57, 0, false, 5375),
      answer(1, true),
      signal('UpdateFormattedPreedit', [['n', 8]], 0),
      ask(2, 'ProcessKeyEvent', 110, 57, 0, true, 5392),
      answer(2, false),
      ask(3, 'ProcessKeyEvent', 32, 65, 0, false, 5910),
      answer(3, true),
      signal('CommitString', '你'),
      signal('UpdateFormattedPreedit', [], 0),
    ],
    [
      { code: 49, isKept: true },
      { isComposing: true },
      { code: 57, isKept: true },
      { committed: '你' },
      { isComposing: false },
    ],
  ],
  [
    'Fcitx, GTK 4: everything comes with the answer',
    readFcitx(),
    [
      ask(1, 'ProcessKeyEventBatch', 32, 65, 0, false, 7362),
      answer(
        1,
        [
          [0, variant('你')],
          [1, variant([[], 0])],
        ],
        true,
      ),
    ],
    [{ code: 57, isKept: true }, { committed: '你' }, { isComposing: false }],
  ],
  [
    'Fcitx, Hangul: Space ends the syllable and goes on to the application',
    readFcitx(),
    [
      ask(1, 'ProcessKeyEvent', 32, 65, 0, false, 4153),
      answer(1, true),
      signal('CommitString', '녕'),
      signal('UpdateFormattedPreedit', [], 0),
      signal('ForwardKey', 32, 0, false),
    ],
    [{ code: 57, isKept: true }, { committed: '녕' }, { isComposing: false }, { isHandedOn: true }],
  ],
  [
    'Fcitx: a command, and another engine',
    readFcitx(),
    [
      ask(1, 'ProcessKeyEvent', 118, 55, 4, false, 1),
      answer(1, false),
      signal('CurrentIM', 'Keyboard', 'keyboard-us', 'en'),
    ],
    [{ engine: 'keyboard-us' }, { isComposing: false }],
  ],
  [
    'IBus: the text comes before the answer',
    readIbus(),
    [
      ask(1, 'ProcessKeyEvent', 110, 49, 0),
      signal('UpdatePreeditText', ibusText('n'), 1, true, 0),
      answer(1, true),
      ask(2, 'ProcessKeyEvent', 110, 49, 1 << 30),
      answer(2, false),
      ask(3, 'ProcessKeyEvent', 32, 57, 0),
      signal('CommitText', ibusText('你')),
      signal('HidePreeditText'),
      answer(3, true),
    ],
    [
      { code: 49, isKept: true },
      { isComposing: true },
      { code: 57, isKept: true },
      { committed: '你' },
      { isComposing: false },
    ],
  ],
  [
    'IBus, Hangul: Space ends the syllable and goes on to the application',
    readIbus(),
    [
      ask(1, 'ProcessKeyEvent', 32, 57, 0),
      signal('CommitText', ibusText('안')),
      signal('ForwardKeyEvent', 32, 57, 0),
      answer(1, true),
    ],
    [{ committed: '안' }, { code: 57, isKept: false }],
  ],
] as const)('%s', (_what, read, messages, news) => {
  expect(newsOf(read, [...messages])).toEqual(news);
});
