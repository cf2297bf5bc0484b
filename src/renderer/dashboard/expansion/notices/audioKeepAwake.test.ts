import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createAudioKeepAwake } from './audioKeepAwake.ts';

const close = vi.fn(async () => {});
class SilentNode {
  connect = (next: unknown) => next;
  start() {}
}

beforeEach(() => {
  vi.useFakeTimers();
  close.mockClear();
  vi.stubGlobal('GainNode', SilentNode);
  vi.stubGlobal('OscillatorNode', SilentNode);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const createContext = () => ({ state: 'running', close }) as unknown as AudioContext;

test('the output stays open as long as the last hold, and a quarter of an hour at most', () => {
  const audio = createAudioKeepAwake(createContext);
  audio.holdAudioAwake('typing', 8000);
  audio.holdAudioAwake('lesson', 2_000_000);
  vi.advanceTimersByTime(899_999);
  expect([audio.isAudioKeptAwake(), close.mock.calls.length]).toEqual([true, 0]);
  vi.advanceTimersByTime(1);
  expect([audio.isAudioKeptAwake(), close.mock.calls.length]).toEqual([false, 1]);
});

test('a hold can be renewed and given back', () => {
  const audio = createAudioKeepAwake(createContext);
  audio.holdAudioAwake('typing', 8000);
  vi.advanceTimersByTime(7000);
  audio.holdAudioAwake('typing', 8000);
  vi.advanceTimersByTime(7000);
  expect(audio.isAudioKeptAwake()).toBe(true);
  audio.holdAudioAwake('typing', 0);
  expect(audio.isAudioKeptAwake()).toBe(false);
});

test('without an output nothing breaks', () => {
  const audio = createAudioKeepAwake(() => {
    throw new Error('no output');
  });
  audio.holdAudioAwake('typing', 8000);
  expect(audio.isAudioKeptAwake()).toBe(false);
  vi.advanceTimersByTime(8000);
});
