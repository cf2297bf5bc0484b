// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installFakeBridge } from '../foundation/testing/fakeBridge.ts';
import { type FakeAnswer, type FakeRequest, installFakeServer } from '../foundation/testing/fakeServer.ts';
import { createDictation, type Dictation } from './dictation.ts';
import { fakeMedia } from './testing/fakeMedia.ts';
import { type FakeSocket, fakeSockets } from './testing/fakeSockets.ts';

const tokenOf = (name: string) =>
  `${name}.${btoa(JSON.stringify({ id: 7, exp: Date.now() / 1000 + 3600 }))}.s`;

let bridge: ReturnType<typeof installFakeBridge>;
let server: ReturnType<typeof installFakeServer>;
let answer: (request: FakeRequest) => FakeAnswer | Promise<FakeAnswer>;
let wire: ReturnType<typeof fakeSockets>;
let sound: ReturnType<typeof fakeMedia>;
let dictation: Dictation;
let end: () => void;

const after = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const state = () => dictation.store.get();
const pasted = () => bridge.payloadsOf('pasteDictationTranscript');
const hidden = () => bridge.payloadsOf('dismissWhisperOverlay').length;
const uploads = () => server.requests.filter(({ path }) => path.endsWith('/transcribe'));
const secondsOf = ({ body }: FakeRequest) => ((body as Blob).size - 44) / 48_000;

/** As the service does: it agrees to sessions and is alive. */
const agree: FakeSocket['answer'] = ({ type, requestId }) => {
  if (type === 'session_reset') return { type: 'session_reset_ack', requestId, sessionId: `of ${requestId}` };
  if (type === 'get_credits') return { type: 'credits', credits: 100 };
  return type === 'ping' ? { type: 'pong' } : undefined;
};
const connect = () => {
  wire.last().answer = agree;
  wire.last().open();
};
const text =
  (said: string): typeof answer =>
  () => ({ body: { text: said, remainingCredits: 98, creditsCharged: 2, model: 'm' } });

const press = (tutorialSpeech: { visitId: string; attemptId: number } | null = null, heldMs = 0) => {
  bridge.emit('WhisperOverlayResetNotice');
  bridge.emit('PushToTalkDownEvent', { heldMs, tutorialSpeech });
};
const release = (holdDurationMs = 2000) => bridge.emit('PushToTalkUpEvent', { holdDurationMs });
/** Speaks for some seconds, as they pass. */
const speak = async (seconds: number) => {
  for (let tenth = 0; tenth < Math.round(seconds * 10); tenth += 1) {
    await after(100);
    sound.speak(0.1);
  }
};

// Real ones are told by this; the test's page forgets it.
Object.defineProperty(Blob.prototype, Symbol.toStringTag, { value: 'Blob' });

beforeEach(async () => {
  vi.useFakeTimers();
  localStorage.clear();
  for (const [key, value] of Object.entries({ id: '7', accessToken: tokenOf('a'), refresh_token: 'r' }))
    localStorage.setItem(key, value);
  bridge = installFakeBridge();
  answer = text('hello');
  server = installFakeServer((request) => answer(request));
  wire = fakeSockets();
  sound = fakeMedia();
  dictation = createDictation({ media: sound.media, openSocket: wire.open });
  end = dictation.start();
  connect();
  await after(60);
});
afterEach(() => {
  end();
  bridge.remove();
  vi.useRealTimers();
});

test('hold, speak, release: the text is handed over once, from the first word on', async () => {
  press();
  await after(1);
  expect(sound.commands.at(-1)).toBe('start');
  await speak(2);
  expect(state()).toMatchObject({ sessionState: 'recording', sessionId: 'of r1x1', showTimer: true });
  release();
  await after(0);
  expect(pasted()).toEqual(['hello']);
  expect(hidden()).toBe(1);
  expect(state()).toMatchObject({ sessionState: 'idle', credits: 98 });
  expect(localStorage.getItem('cached_ai_speech_credits:7')).toBe('98');
  const [upload] = uploads();
  expect(secondsOf(upload!)).toBeCloseTo(2, 1);
  expect(upload!.headers).toMatchObject({
    'X-Language': 'en',
    'X-Enhanced': 'false',
    'X-Session-Id': 'of r1x1',
    'X-Frontend-Duration': expect.stringMatching(/^2\.\d\d$/),
    'X-App-Os': 'linux',
    'Content-Type': 'application/octet-stream',
  });

  // The microphone is still there: the next press is heard at once, also after a long rest.
  await after(60_000);
  sound.speak(1);
  press();
  await speak(1);
  release(1000);
  await after(0);
  expect(pasted()).toEqual(['hello', 'hello']);
  expect(sound.microphones).toHaveLength(1);
});

test('a tap leaves no trace: no session, no upload, no open microphone', async () => {
  press();
  await after(100);
  bridge.emit('PushToTalkMicroTapEvent');
  await after(1000);
  expect(wire.last().types()).not.toContain('session_reset');
  expect([uploads().length, hidden(), sound.isOpen()]).toEqual([0, 1, false]);
});

test('who spoke for long into a microphone that heard nothing is told so, and a slip of the finger is not', async () => {
  for (const [holdMs, errorCode] of [
    [600, null],
    [1700, 'NO_SPEECH'],
  ] as const) {
    press();
    await after(holdMs);
    release(holdMs);
    await after(1000);
    expect(state().errorCode).toBe(errorCode);
  }
  expect(uploads()).toEqual([]);
});

test('who spoke while the page was at work is told that nothing was heard', async () => {
  press();
  release(1700);
  await after(1000);
  expect([state().errorCode, hidden()]).toEqual(['NO_SPEECH', 0]);
});

test('who spoke before the microphone was open is told so, and the next press is heard from its first word on', async () => {
  sound.openAfter(2000);
  press();
  await after(600);
  release(600);
  await after(300);
  expect([state().inlineNotice?.type, hidden()]).toEqual(['info', 0]);
  await after(3000);
  expect([hidden(), sound.isOpen()]).toEqual([1, true]);
  press();
  await after(1);
  await speak(1);
  release(1000);
  await after(0);
  expect([pasted(), sound.microphones.length]).toEqual([['hello'], 1]);
});

test('a word that is over before the server has agreed is written all the same', async () => {
  wire.last().answer = () => undefined;
  press();
  await speak(0.5);
  release(500);
  await after(0);
  expect(pasted()).toEqual(['hello']);
  wire.last().say({ type: 'session_reset_ack', requestId: 'r1x1', sessionId: 'late' });
  expect(state().sessionState).toBe('idle');
});

test('a server that does not agree to a session is not waited for without end', async () => {
  wire.last().answer = () => undefined;
  press();
  await after(10_300);
  expect(state()).toMatchObject({ sessionState: 'error', errorCode: 'NETWORK_ERROR' });
  await after(2500);
  expect([state().sessionState, hidden()]).toEqual(['idle', 1]);
});

test.each([
  ['OUT_OF_CREDITS', { status: 402, body: { code: 'OUT_OF_CREDITS' } }, 'OUT_OF_CREDITS', 5000],
  ['no speech', { body: { text: ' … . ' } }, 'NO_SPEECH', 5000],
  ['a switch that was turned off', { status: 403, body: { code: 'FORBIDDEN' } }, 'FORBIDDEN', 5000],
  ['a fault', { status: 502, body: { code: 'OUTSIDE_FAILED' } }, 'TRANSCRIPTION_FAILED', 2500],
])('%s is said, and the overlay goes by itself', async (_, reply, errorCode, shownMs) => {
  answer = () => reply;
  press();
  await speak(1);
  release(1000);
  await after(0);
  expect(state()).toMatchObject({ sessionState: 'error', errorCode, showError: true });
  await after(shownMs - 1);
  expect(hidden()).toBe(0);
  await after(1);
  expect([hidden(), pasted()]).toEqual([1, []]);
});

test('a company that no longer pays is replaced by the user', async () => {
  localStorage.setItem('companyId', '5');
  const choice = { userId: '7', companyId: '5', billingOwner: 'company' };
  localStorage.setItem('whisper_speech_credit_source', JSON.stringify(choice));
  answer = () => ({ status: 409, body: { code: 'SPEECH_SOURCE_CHANGED' } });
  press();
  await speak(1);
  release(1000);
  await after(0);
  expect(uploads()[0]!.headers).toMatchObject({
    'X-Speech-Credit-Owner': 'company',
    'X-Speech-Company-Id': '5',
  });
  expect(JSON.parse(localStorage.getItem('whisper_speech_credit_source')!).billingOwner).toBe('user');
});

test('after an empty company the user pays, and speaks as long as the own credits last', async () => {
  localStorage.setItem('companyId', '5');
  const payer = { userId: '7', companyId: '5', billingOwner: 'company' };
  localStorage.setItem('whisper_speech_credit_source', JSON.stringify(payer));
  answer = () => ({ body: { text: 'hello', remainingCredits: 0, creditsCharged: 1, model: 'm' } });
  press();
  await speak(1);
  release(1000);
  await after(0);
  // The dashboard has noticed.
  const own = JSON.stringify({ ...payer, billingOwner: 'user' });
  localStorage.setItem('whisper_speech_credit_source', own);
  press();
  await speak(3);
  expect([state().sessionState, uploads().length]).toEqual(['recording', 1]);
  release(3000);
  await after(0);
  expect(uploads()[1]!.headers).toMatchObject({ 'X-Speech-Credit-Owner': 'user' });
});

test('an expired token is renewed, and what was said is written', async () => {
  const fresh = tokenOf('b');
  answer = ({ path, headers }) => {
    if (path === '/token/refresh') return { body: { data: { accessToken: fresh, refresh_token: 'r' } } };
    return headers.Authorization === `Bearer ${fresh}`
      ? { body: { text: 'hello' } }
      : { status: 401, body: { code: 'AUTH_EXPIRED_TOKEN' } };
  };
  press();
  await speak(1);
  release(1000);
  await after(0);
  expect(pasted()).toEqual(['hello']);
  expect(bridge.payloadsOf('tokenHandOver')).toEqual([{ accessToken: fresh, refresh_token: 'r' }]);
});

test('a service that starts anew gets the recording when it is back', async () => {
  press();
  await speak(1);
  wire.last().drop();
  expect(state()).toMatchObject({ sessionState: 'awaiting_release', recoveryMode: true });
  let isBack = false;
  answer = (request) => (isBack ? text('hello')(request) : 'ERR_NETWORK');
  release(1000);
  await after(1000);
  isBack = true;
  await after(1000);
  expect(pasted()).toEqual(['hello']);
  expect([state().recoveryMode, state().sessionState]).toEqual([false, 'idle']);

  // And one that stays away is named.
  isBack = false;
  await after(3000);
  connect();
  press();
  await speak(1);
  release(1000);
  await after(7000);
  expect(state().errorCode).toBe('NETWORK_ERROR');
});

test('a press without a line waits for it, and loses no word', async () => {
  wire.last().drop();
  press();
  await speak(1);
  expect(state()).toMatchObject({ isInitializing: true, sessionState: 'idle' });
  connect();
  await speak(1);
  expect(state().sessionState).toBe('recording');
  release();
  await after(0);
  expect(secondsOf(uploads()[0]!)).toBeCloseTo(2, 1);
});

test('a press while the last text is on its way changes nothing about it', async () => {
  let finish = () => {};
  answer = (request) =>
    new Promise((resolve) => {
      finish = () => resolve(text('first')(request) as FakeAnswer);
    });
  press();
  await speak(1);
  release(1000);
  await after(0);
  const lesson = { visitId: 'v', attemptId: 1 };
  press(lesson);
  expect(bridge.payloadsOf('reportTutorialSpeechState')).toEqual([{ context: lesson, state: 'idle' }]);
  // The main process is told: else it would take the release for the one that the text waits for.
  expect(bridge.names()).toContain('refusePushToTalk');
  expect(state().inlineNotice?.message).toBe('Still writing… hold to talk in a moment');
  await speak(1);
  expect(state().sessionState).toBe('finalizing');
  release(1000);
  finish();
  await after(0);
  expect([pasted(), uploads().length, hidden()]).toEqual([['first'], 1, 1]);
});

test('a minute is the most: the key is let go and the text comes', async () => {
  press();
  await speak(59.9);
  expect(state().sessionState).toBe('recording');
  let said: string | null = null;
  const end = dictation.store.subscribe(() => {
    said ??= state().awaitingReleaseMessage;
  });
  await speak(0.2);
  end();
  expect(said).toContain('Time limit reached');
  expect(pasted()).toEqual(['hello']);
  expect(bridge.names()).toContain('forcePushToTalkRelease');
  expect(uploads()[0]!.headers['X-Frontend-Duration']).toBe('60.00');
});

test('a balance that runs out ends the recording, not its text', async () => {
  wire.last().answer = (message) =>
    message.type === 'get_credits' ? { type: 'credits', credits: 0.5 } : agree(message);
  press();
  await speak(4);
  expect(pasted()).toEqual(['hello']);
  expect(uploads()).toHaveLength(1);
  expect(uploads()[0]!.headers['X-Frontend-Duration']).toBe('3.00');
});

test('a lesson gets its text, and hears how it goes', async () => {
  const context = { visitId: 'speech-1', attemptId: 2 };
  press(context);
  await speak(1);
  release(1000);
  await after(0);
  expect(pasted()).toEqual([{ text: 'hello', tutorialSpeech: context }]);
  const states = bridge.payloadsOf('reportTutorialSpeechState') as { state: string }[];
  expect(states.map((report) => report.state)).toEqual(['recording', 'finalizing', 'idle']);
});

test('what the main process stops, or the user closes, is never written', async () => {
  answer = () => new Promise(() => {});
  press();
  await speak(1);
  bridge.emit('DictationForceStop', { reason: 'logout' });
  expect(wire.last().sent.slice(-2)).toMatchObject([
    { type: 'overlay_status', overlay_open: false, reason: 'logout' },
    { type: 'session_close', sessionId: 'of r1x1', reason: 'logout' },
  ]);
  release(1000);
  await after(100);
  expect(uploads()).toEqual([]);

  press();
  await speak(1);
  release(1000);
  await after(0);
  wire.last().drop();
  dictation.closeRecovery();
  await after(5000);
  connect();
  expect(wire.last().types()).toContain('user_cancelled');
  expect([pasted(), state().sessionState]).toEqual([[], 'idle']);
});

test('a microphone that brings no sound is named, and the warning makes way for what comes of it', async () => {
  const warning = () => state().inlineNotice?.title;
  const frames = (count: number, isLoud: boolean) => {
    for (let frame = 1; frame <= count; frame += 1) dictation.warnWhenQuiet(isLoud ? 0 : frame);
  };
  answer = () => ({ status: 400, body: { code: 'NO_AUDIO' } });
  press();
  await speak(1);
  frames(20, true);
  frames(181, false);
  expect(warning()).toBe('Microphone very quiet');
  release(1000);
  await after(0);
  expect([state().errorCode, warning()]).toEqual(['NO_SPEECH', undefined]);

  // Who only thinks for a while has been heard before.
  press();
  await speak(1);
  frames(100, true);
  frames(500, false);
  expect(warning()).toBeUndefined();
});

test('a microphone that fails says why; one that was pulled out is opened anew', async () => {
  sound.fail('NotFoundError');
  press();
  await after(300);
  expect(state()).toMatchObject({ errorCode: 'MIC_ERROR', sessionState: 'error' });
  expect(state().errorMessage).toContain('No microphone detected');
  release(300);
  expect(uploads()).toEqual([]);

  sound.fail(null);
  press();
  await speak(1);
  sound.microphones[0]!.unplug();
  await speak(1);
  release();
  await after(0);
  expect(secondsOf(uploads()[0]!)).toBeCloseTo(1, 1);
  press();
  await speak(1);
  expect([sound.microphones.length, sound.contexts()]).toEqual([2, 1]);
});
