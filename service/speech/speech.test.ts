import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type { WrittenSettings } from '../outside/outsideSettings.ts';
import type { Client } from '../testing/client.ts';
import { type SpeechEndpoint, startSpeechEndpoint } from '../testing/speechEndpoint.ts';
import { PASSWORD, startTestService, type TestService } from '../testing/startTestService.ts';

let recogniser: SpeechEndpoint;
let service: TestService;
let root: Client;
let ann: Client;
let clock = Date.now();

beforeAll(async () => {
  recogniser = await startSpeechEndpoint(() => '');
  service = await startTestService({
    outside: recogniser.outside,
    charges: true,
    now: () => clock,
    accounts: [{ email: 'root@example.org', password: PASSWORD, fullName: 'Root', roles: ['ROLE_ADMIN'] }],
  });
  root = await service.signIn('root@example.org');
  ann = await service.signUp('ann');
});
afterAll(async () => {
  await service.stop();
  await recogniser.stop();
});
beforeEach(() => {
  recogniser.requests.length = 0;
  recogniser.hear = () => 'hello world';
  service.service.db.change('UPDATE accounts SET ai_speech_credits = 100');
  service.service.db.change('DELETE FROM ai_usage');
});

let recordings = 0;
/** Each one has other samples, as no two recordings are alike. */
const recording = (seconds: number, sampleRate = 24_000): Uint8Array<ArrayBuffer> => {
  recordings += 1;
  const wav = Buffer.alloc(44 + Math.round(seconds * 48_000), recordings);
  wav.write('RIFF    WAVEfmt ', 0, 'latin1');
  wav.writeUInt16LE(1, 20);
  wav.writeUInt16LE(1, 22);
  wav.writeUInt32LE(sampleRate, 24);
  wav.writeUInt16LE(16, 34);
  return new Uint8Array(wav);
};

const upload = async (
  wav: Uint8Array<ArrayBuffer>,
  headers: Record<string, string> = {},
  signal: AbortSignal | null = null,
  speaker = ann,
) => {
  const response = await fetch(`${service.url}/api/v1/secured/whisper/transcribe`, {
    method: 'POST',
    headers: {
      authorization: `Bearer ${speaker.accessToken}`,
      'content-type': 'application/octet-stream',
      ...headers,
    },
    body: wav,
    signal,
  });
  return { status: response.status, body: await response.json() };
};
const usage = () => service.service.db.all<Record<string, unknown>>('SELECT * FROM ai_usage ORDER BY id');
const balance = async () => (await ann.get(`/secured/users/${ann.id}/credits`)).data.aiSpeechCredits;

test('a recording goes to the recogniser as it is, and its transcript is charged once', async () => {
  const wav = recording(3);
  const headers = { 'x-language': 'en', 'x-enhanced': 'false', 'x-frontend-duration': '6.00' };
  const first = await upload(wav, headers);
  expect(first).toMatchObject({
    status: 200,
    body: { text: 'hello world', remainingCredits: 99, creditsCharged: 1, model: 'listener' },
  });
  const [heard] = recogniser.requests;
  expect(heard?.fields).toEqual({ model: 'listener', response_format: 'json', language: 'en' });
  expect(heard?.wav.equals(wav)).toBe(true);

  // The window did not get the answer, and sends the recording again.
  expect(await upload(wav, headers)).toEqual(first);
  expect(recogniser.requests).toHaveLength(1);
  expect(usage()).toMatchObject([
    { feature_type: 'whisper', duration_seconds: 6, word_count: 2, ai_speech_credits_consumed: 1 },
  ]);
  // The same sound in no given language.
  await upload(wav);
  expect(recogniser.requests).toHaveLength(2);
  expect(recogniser.requests.at(-1)?.fields).not.toHaveProperty('language');
  expect(await balance()).toBe(98);
});

test.each([
  ['too short', () => upload(recording(0.05)), 400, 'NO_AUDIO'],
  ['empty', () => upload(new Uint8Array()), 400, 'NO_AUDIO'],
  ['of another kind', () => upload(recording(1, 44_100)), 400, 'INVALID_INPUT'],
  ['too long', () => upload(recording(90)), 413, 'TOO_LARGE'],
  [
    'paid by a company that the user has not got',
    () => upload(recording(1), { 'x-speech-credit-owner': 'company', 'x-speech-company-id': '1' }),
    409,
    'SPEECH_SOURCE_CHANGED',
  ],
])('a recording that is %s is refused', async (_, send, status, code) => {
  expect(await send()).toMatchObject({ status, body: { code } });
  expect(recogniser.requests).toEqual([]);
  expect(await balance()).toBe(100);
});

test('what brings no transcript to the user costs nothing', async () => {
  // What recognisers make of silence.
  recogniser.hear = () => ' … . ';
  expect(await upload(recording(1))).toMatchObject({ status: 400, body: { code: 'NO_AUDIO' } });
  recogniser.hear = () => 500;
  expect((await upload(recording(1))).status).toBe(502);

  const hangUp = new AbortController();
  recogniser.hear = async () => {
    hangUp.abort();
    await new Promise((resolve) => setTimeout(resolve, 500));
    return 'too late';
  };
  await expect(upload(recording(1), {}, hangUp.signal)).rejects.toThrow();
  await expect.poll(() => usage().map(({ status }) => status)).toEqual(['failed', 'failed', 'cancelled']);
  expect(await balance()).toBe(100);

  service.service.db.change('UPDATE accounts SET ai_speech_credits = 0');
  expect(await upload(recording(1))).toMatchObject({ status: 402, body: { code: 'OUT_OF_CREDITS' } });
});

/** A socket as the overlay opens it, with everything it hears. */
const openSocket = async (token = ann.accessToken, path = '/whisper', url = service.url) => {
  const socket = new WebSocket(`${url.replace('http', 'ws')}${path}`, ['bearer', token]);
  const heard: Record<string, unknown>[] = [];
  socket.onmessage = ({ data }) => heard.push(JSON.parse(data));
  const closed = new Promise<number>((resolve) => {
    socket.onclose = ({ code }) => resolve(code);
  });
  const opened = new Promise<true>((resolve) => {
    socket.onopen = () => resolve(true);
  });
  const say = async (message: object | string) => {
    const before = heard.length;
    socket.send(typeof message === 'string' ? message : JSON.stringify(message));
    await expect.poll(() => heard.length).toBeGreaterThan(before);
    return heard.at(-1);
  };
  return { socket, say, closed, code: await Promise.race([opened, closed]) };
};

test('the socket begins sessions for an open overlay, and tells the balance', async () => {
  for (const path of ['/whisper', '/whisper/', '//whisper']) {
    const { socket, code } = await openSocket(ann.accessToken, path);
    expect([code, socket.protocol]).toEqual([true, 'bearer']);
  }
  const { say, socket } = await openSocket();
  expect(await say({ type: 'get_credits', userId: '1', companyId: null, billingOwner: 'user' })).toEqual({
    type: 'credits',
    credits: 100,
    billingOwner: 'user',
  });
  const reset = { type: 'session_reset', requestId: 'r1x1', companyId: null, billingOwner: 'user' };
  expect(await say(reset)).toMatchObject({ code: 'OVERLAY_NOT_OPEN', requestId: 'r1x1' });
  const open = { type: 'overlay_status', overlay_open: true };
  socket.send('{ half a message');
  socket.send(JSON.stringify(open));
  expect(await say(reset)).toMatchObject({ type: 'session_reset_ack', sessionId: expect.any(String) });
  service.service.db.change('UPDATE accounts SET ai_speech_credits = 0');
  expect(await say(reset)).toEqual({
    type: 'session_ended',
    reason: 'out_of_credits_session_start',
    requestId: 'r1x1',
  });
  socket.close();
});

test('administrators see who dictates, as long as they are connected', async () => {
  const path = '/secured/admin/whisper-connections';
  const list = async () => (await root.get(`${path}/list`)).body.list;
  await expect.poll(list).toEqual([]);
  const people = await Promise.all(['cara', 'dan', 'eve'].map((name) => service.signUp(name)));
  const lines = [];
  for (const { accessToken } of people)
    lines.push(await openSocket(accessToken, '/whisper?app_version=2.1.0&locale=de&whisper_language=fr'));
  const [{ socket, say } = lines[0]!] = lines;
  socket.send(JSON.stringify({ type: 'overlay_status', overlay_open: true }));
  const { sessionId } = (await say({ type: 'session_reset', billingOwner: 'user' })) as { sessionId: string };
  expect((await root.get(`${path}/count`)).body).toEqual({ activeConnections: 3 });
  const facts = { language: 'fr', locale: 'de', appVersion: '2.1.0', billingOwner: 'user' };
  expect(await list()).toMatchObject([
    { ...facts, userEmail: 'cara@example.org', sessionId, sessionState: 'recording', overlayOpen: true },
    { ...facts, userId: people[1]!.id, sessionId: null, sessionState: 'idle', overlayOpen: false },
    { connectedAt: clock, connectionId: expect.any(String) },
  ]);
  const states: unknown[] = [];
  recogniser.hear = async () => {
    states.push((await list())[0].sessionState);
    return 'hello';
  };
  await upload(recording(2), {}, null, people[0]);
  expect([...states, (await list())[0].sessionState]).toEqual(['closing', 'idle']);
  for (const line of lines) line.socket.close();
  await expect.poll(list).toEqual([]);
  expect((await ann.get(`${path}/count`)).status).toBe(403);
});

test('a socket needs a sign-in that stands, and an account has one at a time', async () => {
  expect((await openSocket('nonsense')).code).toBe(1006);
  const first = await openSocket();
  const second = await openSocket();
  expect(await first.closed).toBe(4001);

  clock += 2 * 3_600_000;
  expect((await openSocket()).code).toBe(1006);
  // The socket that is open stays so, until its sign-in has ended.
  expect(await second.say({ type: 'ping', timestamp: 7 })).toEqual({ type: 'pong', timestamp: 7 });
  clock -= 2 * 3_600_000;
  service.service.db.change('DELETE FROM sign_ins WHERE account_id = ?', ann.id);
  second.socket.send('{}');
  expect(await second.closed).toBe(1000);
  ann = await service.signIn('ann@example.org');
});

test('without a recogniser the account says what is missing; one that is set up later is announced', async () => {
  const outside: WrittenSettings = {};
  const later = await startTestService({ outside });
  const bob = await later.signUp('bob');
  const settings = async () => (await bob.get(`/secured/users/${bob.id}`)).data.appSettings;
  expect(await settings()).toMatchObject({
    whisperEnabled: false,
    whisperNotice: expect.stringContaining('add "speech" to'),
  });
  const stream = await bob.listen();
  const { say } = await openSocket(bob.accessToken, '/whisper', later.url);
  Object.assign(outside, recogniser.outside);
  await say({ type: 'ping' });
  await expect.poll(() => stream.events.at(-1)?.data).toEqual({ whisperEnabled: true });
  expect(await settings()).not.toHaveProperty('whisperNotice');
  stream.close();
  await later.stop();
});

test('who was speaking when dictation was switched off gets that text, and no other', async () => {
  const path = '/secured/admin/app-settings/whisper-enabled';
  const { say, socket } = await openSocket();
  socket.send(JSON.stringify({ type: 'overlay_status', overlay_open: true }));
  const reset = { type: 'session_reset', requestId: 'r1x1', billingOwner: 'user' };
  const { sessionId } = (await say(reset)) as { sessionId: string };
  await root.post(path, { enabled: false });
  const ofSession = { 'x-session-id': sessionId };
  expect((await upload(recording(1), ofSession)).body.text).toBe('hello world');
  expect(await upload(recording(1), ofSession)).toMatchObject({ status: 403, body: { code: 'FORBIDDEN' } });
  expect(await say(reset)).toMatchObject({ type: 'error', code: 'FORBIDDEN', requestId: 'r1x1' });
  await root.post(path, { enabled: true });

  const banUntil = (openaiBanUntil: string | null) =>
    root.put(`/secured/admin/users/${ann.id}`, { openaiBanUntil });
  await banUntil('2999-01-01');
  expect(await say(reset)).toMatchObject({ code: 'FORBIDDEN' });
  expect((await upload(recording(1))).status).toBe(403);
  await banUntil(null);
  expect(await say(reset)).toMatchObject({ type: 'session_reset_ack' });
  socket.close();
});

test('dictation is on where a recogniser is set up and no administrator has switched it off', async () => {
  const path = '/secured/admin/app-settings/whisper-enabled';
  const seen = async () => (await ann.get(`/secured/users/${ann.id}`)).data.appSettings.whisperEnabled;
  expect(await seen()).toBe(true);
  const stream = await ann.listen();
  await root.post(path, { enabled: false });
  expect([await seen(), (await upload(recording(1))).status]).toEqual([false, 403]);
  await root.post(path, { enabled: true });
  await expect
    .poll(() => stream.events.filter(({ name }) => name.startsWith('whisper')).map(({ data }) => data))
    .toEqual([true, false, true].map((whisperEnabled) => ({ whisperEnabled })));
  stream.close();
});
