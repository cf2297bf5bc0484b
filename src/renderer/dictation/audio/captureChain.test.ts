import { expect, test } from 'vitest';
import { createCaptureChain, FRAME } from './captureChain.ts';

const constant = (length: number, value: number) => new Float32Array(length).fill(value);
const tone = (length: number, volume: number, rate = 48_000) =>
  Float32Array.from({ length }, (_, index) => volume * Math.sin((2 * Math.PI * 440 * index) / rate));

const started = (rate = 48_000) => {
  const chain = createCaptureChain(rate);
  chain.softReset();
  return chain;
};
const level = (samples: Int16Array) =>
  Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length);

test('a steady offset fades in and then dies away', () => {
  const chain = started();
  chain.take(constant(48_000, 0.5));
  const samples = chain.drain()!;
  expect(samples[0]).toBe(0);
  expect(samples[1]).toBeGreaterThan(0);
  // The ramp is over after 3 ms; from then on only the filter counts.
  expect(samples[72]! / samples[71]!).toBeCloseTo((0.995 * 72) / 71, 1);
  expect(Math.abs(samples.at(-1)!)).toBeLessThan(10);
});

test('samples leave in whole frames: one at first, then up to six, more when they pile up', () => {
  const chain = started();
  chain.take(tone(2 * FRAME * 100, 0.1));
  const posts = Array.from({ length: 4 }, () => chain.nextPost()!.length / FRAME);
  expect(posts).toEqual([1, 24, 24, 6]);
  chain.softReset();
  expect(chain.nextPost()).toBeNull();
  expect(chain.drain()).toBeNull();

  chain.take(tone(201, 0.1));
  expect(chain.nextPost()).toBeNull();
  const last = chain.drain()!;
  expect(last).toHaveLength(FRAME);
  expect([...last.subarray(100)].every((sample) => sample === 0)).toBe(true);
});

test('what the page does not fetch is kept for three seconds', () => {
  const chain = started();
  for (let second = 0; second < 4; second += 1) chain.take(tone(48_000, 0.1));
  expect(chain.drain()).toHaveLength(72_000);
});

test.each([24_000, 44_100, 48_000])('a microphone of %s Hz keeps its pace and its pitch', (rate) => {
  const chain = started(rate);
  for (let taken = 0; taken < rate; taken += 128)
    chain.take(tone(rate, 0.3, rate).subarray(taken, taken + 128));
  const samples = chain.drain()!;
  expect(Math.abs(samples.length - 24_000)).toBeLessThanOrEqual(FRAME);
  const crossings = samples.filter((sample, index) => sample >= 0 && samples[index - 1]! < 0).length;
  expect(Math.abs(crossings - 440)).toBeLessThanOrEqual(2);
});

test('quiet voices become louder, loud ones stay within bounds, silence changes nothing', () => {
  const chain = started();
  const say = (volume: number) => {
    for (let block = 0; block < 375; block += 1) chain.take(tone(128, volume));
    return chain.drain()!;
  };
  const quiet = say(0.02);
  expect(level(quiet.subarray(-2400))).toBeGreaterThan(3 * 0.02 * 32_767 * Math.SQRT1_2);
  const loud = say(1);
  expect(Math.max(...loud)).toBeLessThanOrEqual(32_111);
  expect(Math.min(...loud)).toBeGreaterThanOrEqual(-32_113);
  const before = level(say(0.1).subarray(-2400));
  say(0);
  expect(level(say(0.1).subarray(0, 2400)) / before).toBeCloseTo(1, 0);

  chain.take(Float32Array.of(Number.NaN, Number.POSITIVE_INFINITY, 0.1, 0.1, 0.1));
  expect(level(say(0.1))).toBeGreaterThan(0);
});
