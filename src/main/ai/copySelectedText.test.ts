import { expect, test, vi } from 'vitest';
import { createUserClipboard } from '#main/output/userClipboard.ts';
import { createWaylandInject } from '#main/output/waylandInject.ts';
import { fakeClipboard } from '#main/ports/clipboard.fake.ts';
import { unknownForegroundWindow } from '#main/ports/foregroundWindow.ts';
import { recordingKeySender } from '#main/ports/keySender.fake.ts';
import { pause } from '#shared/pause.ts';
import { createCopySelectedText } from './copySelectedText.ts';
import { createKeysReleased } from './keysReleased.ts';

const COPY = '+leftControl +c -c -leftControl';

/** An application that copies what is marked in it, however the selection is moved. */
const application = (
  marked: string,
  { html = '', platform = 'linux', terminal = false, deaf = 0, held = 0, putsBack = 0, sheet = false } = {},
) => {
  const clipboard = fakeClipboard({ text: "the user's", html: '<b>own</b>' });
  const copiers: number[] = [];
  const changes = { count: () => copiers.length, copiersSince: (count: number) => copiers.slice(count) };
  let end = marked.length;
  let ignored = deaf;
  let heldFor = held;
  const keys = recordingKeySender({
    onSend(strokes) {
      end -= strokes.split('+leftShift +left -left -leftShift').length - 1;
      if (strokes !== COPY && strokes !== '+leftCommand +c -c -leftCommand') return;
      ignored -= 1;
      if (ignored >= 0 || !marked) return;
      clipboard.content = { text: marked.slice(0, end), html, rtf: '', image: null };
      copiers.push(1);
      // A history of copies that got no answer in time.
      if (copiers.length > putsBack) return;
      clipboard.content = { text: "the user's", html: '', rtf: '', image: null };
      copiers.push(0, 2);
    },
  });
  const needs = {
    platform: platform as NodeJS.Platform,
    clipboard,
    keys,
    output: {
      ...createUserClipboard(clipboard, changes),
      waitPasteModifiersClear: async () => ({ waitedMs: 0, held: null, sentAnyway: false }),
      waylandInject: createWaylandInject(),
      pressThenHold(_target: unknown, press: () => void) {
        press();
        return true;
      },
    },
    foreground: unknownForegroundWindow,
    isForegroundTerminal: () => terminal,
    arrowsLeaveCell: () => sheet,
    layout: {
      x11PasteChordBlocked() {
        heldFor -= 1;
        return heldFor < 0 ? null : 'Shift';
      },
    },
    // By another program, which takes its time.
    letGoOfKeys: () => void setTimeout(() => (heldFor = 0), 50),
  };
  const copySelectedText = createCopySelectedText({ ...needs, keysReleased: createKeysReleased(needs) });
  return { clipboard, keys, copySelectedText };
};

test.each(['linux', 'win32', 'darwin'])(
  'on %s the selection is read and the clipboard comes back',
  async (platform) => {
    const { clipboard, copySelectedText } = application('marked', { html: '<i>marked</i>', platform });
    expect(await copySelectedText()).toEqual({ text: 'marked', html: '<i>marked</i>', rtf: '' });
    expect(clipboard.content).toMatchObject({ text: "the user's", html: '<b>own</b>' });
  },
);

test('a slow application is asked again, and with nothing marked no marker stays behind', async () => {
  expect((await application('marked', { deaf: 2 }).copySelectedText()).text).toBe('marked');
  const { clipboard, keys, copySelectedText } = application('');
  expect(await copySelectedText()).toEqual({ text: '', html: '', rtf: '' });
  expect(keys.sent).toEqual([COPY, COPY, COPY]);
  expect(clipboard.content.text).toBe("the user's");
  clipboard.primaryText = 'marked there';
  expect((await copySelectedText()).text).toBe('marked there');
  expect((await copySelectedText({ inOwnWindow: true })).text).toBe('');
});

test('what a history of copies puts back is not what is marked', async () => {
  const { keys, copySelectedText } = application('marked', { putsBack: 1 });
  expect((await copySelectedText()).text).toBe('marked');
  expect(keys.sent).toEqual([COPY, COPY]);
  expect((await application("the user's").copySelectedText()).text).toBe("the user's");
});

test('nothing is pressed as long as the keys of the shortcut are down', async () => {
  const { keys, copySelectedText } = application('marked', { held: 40 });
  const reading = copySelectedText();
  await pause(50);
  expect(keys.sent).toEqual([]);
  expect((await reading).text).toBe('marked');
});

test('keys that are held for long are let go first, and only then the program presses its own', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'performance', 'Date'] });
  try {
    const { keys, copySelectedText } = application('marked', { held: Number.POSITIVE_INFINITY });
    const reading = copySelectedText();
    await vi.advanceTimersByTimeAsync(2040);
    expect(keys.sent).toEqual([]);
    await vi.advanceTimersByTimeAsync(500);
    expect(keys.sent).toEqual([COPY]);
    expect((await reading).text).toBe('marked');
  } finally {
    vi.useRealTimers();
  }
});

test('in a terminal nothing is pressed that would end a program', async () => {
  const onLinux = application('marked', { terminal: true });
  onLinux.clipboard.primaryText = 'marked';
  expect((await onLinux.copySelectedText()).text).toBe('marked');
  expect(onLinux.keys.sent).toEqual([]);
  const onWindows = application('', { terminal: true, platform: 'win32' });
  await onWindows.copySelectedText();
  expect(onWindows.keys.sent.join()).not.toContain('+c');
});

test('a copied cell doesn’t wait for an Enter that would paste over it; a text in one stays open', async () => {
  const sentFor = async (html: string) => {
    const { keys, copySelectedText } = application('marked', { html, sheet: true });
    await copySelectedText();
    return keys.sent;
  };
  expect(await sentFor('<table><td>marked</td></table>')).toEqual([COPY, '+escape -escape']);
  expect(await sentFor('<p>marked</p>')).toEqual([COPY]);
});

test('a selection that went past the end of its line is drawn back', async () => {
  const { keys, copySelectedText } = application('a line\n  ');
  expect((await copySelectedText()).text).toBe('a line');
  // In one go, or the user's own Shift could come up in between.
  expect(keys.sent).toContain(Array(3).fill('+leftShift +left -left -leftShift').join(' '));
  for (const text of ['a line  ', `a line\n${' '.repeat(50)}`])
    expect((await application(text).copySelectedText()).text).toBe(text);
});
