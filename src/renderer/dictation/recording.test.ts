import { expect, test } from 'vitest';
import { holdsSpeech } from '#shared/speech/holdsSpeech.ts';
import { createPcmBuffer, pcm16ToWav } from './pcmBuffer.ts';
import { billedLength } from './transcription.ts';
import { createWaveform } from './waveform.ts';

const ENHANCED = true;
const MINI = false;

test.each([
  ['the longer of sound and hold', 2, 2.346, 100, MINI, 2.35],
  ['what half a credit pays', 4, 4, 0.5, ENHANCED, 1.5],
  ['what half a credit pays with the small model', 4, 4, 0.5, MINI, 3],
  ['almost nothing without a balance', 4, 4, 0, MINI, 0.01],
  ['a minute at most', 61, 61, 100, MINI, 60],
  ['a whole minute for almost one', 59.95, 10, 100, MINI, 60],
])('a recording is billed for %s', (_, recorded, held, credits, enhanced, seconds) => {
  expect(billedLength(recorded, held, credits, enhanced)).toBe(seconds);
});

test('speech has letters or digits, of any script', () => {
  expect(['… .', '—', '', 'да', '三', '7'].map(holdsSpeech)).toEqual([false, false, false, true, true, true]);
});

test('a recording becomes one WAV, in the order in which it was heard', async () => {
  const buffer = createPcmBuffer();
  const chunk = Int16Array.of(1, -2);
  buffer.push(chunk);
  chunk.fill(9);
  buffer.push(new Int16Array());
  buffer.push(new Int16Array(24_000 - 2));
  expect([buffer.size(), buffer.durationSec()]).toEqual([24_000, 1]);
  const wav = new DataView(await buffer.toWavBlob().arrayBuffer());
  const numbers = [wav.byteLength, wav.getUint32(4, true), wav.getUint32(24, true), wav.getUint32(40, true)];
  expect(numbers).toEqual([48_044, 48_036, 24_000, 48_000]);
  expect([wav.getInt16(44, true), wav.getInt16(46, true)]).toEqual([1, -2]);
  expect(new DataView(pcm16ToWav(new Int16Array())).getUint32(4, true)).toBe(36);
});

/** Counts what is drawn. */
const canvas = () => {
  const drawn = { bars: [] as number[], dots: [] as number[] };
  const gradient = { addColorStop() {} };
  const nothing = () => {};
  const context = {
    createLinearGradient: () => gradient,
    createRadialGradient: () => gradient,
    roundRect: (_x: number, _y: number, _width: number, height: number) => drawn.bars.push(height),
    arc: (_x: number, _y: number, radius: number) => drawn.dots.push(radius),
    beginPath: nothing,
    fill: nothing,
    save: nothing,
    restore: nothing,
    translate: nothing,
    rotate: nothing,
  };
  return { drawn, context: context as unknown as Parameters<ReturnType<typeof createWaveform>['draw']>[0] };
};
const SIZE = { width: 250, height: 65 };
const COLOURS = { primary: '', secondary: '', accent: '', center: '', centerFade: '' };

test('the waveform follows the voice, and counts how long nothing was heard', () => {
  const waveform = createWaveform();
  const { drawn, context } = canvas();
  const draw = (volume: number, mode: 'bars' | 'circular' = 'bars') =>
    waveform.draw(context, new Uint8Array(1024).fill(volume), SIZE, COLOURS, mode);
  expect([draw(0), draw(0), drawn.bars.length]).toEqual([1, 2, 0]);
  expect([draw(0, 'circular'), drawn.bars, drawn.dots]).toEqual([3, [], [6]]);
  for (let frame = 0; frame < 30; frame += 1) expect(draw(200)).toBe(0);
  expect(drawn.bars.slice(-32).every((height) => height > 40 && height <= 49)).toBe(true);
  drawn.bars.length = 0;
  draw(200, 'circular');
  expect(drawn.bars).toHaveLength(48);
});
