import { expect, test, vi } from 'vitest';
import { createSpeechSessions, isStaleSessionError } from './speechSessions.ts';

const visit = { visitId: 'speech-1', attemptId: 3 };

test('a transcript goes to the lesson that asked for it, or is pasted, or belongs to nobody any more', () => {
  const sessions = createSpeechSessions();
  const lesson = sessions.begin(visit);
  expect(sessions.route(lesson)).toEqual({ kind: 'tutorial', context: visit });
  const plain = sessions.begin({ visitId: 'speech-1', attemptId: Number.NaN });
  expect(sessions.route(plain)).toEqual({ kind: 'paste' });
  expect(sessions.route(lesson)).toEqual({ kind: 'drop' });

  sessions.begin(visit);
  sessions.forceStop();
  expect([sessions.route(sessions.current()).kind, sessions.tutorialFor(), sessions.startUpload()]).toEqual([
    'drop',
    null,
    null,
  ]);
});

test('a press uploads once, and a newer one needs not wait for the older', () => {
  const sessions = createSpeechSessions();
  const first = sessions.begin();
  expect([sessions.startUpload(), sessions.startUpload()]).toEqual([first, null]);
  const second = sessions.begin();
  expect([sessions.uploadInFlight(), sessions.anyUploadInFlight()]).toEqual([false, true]);
  expect(sessions.startUpload()).toBe(second);
  sessions.finishUpload(first);
  expect(sessions.uploadInFlight()).toBe(true);
});

test('answers find the press that asked, by their id or by their order', () => {
  const sessions = createSpeechSessions();
  const old = sessions.begin();
  const stale = sessions.newResetRequest(old);
  const generation = sessions.begin();
  sessions.newResetRequest(generation);
  expect(sessions.claimResetReply()).toEqual({ kind: 'ignore', reason: 'stale' });
  expect(sessions.claimResetReply()).toEqual({ kind: 'accept', generation });
  expect(sessions.claimResetReply()).toEqual({ kind: 'ignore', reason: 'none-pending' });

  expect(stale).toBe('r1x1');
  const asked = sessions.newResetRequest(generation);
  expect(sessions.claimResetReply('r9x9')).toEqual({ kind: 'ignore', reason: 'unknown' });
  // From now on an answer without an id is somebody else's.
  expect(sessions.claimResetReply()).toEqual({ kind: 'ignore', reason: 'unknown' });
  expect(sessions.claimResetReply(asked)).toEqual({ kind: 'accept', generation });
  sessions.connectionLost();
  sessions.newResetRequest(generation);
  expect(sessions.claimResetReply().kind).toBe('accept');

  const nine = Array.from({ length: 9 }, () => sessions.newResetRequest(generation));
  expect(nine.map((id) => sessions.judgeResetReply(id).kind)).toEqual([
    'ignore',
    ...Array.from({ length: 8 }, () => 'accept'),
  ]);
});

test('an error ends the start that it answers; one about credits leaves it open', () => {
  const sessions = createSpeechSessions();
  const generation = sessions.begin();
  const accept = { kind: 'accept', generation };
  sessions.newResetRequest(generation);
  expect(sessions.claimResetFailure({ type: 'error', code: 'OUT_OF_CREDITS' })).toBeNull();
  expect(sessions.claimResetFailure({ type: 'error', code: 'rate_limited' })).toEqual(accept);
  sessions.newResetRequest(generation);
  const ended = { type: 'session_ended', reason: 'out_of_credits_session_start' };
  expect(sessions.claimResetFailure(ended)).toEqual(accept);
  expect(sessions.claimResetFailure(ended)).toBeNull();

  const requestId = sessions.newResetRequest(generation);
  const failure = { type: 'error', requestId };
  expect(sessions.claimResetFailure({ ...failure, code: 'OUT_OF_CREDITS' })).toEqual(accept);
  expect(sessions.claimResetFailure({ ...failure, code: 'SERVER_ERROR' })).toEqual(accept);
  expect(sessions.judgeResetReply(requestId).kind).toBe('ignore');
});

test('what arrives for a replaced press is thrown away', async () => {
  const sessions = createSpeechSessions();
  const first = sessions.begin();
  const throwAway = vi.fn(() => {
    throw new Error('already closed');
  });
  const late = sessions.forSession(first, Promise.resolve('microphone'), throwAway);
  const failed = sessions.forSession(first, Promise.reject(new Error('refused')));
  const second = sessions.begin();
  await expect(late).rejects.toSatisfy(isStaleSessionError);
  await expect(failed).rejects.toSatisfy(isStaleSessionError);
  expect(throwAway).toHaveBeenCalledWith('microphone');
  await expect(sessions.forSession(second, Promise.reject(new Error('refused')))).rejects.toThrow('refused');
  expect(await sessions.forSession(second, Promise.resolve(7))).toBe(7);
});

test('only the last eight presses are remembered', () => {
  const sessions = createSpeechSessions();
  for (let press = 0; press < 20; press += 1) {
    sessions.begin();
    sessions.forceStop();
  }
  expect([11, 12, 20].map(sessions.isStopped)).toEqual([false, true, true]);
});
