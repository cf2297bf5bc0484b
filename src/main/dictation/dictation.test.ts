import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fakeNativeHelper } from '#main/helper/nativeHelper.fake.ts';
import { WindowChangedError } from '#main/output/strokeErrors.ts';
import { connectPages } from '#main/pages.ts';
import type { PasteRequest, PasteResult } from '#main/paste/pasteDoor.ts';
import type { ForegroundWindowRef } from '#main/ports/foregroundWindow.ts';
import type { ProgramWindow, ProgramWindows } from '#main/ports/programWindows.ts';
import { createOverlayWindow, type OverlayWindow } from './overlayWindow.ts';
import { createPushToTalk, type PushToTalk } from './pushToTalk.ts';
import { createSpeechLinkState } from './speechLinkState.ts';
import { createTranscriptPaste } from './transcriptPaste.ts';
import { createTutorialSpeech } from './tutorialSpeech.ts';

let sent: [string, unknown][];
let notified: string[];
let visible: boolean;
let exists: boolean;
let pasting: boolean;
let releases: number;
let mainHasFocus: boolean;
let overlay: OverlayWindow;
let hold: PushToTalk;
let disconnect: () => void;
const link = () => {
  const state = createSpeechLinkState();
  state.report('connected');
  return state;
};
let speechLink: ReturnType<typeof link>;
const switches = { expansionOn: true, speechTriggerEnabled: true, dictationEnabled: true };

const newWindow = () => ({ isVisible: () => visible }) as ProgramWindow;
let overlayWindow = newWindow();
const windows = {
  live: (kind) => (kind === 'WhisperOverlayWindow' && exists ? overlayWindow : undefined),
  async open() {
    if (!exists) overlayWindow = newWindow();
    exists = true;
    return overlayWindow;
  },
  async reveal() {
    visible = true;
    return true;
  },
  hide() {
    visible = false;
  },
  displays: { primary: () => ({ workArea: { x: 0, y: 0, width: 1000, height: 800 } }) },
} as Pick<ProgramWindows, 'live' | 'open' | 'reveal' | 'hide'> as ProgramWindows;

const show = (title: string) => {
  notified.push(title);
  return () => {};
};
const after = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/** What the overlay was told about the key. */
const keyNews = () => sent.splice(0).filter(([name]) => /^PushToTalk|^Dictation/.test(name));
const snackbars = () =>
  sent.flatMap(([name, payload]) =>
    name === 'SnackbarRequest' ? [(payload as { message: string }).message] : [],
  );

beforeEach(() => {
  vi.useFakeTimers();
  sent = [];
  notified = [];
  visible = false;
  exists = true;
  pasting = false;
  releases = 0;
  mainHasFocus = false;
  Object.assign(switches, { expansionOn: true, speechTriggerEnabled: true, dictationEnabled: true });
  disconnect = connectPages((_to, name, payload) => sent.push([name, payload]));
  speechLink = link();
  const tutorial = createTutorialSpeech(() => {});
  tutorial.arm('lesson');
  overlay = createOverlayWindow(windows);
  overlay.noteSignOfLife();
  hold = createPushToTalk({
    switches,
    overlay,
    link: speechLink,
    tutorial,
    chordLabel: 'Ctrl+Super',
    mainWindowHasFocus: () => mainHasFocus,
    isPasting: () => pasting,
    profile: () => ({ id: 1, credits: { aiSpeechCredits: 7, companyAiSpeechCredits: null } }),
    showNotification: show,
    reportError: () => {},
    released: () => {
      releases += 1;
    },
  });
  sent = [];
});
afterEach(() => {
  hold.stop();
  disconnect();
  vi.useRealTimers();
});

test('a hold shows the overlay and lasts from the press to the release', async () => {
  mainHasFocus = true;
  hold.handlePushToTalkDown(300);
  expect([visible, sent.map(([name]) => name)]).toEqual([
    true,
    ['WhisperOverlayResetNotice', 'WhisperOverlayShownNotice', 'PushToTalkDownEvent', 'CreditsState'],
  ]);
  expect(sent.at(-1)?.[1]).toEqual({ aiSpeechCredits: 7 });
  expect(keyNews()).toEqual([
    ['PushToTalkDownEvent', { heldMs: 300, tutorialSpeech: { visitId: 'lesson', attemptId: 1 } }],
  ]);
  // A key that repeats is no second press.
  hold.handlePushToTalkDown();
  await after(1000);
  hold.handlePushToTalkUp();
  hold.handlePushToTalkUp();
  expect(keyNews()).toEqual([['PushToTalkUpEvent', { holdDurationMs: 1300 }]]);
});

test('a tap hides the overlay again, and another one right after it is no press', async () => {
  hold.handlePushToTalkDown();
  await after(200);
  hold.handlePushToTalkUp();
  expect(keyNews().at(-1)).toEqual(['PushToTalkMicroTapEvent', undefined]);
  await after(100);
  expect(visible).toBe(false);
  hold.handlePushToTalkDown();
  expect(keyNews()).toEqual([]);
  await after(300);
  hold.handlePushToTalkDown();
  expect(keyNews()).toHaveLength(1);
});

test('a hold without end is ended once, and the next waits until the keys are up', async () => {
  hold.handlePushToTalkDown();
  keyNews();
  await after(65_000);
  expect(keyNews()).toEqual([['PushToTalkUpEvent', { holdDurationMs: 65_000 }]]);
  hold.handlePushToTalkDown();
  expect(keyNews()).toEqual([]);
  hold.handlePushToTalkUp();
  hold.handlePushToTalkDown();
  expect(keyNews()).toHaveLength(1);
});

test('the release of a hold that was refused is nobody’s business', async () => {
  hold.handlePushToTalkDown();
  keyNews();
  hold.forget();
  await after(1000);
  hold.handlePushToTalkUp();
  expect([keyNews(), releases]).toEqual([[], 0]);
  hold.handlePushToTalkDown();
  await after(1000);
  hold.handlePushToTalkUp();
  expect([keyNews().length, releases]).toEqual([2, 1]);
});

test('after a helper that ended while the key was held, the next one hears the next press', async () => {
  hold.handlePushToTalkDown();
  await after(1000);
  hold.endPushToTalkHold();
  keyNews();
  hold.helperReady();
  hold.handlePushToTalkDown();
  expect(keyNews()).toHaveLength(1);
});

test('what is switched off says so instead of listening', async () => {
  switches.speechTriggerEnabled = false;
  hold.handlePushToTalkDown();
  switches.expansionOn = false;
  hold.handlePushToTalkDown();
  expect(snackbars()).toEqual([
    'DU Ruvavo trigger is disabled. Enable it to use Ctrl+Super.',
    'Tandrivel Raradi is disabled. Enable it to use Ctrl+Super.',
  ]);
  Object.assign(switches, { expansionOn: true, speechTriggerEnabled: true, dictationEnabled: false });
  hold.handlePushToTalkDown();
  await vi.advanceTimersToNextTimerAsync();
  expect([keyNews(), visible, notified]).toEqual([[], false, ['DU Ruvavo is disabled']]);
  exists = false;
  hold.handlePushToTalkDown();
  overlay.noteSignOfLife();
  await after(100);
  expect([keyNews(), visible, notified.length]).toEqual([[], false, 2]);
});

test('a lost line is told, but not a moment after the break', async () => {
  speechLink.report('disconnected');
  await after(1000);
  hold.handlePushToTalkDown();
  expect(notified).toEqual([]);
  hold.handlePushToTalkUp();
  await after(1000);
  hold.handlePushToTalkDown();
  expect(notified).toEqual(['DU Ruvavo Reconnecting']);
});

test('a window that is not there yet hears of the key once it listens, if it is still held', async () => {
  exists = false;
  hold.handlePushToTalkDown();
  await after(1000);
  expect([visible, keyNews()]).toEqual([false, []]);
  overlay.noteSignOfLife();
  await after(20);
  expect([visible, keyNews()]).toEqual([true, [['PushToTalkDownEvent', { tutorialSpeech: null }]]]);
});

test('the end of one dictation does not hide the next', async () => {
  hold.handlePushToTalkDown();
  hold.dismissOverlay();
  expect(visible).toBe(true);
  await after(1000);
  hold.dismissOverlay();
  expect(visible).toBe(false);
  hold.handlePushToTalkUp();
  pasting = true;
  keyNews();
  hold.handlePushToTalkDown();
  expect(keyNews()).toEqual([]);
});

let textBefore: string | null = null;
let touches = 0;

const pasteRig = (answer: PasteResult = { pasted: true }, targetRefusesInput = false) => {
  const requests: PasteRequest[] = [];
  const native = fakeNativeHelper();
  let inFront: ForegroundWindowRef = { x11: 1 };
  const transcripts = createTranscriptPaste({
    platform: 'linux',
    native,
    door: {
      async paste(request) {
        requests.push(request);
        try {
          await request.clearWay?.(null);
          return answer;
        } catch (error) {
          return { pasted: false, reason: error instanceof WindowChangedError ? 'refused' : 'paste_error' };
        }
      },
    },
    foreground: { captureForegroundWindow: () => inFront },
    targetRefusesInput: () => targetRefusesInput,
    wasEndedByUs: () => false,
    readTextBeforeCaret: async () => textBefore,
    touches: () => touches,
    hideOverlay: () => {},
    showNotification: show,
    reportError: () => {},
  });
  return {
    transcripts,
    native,
    requests,
    switchTo(window: number) {
      inFront = { x11: window };
    },
  };
};

test('a transcript goes where the keyboard was at the release, with no key held', async () => {
  const { transcripts, native, requests, switchTo } = pasteRig();
  transcripts.noteTarget();
  switchTo(2);
  const done = Promise.all([transcripts.paste('one'), transcripts.paste('one'), transcripts.paste('two')]);
  expect(transcripts.isPasting()).toBe(true);
  await after(500);
  await done;
  expect(requests.map(({ pieces, target }) => [pieces, target])).toEqual([
    [[{ text: 'one' }], { x11: 1 }],
    [[{ text: ' two' }], { x11: 1 }],
  ]);
  expect(native.commands).toEqual(['release-keys-for-paste', 'release-keys-for-paste']);
  expect(transcripts.isPasting()).toBe(false);
});

test('two dictations in a row stand apart, unless something else does that already', async () => {
  const { transcripts, requests, switchTo } = pasteRig();
  const say = async (text: string) => {
    transcripts.noteTarget();
    const done = transcripts.paste(text);
    await after(1000);
    await done;
    return requests.at(-1)!.pieces[0];
  };
  expect(await say('One.')).toEqual({ text: 'One.' });
  expect(await say('Two')).toEqual({ text: ' Two' });
  expect(await say(', three')).toEqual({ text: ', three' });
  textBefore = '\n';
  expect(await say('Four')).toEqual({ text: 'Four' });
  textBefore = null;
  touches += 1;
  expect(await say('Typed')).toEqual({ text: 'Typed' });
  switchTo(2);
  expect(await say('Five')).toEqual({ text: 'Five' });
  await after(20_000);
  expect(await say('Six')).toEqual({ text: 'Six' });
});

test.each([
  ['finds its window gone', pasteRig({ pasted: false, reason: 'refused' })],
  ['would go to a program with more rights', pasteRig({ pasted: true }, true)],
])('a transcript that %s is left on the clipboard, and the user is told', async (_, rig) => {
  const { transcripts, requests } = rig;
  const done = transcripts.paste('one');
  await after(500);
  await done;
  expect([requests[0]?.keepWhenRefused, notified]).toEqual([true, ['Paste unavailable']]);
});
