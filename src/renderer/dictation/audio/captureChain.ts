/** Turns the microphone's signal into even speech of 24 kHz, 16 bit. Plain arithmetic, so it runs anywhere. */
import { SAMPLE_RATE } from '#shared/speech/billing.ts';

/** 20 ms: samples leave in whole frames. */
export const FRAME = 480;

const MAX_FRAMES_PER_POST = 6;
const BACKLOG_FRAMES = 60;
const MAX_FRAMES_PER_BACKLOG_POST = 24;
const MAX_OUTBUF_SAMPLES = 3 * SAMPLE_RATE;

const DC_R = 0.995;
const PREEMPH = 0.04;
const FADE_IN_SAMPLES = 72;
const AGC_TARGET_RMS_I16 = 10_000;
const AGC_MIN_GAIN = 0.8;
const AGC_MAX_GAIN = 8;
const AGC_ATTACK = 0.15;
const AGC_RELEASE = 0.03;
/** Quieter samples say nothing about how loud somebody speaks. */
const AGC_GATE = 0.001;
const SOFTCLIP_DRIVE = 1.12;
const SOFTCLIP_HEADROOM = 0.98;
const DENORMAL_EPS = 1e-20;

const clamp = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value));
/** Vanishing numbers cost the processor dearly, and one that is none would spoil all that follow. */
const clean = (value: number) => (Math.abs(value) >= DENORMAL_EPS && Number.isFinite(value) ? value : 0);

const joined = <Samples extends Float32Array | Int16Array>(first: Samples, second: Samples): Samples => {
  const all = new (first.constructor as new (length: number) => Samples)(first.length + second.length);
  all.set(first as never);
  all.set(second as never, first.length);
  return all;
};

export interface CaptureChain {
  /** For a new recording. What is known of the microphone and the voice carries over. */
  softReset(): void;
  hardReset(): void;
  /** Takes the next samples of the microphone. */
  take(input: Float32Array): void;
  /** The whole frames that are due now, or nothing. */
  nextPost(): Int16Array | null;
  /** Everything that is left, filled up with silence to whole frames, or nothing. */
  drain(): Int16Array | null;
}

export const createCaptureChain = (inputRate: number): CaptureChain => {
  const ratio = (inputRate || SAMPLE_RATE) / SAMPLE_RATE;
  let input: Float32Array = new Float32Array();
  let position = 0;
  let output: Int16Array = new Int16Array();
  let previousInput = 0;
  let previousBlocked = 0;
  let previousForEmphasis = 0;
  let gain = 1;
  let fadeIn = 0;
  let firstPostSent = false;

  const condition = (sample: number): number => {
    const x = clean(sample);
    const blocked = clean(x - previousInput + DC_R * previousBlocked);
    previousInput = x;
    previousBlocked = blocked;
    const emphasised = clean(blocked - PREEMPH * previousForEmphasis);
    previousForEmphasis = blocked;
    if (fadeIn === 0) return emphasised;
    const faded = emphasised * clamp(1 - fadeIn / FADE_IN_SAMPLES, 0, 1);
    fadeIn -= 1;
    return faded;
  };

  const follow = (samples: Float32Array) => {
    let sum = 0;
    let count = 0;
    for (const sample of samples) {
      if (Math.abs(sample) <= AGC_GATE) continue;
      sum += sample * sample;
      count += 1;
    }
    if (count === 0) return;
    const level = 32_767 * Math.sqrt(sum / count);
    const target = clamp(AGC_TARGET_RMS_I16 / Math.max(1, level), AGC_MIN_GAIN, AGC_MAX_GAIN);
    gain = clean(gain + (target - gain) * (target > gain ? AGC_ATTACK : AGC_RELEASE));
  };

  const toInteger = (sample: number): number => {
    const value = SOFTCLIP_HEADROOM * Math.tanh(SOFTCLIP_DRIVE * sample * gain);
    return Math.floor(value * (value < 0 ? 32_768 : 32_767));
  };

  const convert = () => {
    const samples = new Float32Array(Math.max(0, Math.ceil((input.length - 1 - position) / ratio)));
    let made = 0;
    for (; position + 1 < input.length; position += ratio) {
      const index = Math.floor(position);
      const fraction = position - index;
      samples[made] = condition(input[index]! * (1 - fraction) + input[index + 1]! * fraction);
      made += 1;
    }
    const passed = Math.min(Math.floor(position), input.length);
    input = input.slice(passed);
    position -= passed;
    if (made === 0) return;
    const kept = samples.subarray(0, made);
    follow(kept);
    output = joined(output, Int16Array.from(kept, toInteger)).slice(-MAX_OUTBUF_SAMPLES);
  };

  const takeOut = (samples: number): Int16Array => {
    const taken = output.slice(0, samples);
    output = output.slice(samples);
    return taken;
  };

  const softReset = () => {
    input = new Float32Array();
    output = new Int16Array();
    position = 0;
    fadeIn = FADE_IN_SAMPLES;
    firstPostSent = false;
  };

  return {
    softReset,
    hardReset() {
      softReset();
      previousInput = 0;
      previousBlocked = 0;
      previousForEmphasis = 0;
      gain = 1;
    },
    take(samples) {
      input = joined(input, samples);
      convert();
    },
    nextPost() {
      const frames = Math.floor(output.length / FRAME);
      if (frames === 0) return null;
      const most = frames > BACKLOG_FRAMES ? MAX_FRAMES_PER_BACKLOG_POST : MAX_FRAMES_PER_POST;
      // The first one leaves by itself, so that the page knows at once that the microphone is heard.
      const due = firstPostSent ? Math.min(frames, most) : 1;
      firstPostSent = true;
      return takeOut(due * FRAME);
    },
    drain() {
      convert();
      if (output.length === 0) return null;
      const whole = new Int16Array(Math.ceil(output.length / FRAME) * FRAME);
      whole.set(takeOut(output.length));
      return whole;
    },
  };
};
