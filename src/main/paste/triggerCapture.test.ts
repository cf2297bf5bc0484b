import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createUserClipboard } from '#main/output/userClipboard.ts';
import { createWaylandInject } from '#main/output/waylandInject.ts';
import { fakeClipboard } from '#main/ports/clipboard.fake.ts';
import { fakeForegroundWindow } from '#main/ports/foregroundWindow.fake.ts';
import { recordingKeySender } from '#main/ports/keySender.fake.ts';
import { profileFor } from './scriptProfile.ts';
import { captureTrigger } from './triggerCapture.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

interface Desk {
  platform?: NodeJS.Platform;
  /** What the application copies at each attempt; null when it ignores the copy keys. */
  copies?: (string | null)[];
  hotkey?: string;
  script?: string;
  knownKeys?: string[];
  prefixes?: string[];
  anyWord?: boolean;
  inWriter?: boolean;
  inSheet?: boolean;
  /** What the user has typed right before the hotkey. */
  before?: string;
  /** What the user has typed since the hotkey. */
  typed?: string | null;
}

const capture = async ({
  platform = 'linux',
  copies = ['sig'],
  hotkey,
  script,
  knownKeys = [],
  ...desk
}: Desk) => {
  const clipboard = fakeClipboard({ text: 'copied', html: '<b>copied</b>' });
  const attempts = [...copies];
  const keys = recordingKeySender({
    onSend(strokes) {
      if (!strokes.includes('+c ')) return;
      const text = attempts.shift();
      if (text !== null && text !== undefined) clipboard.content = { ...clipboard.content, text, html: '' };
    },
  });
  const users = createUserClipboard(clipboard);
  const loan = await users.borrow();
  const needs = {
    platform,
    clipboard,
    keys,
    foreground: fakeForegroundWindow(),
    output: { pressThenHold: () => true, patienceWith: () => () => true },
    wayland: createWaylandInject(),
    arrowsIgnoreSelection: () => desk.inWriter ?? false,
    arrowsLeaveCell: () => desk.inSheet ?? false,
  };
  const answer = captureTrigger(needs, {
    prefixesOf: () => desk.prefixes ?? [],
    anyWord: desk.anyWord ?? false,
    hotkey: hotkey ?? 'CommandOrControl+Shift+E',
    profile: profileFor(script ?? null),
    knownKeys,
    target: { x11: 1 },
    loan,
    typedOn: () => (desk.typed === undefined ? '' : desk.typed),
    typedBefore: desk.before ?? '',
  });
  await vi.advanceTimersByTimeAsync(10_000);
  loan.returnLater('');
  await users.flushPendingClipboardRestore();
  /** Chords, without what the release of each key adds. */
  const sent = keys.sent.map((line) => line.replace(/ ?-\w+/g, '').trim() || line);
  return { answer: await answer, sent, clipboard };
};

const RELEASED = '-leftControl -leftShift -e';
const WORD = ['+leftControl +left', '+leftShift +leftControl +right'];
const COPY = '+leftControl +c';
/** On X11 what is selected always ends at the caret. */
const BEFORE_CARET = ['+leftControl +leftShift +left', COPY, '+leftShift +left', '+right'];

test.each<[string, Desk, string[]]>([
  ['Linux: all at once', {}, [RELEASED, ...BEFORE_CARET]],
  [
    'Linux, where the user types on',
    { typed: ' a' },
    [RELEASED, '+left', '+left', ...BEFORE_CARET, '+right', '+right'],
  ],
  ['Windows', { platform: 'win32' }, [RELEASED, ...WORD, COPY, '+right']],
  [
    'Windows, where Alt by itself would open the menu',
    { platform: 'win32', hotkey: 'Alt+E' },
    ['+leftControl', '-leftAlt -e', ...WORD, COPY, '+right'],
  ],
  [
    'macOS',
    { platform: 'darwin' },
    [
      '-leftCommand -leftShift -e',
      '+leftAlt +left',
      '+leftAlt +leftShift +right',
      '+leftCommand +c',
      '+right',
    ],
  ],
  [
    'Hebrew on macOS, the second attempt the other way round',
    { platform: 'darwin', script: 'hebrew', knownKeys: ['sig'], copies: [null, 'sig'] },
    [
      '-leftCommand -leftShift -e',
      ...['+leftCommand +leftShift +right', '+leftCommand +c', '+left'],
      ...['+leftCommand +leftShift +left', '+leftCommand +c', '+right'],
    ],
  ],
  [
    'Arabic on Linux, in a line of English',
    { script: 'arabic', knownKeys: ['sig'] },
    [RELEASED, '+leftShift +home', COPY, '+left', '+right', '+right', '+right'],
  ],
])('the keys on %s', async (_, desk, expected) => {
  const { answer, sent } = await capture(desk);
  expect(answer.word).toEqual({ trigger: 'sig', prefix: '', length: 3, blanksAfter: '' });
  expect(sent).toEqual(expected);
});

test('an Arabic line leaves the caret where it was by itself', async () => {
  const { sent } = await capture({ script: 'arabic', knownKeys: ['سلام'], copies: ['سلام'] });
  expect(sent).toEqual([RELEASED, '+leftShift +home', COPY, '+left']);
});

test.each<[string, Desk, unknown]>([
  [
    'a blank after the word',
    { copies: ['sig '] },
    { trigger: 'sig', prefix: '', length: 3, blanksAfter: ' ' },
  ],
  [
    'a slow application',
    { copies: [null, null, 'sig'] },
    { trigger: 'sig', prefix: '', length: 3, blanksAfter: '' },
  ],
  ['a word of the line before', { copies: ['sig\n  '] }, 'nothing copied'],
  ['an Enter behind the word', { typed: null }, 'nothing copied'],
  ['blanks alone', { copies: [' ', '\u200b', ' '] }, 'nothing copied'],
  ['an application that copies nothing', { copies: [] }, 'nothing copied'],
  [
    'a known key at the end of a line',
    { script: 'cjk', knownKeys: ['再见', 'sig'], copies: ['你好SIG'] },
    { trigger: 'sig', prefix: '', length: 3, blanksAfter: '' },
  ],
  [
    'the beginning of a key',
    { script: 'hebrew', knownKeys: ['sig'], copies: ['שלום si'], anyWord: true },
    { trigger: 'si', prefix: '', length: 2, blanksAfter: '' },
  ],
  [
    'a line in which nothing tells where its last word begins',
    { script: 'thai', knownKeys: ['sig'], copies: ['สวัสดี'], anyWord: true },
    'no known trigger',
  ],
  ['no known key', { script: 'thai', knownKeys: ['sig'], copies: ['other'] }, 'no known trigger'],
])('%s', async (_, desk, expected) => {
  const { answer, clipboard } = await capture(desk);
  expect(answer.word).toEqual(expected);
  expect(clipboard.content).toMatchObject({ text: 'copied', html: '<b>copied</b>' });
});

const BACK = [...Array<string>(4).fill('+leftShift +left'), COPY, '+right'];
const REACH = [...Array<string>(4).fill('+left'), ...Array<string>(4).fill('+leftShift +right'), COPY];
const FOUND = { trigger: 'sig', prefix: ';', length: 4, blanksAfter: '' };
const ALONE = { ...FOUND, prefix: '', length: 3 };

test.each<[string, Desk, unknown, string[]]>([
  ['stands there', { copies: ['sig', ';sig'] }, FOUND, BACK],
  ['is another one', { copies: ['sig', ' sig'] }, ALONE, BACK],
  [
    'could not stand there, where the text begins',
    { platform: 'win32', copies: ['sig', 'sig '] },
    ALONE,
    [...REACH, '+right', '+left'],
  ],
  [
    'is read where arrow keys ignore what is selected',
    { copies: ['sig', ';sig'], inWriter: true },
    FOUND,
    [...REACH, ...Array<string>(4).fill('+leftShift +left'), ...Array<string>(4).fill('+right')],
  ],
  [
    'ends a line without blanks',
    { script: 'thai', knownKeys: ['sig'], copies: ['ok;sig'] },
    FOUND,
    ['+right'],
  ],
])('the prefix before the word %s', async (_, desk, expected, lastKeys) => {
  const { answer, sent } = await capture({ ...desk, prefixes: [';'] });
  expect(answer.word).toEqual(expected);
  expect(sent.slice(-lastKeys.length)).toEqual(lastKeys);
});

test.each<[string, Desk, unknown]>([
  ['Hello, sig', {}, ALONE],
  ['Hello;sig  ', { prefixes: [';;', ';'] }, { ...FOUND, blanksAfter: '  ' }],
  ['Hello, nobody', {}, { trigger: 'nobody', prefix: '', length: 6, blanksAfter: '' }],
  ['Ты sig!', {}, { trigger: 'sig!', prefix: '', length: 4, blanksAfter: '' }],
  ['oksig', { script: 'thai', knownKeys: ['sig'] }, ALONE],
  ['other', { script: 'thai', knownKeys: ['sig'] }, 'no known trigger'],
])('nothing is selected where the keys tell the word: "%s"', async (before, desk, expected) => {
  const { answer, sent } = await capture({ ...desk, before, copies: ['another'] });
  expect([answer.word, sent]).toEqual([expected, [RELEASED]]);
});

test('in a table no key is pressed for a word that nobody has just typed', async () => {
  const { answer, sent } = await capture({ inSheet: true });
  expect([answer.word, sent]).toEqual(['nothing copied', [RELEASED]]);
});
