import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTutorialSpeech, type TutorialSpeech } from './tutorialSpeech.ts';

let events: object[];
let speech: TutorialSpeech;
beforeEach(() => {
  vi.useFakeTimers();
  events = [];
  speech = createTutorialSpeech((event) => events.push(event));
});
afterEach(() => void vi.useRealTimers());

const seen = () => events.splice(0);

test('an attempt goes from its start to one last word', () => {
  for (const id of ['x'.repeat(81), 'a b', 'a_b', '']) expect(speech.arm(id)).toBe(false);
  speech.refuse('app_off');
  expect(seen()).toEqual([]);

  expect(speech.arm('speech-1')).toBe(true);
  expect(speech.begin(false)).toBeNull();
  const context = speech.begin(true)!;
  speech.state(context, 'recording', 'words', 'CODE');
  speech.state(context, 'success');
  expect(speech.result(context, ' hello ')).toBe(true);
  expect(speech.result(context, 'again')).toBe(false);
  speech.state(context, 'idle');
  const attempt = { visitId: 'speech-1', attemptId: 1 };
  expect(seen()).toEqual([
    { ...attempt, state: 'starting' },
    { ...attempt, state: 'recording' },
    { ...attempt, state: 'success', text: ' hello ' },
  ]);

  const second = speech.begin(true)!;
  expect(speech.accepts(context)).toBe(false);
  speech.result(second, '  ');
  speech.refuse('speech_off');
  expect(seen().slice(1)).toEqual([
    { visitId: 'speech-1', attemptId: 2, state: 'error', code: 'no_result' },
    { visitId: 'speech-1', attemptId: 0, state: 'blocked', code: 'speech_off' },
  ]);
});

test('an attempt that nobody reports on is idle after a while, and may still go on', () => {
  speech.arm('a');
  const context = speech.begin(true)!;
  vi.advanceTimersByTime(12_000);
  speech.state(context, 'error', 'No microphone', 'MIC_ERROR');
  expect(seen().slice(1)).toEqual([
    { ...context, state: 'idle' },
    { ...context, state: 'error', message: 'No microphone', code: 'MIC_ERROR' },
  ]);
  const next = speech.begin(true)!;
  speech.state(next, 'recording');
  vi.advanceTimersByTime(60_000);
  expect(seen()).toHaveLength(2);
});

test('another visit, or none, drops the attempt; the same one keeps it', () => {
  speech.arm('a');
  const context = speech.begin(true)!;
  speech.arm('a');
  speech.disarm('b');
  expect(speech.accepts(context)).toBe(true);
  speech.arm('b');
  speech.arm('a');
  expect(speech.accepts(context)).toBe(false);
  speech.disarm();
  expect(speech.isArmed()).toBe(false);
});

test('a stopped dictation may not paste until the next press', () => {
  speech.noteStoppedDictation();
  expect(speech.vetoesPlainPaste()).toBe(true);
  speech.newHold();
  expect(speech.vetoesPlainPaste()).toBe(false);
});
