import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { addLogSink } from '../log.ts';
import { connectPages } from '../pages.ts';
import { fakeClipboard } from '../ports/clipboard.fake.ts';
import { fakeForegroundWindow } from '../ports/foregroundWindow.fake.ts';
import { noKeyHold } from '../ports/keyHold.ts';
import { recordingKeySender } from '../ports/keySender.fake.ts';
import { createOutput, type OutputDeps } from './output.ts';
import type { ExpandOptions } from './snippetExpander.ts';
import { createWaylandInject } from './waylandInject.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const SHIFT_INSERT = 'leftShift+insert';

/** An application in front that pastes what the clipboard holds, as real ones do: some time after the keys. */
const desk = ({
  platform = 'linux' as NodeJS.Platform,
  windowClass = 'Mousepad',
  ownWindow = false,
  helper = false,
  keyHold = noKeyHold,
  keyGates = undefined as OutputDeps['keyGates'],
  heldKey = (): string | null => null,
  isBrowser = false,
} = {}) => {
  const picture = { type: 'image/png', data: new Blob(['png']) };
  const copied = { text: 'copied', html: '<b>copied</b>', rtf: '{\\rtf1 copied}', image: picture };
  const clipboard = fakeClipboard(copied, { primary: platform === 'linux' });
  const windows = fakeForegroundWindow();
  const received: string[] = [];
  const receive = (chord: string) => {
    if (chord === SHIFT_INSERT) received.push(`primary:${clipboard.primaryText}`);
    else received.push(/v$/.test(chord) ? clipboard.content.text : `<${chord}>`);
  };
  const keys = recordingKeySender({
    onSend(strokes) {
      for (const [, pressed = ''] of strokes.matchAll(/((?:\+\w+ )+)(?:-\w+ ?)+/g)) {
        receive(pressed.trim().replace('+', '').replaceAll(' +', '+'));
      }
    },
  });
  const waylandInject = createWaylandInject();
  const commands: string[] = [];
  waylandInject.setSink((line) => {
    commands.push(line);
    return true;
  });
  waylandInject.setActive(helper);
  const output = createOutput({
    platform,
    clipboard,
    keys,
    windows,
    keyHold,
    ...(keyGates && { keyGates }),
    waylandInject,
    isForegroundTerminal: () => windowClass === 'XTerm',
    getForegroundLinuxClass: () => windowClass,
    isBrowserInFront: () => isBrowser,
    readOsModifiers: () => null,
    heldKey,
    ourWindowHasFocus: () => ownWindow,
  });
  const expand = async (value: string, options: ExpandOptions = {}) => {
    const result = output.expandResourceValue(value, { type: 'text', ...options });
    await vi.advanceTimersByTimeAsync(600);
    return result;
  };
  return { output, clipboard, copied, windows, keys, received, waylandInject, commands, expand };
};
const settled = () => vi.advanceTimersByTimeAsync(2000);
const PASTED = { pasted: true };

test('texts and keys arrive in order, then the user’s clipboard is whole again', async () => {
  const { expand, received, clipboard, copied, output } = desk();
  const sounds: string[] = [];
  const disconnect = connectPages((_to, name) => sounds.push(name));
  expect(await expand('Hi[TAB]there[ENTER]')).toEqual(PASTED);
  disconnect();
  expect(received).toEqual(['Hi', '<tab>', 'there', '<enter>']);
  expect(sounds).toEqual(['expandSoundCue']);
  expect(output.resolveUserClipboardText('there')).toBe('copied');
  await settled();
  expect(clipboard.content).toEqual(copied);
  expect(output.resolveUserClipboardText('there')).toBe('there');
});

test('an empty value touches nothing; a snippet of keys alone leaves the clipboard alone', async () => {
  const { expand, clipboard, received } = desk();
  expect(await expand('')).toEqual({ pasted: false, reason: 'empty_value' });
  expect(await expand('[TAB]')).toEqual(PASTED);
  expect(await expand('<p> </p>')).toEqual({ pasted: false, reason: 'no_segment_pasted' });
  await settled();
  expect([received, clipboard.writes]).toEqual([['<tab>'], []]);
});

test.each([
  ['firefox', '&nbsp;'],
  ['libreoffice-writer', ' '],
])('the blank that %s gets behind a text lets the line break there', async (windowClass, blank) => {
  const { expand, clipboard } = desk({ windowClass });
  await expand('<p>One</p><p>Thank <b>you</b></p>', { trailingKey: { kind: 'char', text: ' ' } });
  expect(clipboard.writes[0]?.html).toContain(`<b>you</b>${blank}<!--EndFragment-->`);
});

test('a terminal pastes from PRIMARY, and its snippets are text down to the key markers', async () => {
  const { expand, received, clipboard } = desk({ windowClass: 'XTerm' });
  clipboard.primaryText = 'selected';
  await expand('ls <x>[ENTER]', { type: 'terminal' });
  await expand('<p>rich</p>');
  expect(received).toEqual(['primary:ls <x>[ENTER]', 'primary:rich']);
  await settled();
  expect([clipboard.primaryText, clipboard.content.text]).toEqual(['selected', 'copied']);
});

test('the user’s keys wait from the paste keys on, and nothing goes on before the text is there', async () => {
  const steps: string[] = [];
  let arrive = () => {};
  const keyHold = {
    ...noKeyHold,
    prepare: () => void steps.push('prepare'),
    aim: () => steps.push(`aim before ${received.length + 1}`) > 0,
    untilLossHeard: async () => void steps.push(`heard before ${received.length + 1}`),
    begin: () => void steps.push(`hold after ${received.length}`),
    untilPasted: () =>
      new Promise<boolean>((resolve) => {
        arrive = () => resolve(true);
      }),
  };
  const { output, received } = desk({ keyHold });
  const expansion = output.expandResourceValue('Hi').then(() => steps.push('done'));
  await vi.advanceTimersByTimeAsync(500);
  expect(steps).toEqual(['prepare', 'heard before 1', 'aim before 1', 'hold after 1']);
  arrive();
  await vi.advanceTimersByTimeAsync(100);
  await expansion;
  expect(steps.at(-1)).toBe('done');
});

test('paste keys wait for a shortcut of the user’s; whoever holds it for long finds it let go', async () => {
  let held: string | null = 'Shift';
  const { output, expand, received, keys } = desk({ heldKey: () => held });
  void output.expandResourceValue('a');
  await vi.advanceTimersByTimeAsync(200);
  expect(received).toEqual([]);
  held = null;
  await vi.advanceTimersByTimeAsync(20);
  expect(received).toEqual(['a']);
  await settled();

  held = 'Ctrl';
  keys.sent.length = 0;
  await expand('b');
  expect(keys.sent).toEqual([
    expect.stringMatching(/^-leftShift.* -leftControl/),
    '+leftControl +v -v -leftControl',
  ]);
});

test('a key that the user presses in the last moment makes no other chord of the paste keys', async () => {
  const answers = [false, false, true];
  const { expand, received } = desk({ keyHold: { ...noKeyHold, aim: () => answers.shift() ?? true } });
  await expand('a');
  expect([received, answers]).toEqual([['a'], []]);
});

test('code that begins with a tag stays code', async () => {
  const { expand, received, clipboard } = desk();
  await expand('<b>x</b>', { type: 'code' });
  expect([received, clipboard.content.html]).toEqual([['<b>x</b>'], '']);
});

test('expansions in quick succession give back what was there before the first', async () => {
  const { output, clipboard, copied } = desk();
  for (const value of ['one', 'two', 'three']) {
    void output.expandResourceValue(value);
    await vi.advanceTimersByTimeAsync(500);
  }
  await settled();
  expect(clipboard.content).toEqual(copied);
});

test('keys alone right after a text leave the clipboard as it was before the text', async () => {
  const { expand, clipboard, copied } = desk();
  await expand('one');
  await expand('[TAB]');
  await settled();
  expect(clipboard.content).toEqual(copied);
});

test('an expansion that begins while the clipboard is on its way back waits for it', async () => {
  const { output, clipboard, copied, expand } = desk();
  await expand('one');
  const write = clipboard.write;
  clipboard.write = async (content) => {
    await new Promise((resolve) => setTimeout(resolve, 50));
    await write(content);
  };
  void output.flushPendingClipboardRestore();
  await expand('two');
  await settled();
  expect(clipboard.content).toEqual(copied);
});

test('what the user copies in between stays', async () => {
  const { expand, clipboard } = desk();
  await expand('snippet');
  clipboard.content = { text: 'copied since', html: '', rtf: '', image: null };
  await settled();
  expect(clipboard.content.text).toBe('copied since');
});

test('who presses a shortcut right after a snippet finds what they had copied and selected', async () => {
  let held: string | null = null;
  let hasText = true;
  const keyHold = { ...noKeyHold, untilPasted: async () => hasText };
  const { expand, clipboard, copied } = desk({ windowClass: 'XTerm', keyHold, heldKey: () => held });
  clipboard.primaryText = 'selected';
  await expand('snippet');
  expect([clipboard.primaryText, clipboard.content.text]).toEqual(['selected', 'snippet']);
  held = 'Ctrl';
  await vi.advanceTimersByTimeAsync(10);
  expect(clipboard.content).toEqual(copied);

  held = null;
  hasText = false;
  await expand('late');
  held = 'Ctrl';
  await vi.advanceTimersByTimeAsync(100);
  expect([clipboard.primaryText, clipboard.content.text]).toEqual(['late', 'late']);
});

test('the program’s end brings the clipboard back at once; an option leaves the snippet there', async () => {
  const { expand, output, clipboard, copied } = desk();
  await expand('snippet');
  await output.flushPendingClipboardRestore();
  expect(clipboard.content).toEqual(copied);
  await expand('kept', { skipClipboardRestore: true });
  await settled();
  expect(clipboard.content.text).toBe('kept');
});

describe('where several steps can wait in the system’s queue', () => {
  /** Keys behind a gate arrive once it is open. */
  const gatedDesk = (more: Parameters<typeof desk>[0] = {}) => {
    const events: string[] = [];
    let gates = 0;
    const run = {
      arm: () => void events.push('armed'),
      cancel: () => void events.push('cancelled'),
      open: (gate: number) => events.push(`open ${gate + 1} of ${gates}`) > 0,
      drop: () => events.push('dropped') > 0,
      isLate: () => false,
      isShut: () => true,
    };
    const keyGates = () => ({
      prepare(count: number) {
        gates = count;
        return run;
      },
      works: async () => true,
    });
    return { ...desk({ ...more, keyGates }), events };
  };

  test('all keys are pressed at once, and what was typed on becomes the last text', async () => {
    const { expand, keys, events, clipboard } = gatedDesk();
    expect(await expand('a[TAB]b[ENTER]', { replaces: 1, typedMeanwhile: () => 'x' })).toEqual(PASTED);
    const paste = '+leftControl +v -v -leftControl +gate -gate';
    expect(keys.sent).toEqual([
      `+backspace -backspace +backspace -backspace ${paste} +tab -tab +gate -gate ${paste} +enter -enter +gate -gate ${paste}`,
    ]);
    expect(events).toEqual(['armed', ...[1, 2, 3, 4, 5].map((gate) => `open ${gate} of 5`)]);
    expect(clipboard.writes.map(({ text }) => text).slice(0, 3)).toEqual(['a', 'b', 'x']);
  });

  test('an application that loses quick keys gets them one by one', async () => {
    const { expand, keys, events } = gatedDesk({ windowClass: 'AbiWord' });
    expect(await expand('a', { replaces: 2, typedMeanwhile: () => '' })).toEqual(PASTED);
    expect(keys.sent).toEqual([
      '+backspace -backspace +gate -gate +backspace -backspace +gate -gate +leftControl +v -v -leftControl +gate -gate',
    ]);
    expect(events).toEqual(['armed', ...[1, 2, 3].map((gate) => `open ${gate} of 3`)]);
  });

  test('in Writer the caret goes back into a list, never by a key that could take away something else', async () => {
    const list = '<p>a</p><ul><li><p>b</p></li></ul>';
    const paste = '+leftControl +v -v -leftControl';
    const sentFor = async (value: string, start: typeof gatedDesk | typeof desk) => {
      const { expand, keys, clipboard } = start({ windowClass: 'libreoffice-writer' });
      expect(await expand(value)).toEqual(PASTED);
      // Its comments take the plain text, of which the key deletes a blank.
      expect(clipboard.writes[0]?.text?.endsWith(' ')).toBe(value === list);
      return keys.sent;
    };
    expect(await sentFor(list, gatedDesk)).toEqual([
      `${paste} +gate -gate +backspace -backspace +gate -gate`,
    ]);
    expect(await sentFor(list, desk)).toEqual([paste]);
    expect(await sentFor('<ul><li>b</li></ul><p>a</p>', gatedDesk)).toEqual([paste]);
  });

  test('who pastes nothing while keys wait gets the text once more, and from then on by itself', async () => {
    const taken = [false, true, true];
    const keyHold = {
      ...noKeyHold,
      isTaken: async () => taken.shift() ?? true,
      untilPasted: async () => taken[0] ?? true,
    };
    const { expand, keys } = gatedDesk({ keyHold });
    const paste = '+leftControl +v -v -leftControl';
    expect(await expand('a[ENTER]', { replaces: 1, typedMeanwhile: () => '' })).toEqual(PASTED);
    expect(keys.sent.splice(0)).toEqual([
      `+backspace -backspace ${paste} +gate -gate +enter -enter +gate -gate`,
      paste,
      '+enter -enter',
    ]);
    await expand('a[ENTER]');
    expect(keys.sent).toEqual([paste, '+enter -enter']);
  });

  test('the others reach nobody once another window is in front', async () => {
    const { output, windows, events } = gatedDesk();
    const result = output.expandResourceValue('a[TAB]b');
    await vi.advanceTimersByTimeAsync(20);
    windows.front = 2;
    await settled();
    expect(await result).toEqual({ pasted: false, reason: 'paste_error' });
    expect(events).toEqual(['armed', 'open 1 of 3', 'dropped']);
  });
});

test('nothing lands in a window that came to the front meanwhile', async () => {
  const { output, windows, received, clipboard, copied } = desk();
  const result = output.expandResourceValue('a[TAB]secret');
  await vi.advanceTimersByTimeAsync(100);
  windows.front = 2;
  await settled();
  expect(await result).toEqual({ pasted: false, reason: 'paste_error' });
  expect(received).toEqual(['a']);
  expect(clipboard.content).toEqual(copied);
});

test('a window that only flashed up costs no text, also not what stood before the snippet', async () => {
  const { output, windows, received } = desk();
  windows.front = 2;
  const typed = ['', 'x'];
  const unheard = [true, true];
  const result = output.expandResourceValue('snippet', {
    target: { x11: 1 },
    // It went to the window that flashed up.
    typedMeanwhile: () => typed.shift() ?? 'x',
    hasUnheardKeys: () => unheard.pop() ?? false,
  });
  await vi.advanceTimersByTimeAsync(300);
  expect(received).toEqual([]);
  windows.front = 1;
  await settled();
  expect([await result, received]).toEqual([PASTED, ['snippet']]);

  windows.front = 2;
  const late = output.expandResourceValue('snippet', { target: { x11: 1 }, typedMeanwhile: () => 'x' });
  await vi.advanceTimersByTimeAsync(300);
  windows.front = 1;
  await settled();
  expect([await late, received]).toEqual([{ pasted: false, reason: 'paste_error' }, ['snippet']]);
});

test('the window in which the trigger was typed counts, not the one at the start', async () => {
  const { expand, received } = desk();
  expect(await expand('a', { target: { x11: 7 } })).toEqual({ pasted: false, reason: 'paste_error' });
  expect(received).toEqual([]);
});

test('the trigger goes with the keys that paste, or stays: when the caret left it, or keys never end', async () => {
  const { expand, received, clipboard, copied } = desk();
  const [back, tab] = ['<backspace>', '<tab>'];
  expect(await expand('a', { replaces: 2, typedMeanwhile: () => 'x' })).toEqual(PASTED);
  expect(await expand('[TAB]', { replaces: 2, typedMeanwhile: () => 'x' })).toEqual(PASTED);
  expect(received.splice(0)).toEqual([back, back, back, 'ax', back, back, back, tab, 'x']);

  const typedOn = { pasted: false, reason: 'typed_on' };
  expect(await expand('b', { replaces: 2, typedMeanwhile: () => null })).toEqual(typedOn);
  const typing = { typedMeanwhile: () => '', hasUnheardKeys: () => true };
  expect(await expand('b', { replaces: 2, ...typing })).toEqual(typedOn);
  await settled();
  expect([received, clipboard.content]).toEqual([[], copied]);
});

test('what the user goes on typing is taken back and follows the snippet', async () => {
  const { expand, received } = desk();
  const typed = ['ab', 'abc', 'abc'];
  expect(await expand('<p>Hi</p>', { typedMeanwhile: () => typed.shift() ?? 'abc' })).toEqual(PASTED);
  expect(received).toEqual(['<backspace>', '<backspace>', '<backspace>', 'Hiabc']);

  // One more key in the very moment of the paste.
  const late = ['', ' ', ' '];
  const unheard = [true, false];
  const options = { typedMeanwhile: () => late.shift()!, hasUnheardKeys: () => unheard.shift()! };
  expect(await expand('Hi', options)).toEqual(PASTED);
  expect(received.slice(4)).toEqual(['<backspace>', 'Hi ']);

  const terminal = desk({ windowClass: 'XTerm' });
  await terminal.expand('ls', { type: 'terminal', typedMeanwhile: () => ' ' });
  expect(terminal.received).toEqual(['<backspace>', 'primary:ls ']);
});

test('a keyboard without a "v" pastes by Shift+Insert', async () => {
  const { expand, keys } = desk();
  keys.hasKey = () => false;
  await expand('a');
  expect(keys.sent).toEqual(['+leftShift +insert -insert -leftShift']);
});

test('a browser gets plain texts by the keys that terminals in its pages know, others with their formatting', async () => {
  const { expand, keys } = desk({ isBrowser: true });
  await expand('<p>plain</p>');
  await expand('<p>not <b>plain</b></p>');
  expect(keys.sent).toEqual(['+leftShift +insert -insert -leftShift', '+leftControl +v -v -leftControl']);
});

test('a sheet may have completed what was typed: that goes first', async () => {
  const sentIn = async (windowClass: string) => {
    const { expand, keys } = desk({ windowClass });
    await expand('a', { replaces: 1, typedMeanwhile: () => '' });
    return keys.sent[0];
  };
  const deleted = '+backspace -backspace';
  expect(await sentIn('Mousepad')).toBe(deleted);
  expect(await sentIn('libreoffice-calc')).toBe(`+v -v +v -v ${deleted} ${deleted} ${deleted}`);
});

test('a chord that fails is tried once more', async () => {
  const { expand, received, keys } = desk();
  keys.failures.push(new Error('busy'));
  expect(await expand('a')).toEqual(PASTED);
  keys.failures.push(new Error('busy'), new Error('busy'));
  expect(await expand('b')).toEqual({ pasted: false, reason: 'paste_error' });
  expect(received).toEqual(['a']);
});

test('the program’s own editor is not pasted into, unless it may be', async () => {
  const { expand, received } = desk({ ownWindow: true });
  expect(await expand('a')).toEqual({ pasted: false, reason: 'no_segment_pasted' });
  expect(await expand('a', { type: 'terminal' })).toEqual({ pasted: false, reason: 'zq_window_focused' });
  expect(await expand('a', { allowOwnWindow: true })).toEqual(PASTED);
  expect(received).toEqual(['a']);
});

test('under Wayland the input helper presses the keys, as long as it can', async () => {
  const { output, expand, commands, waylandInject, received } = desk({ helper: true });
  const pasted = output.expandResourceValue('a[TAB]b');
  await vi.advanceTimersByTimeAsync(40);
  waylandInject.resolveInject(1, false);
  await vi.advanceTimersByTimeAsync(0);
  waylandInject.resolveInject(2, true);
  await vi.advanceTimersByTimeAsync(300);
  waylandInject.resolveInject(3, true);
  await settled();
  expect(await pasted).toEqual(PASTED);
  expect(commands).toEqual(['key-on-clear ctrl+v @1', 'key ctrl+v @2', 'key tab', 'key-on-clear ctrl+v @3']);
  waylandInject.setSink(() => false);
  await expand('c');
  expect(received).toEqual(['c']);
});

test.each([
  ['darwin', '+leftCommand +v -v -leftCommand'],
  ['win32', '+leftControl +v -v -leftControl'],
] as const)('the chord on %s', async (platform, chord) => {
  const { expand, keys } = desk({ platform });
  await expand('a');
  expect(keys.sent).toEqual([chord]);
});

test('no line of the log holds what is pasted or copied', async () => {
  const lines: string[] = [];
  const remove = addLogSink((_level, line) => lines.push(line));
  const { expand, keys, clipboard } = desk({ windowClass: 'XTerm' });
  keys.failures.push(new Error('busy'), new Error('busy'));
  await expand('secret');
  await expand('secret', { type: 'terminal' });
  clipboard.failWrites = true;
  await expand('secret');
  await settled();
  remove();
  expect(lines.length).toBeGreaterThan(3);
  expect(lines.filter((line) => /secret|copied/.test(line))).toEqual([]);
});
