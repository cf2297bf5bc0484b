/** Tells from the microphone's signal whether somebody is speaking. */

export type HearingStatus = 'listening' | 'heard' | 'no-signal';

const QUIETEST_DB = 60;
const SPEECH_DB = -45;
const REMEMBERED_MS = 5000;
const ENOUGH_MS = 300;
const PATIENCE_MS = 6000;
/** A page that stood still has not listened all the time. */
const LONGEST_FRAME_MS = 100;

const decibelsOf = (samples: Uint8Array): number => {
  let sum = 0;
  for (const byte of samples) sum += ((byte - 128) / 128) ** 2;
  return 20 * Math.log10(Math.sqrt(sum / samples.length));
};

/** One test run. Each call takes the next frame and says how loud it is, from 0 to 1, and how things stand. */
export const createHearing = (startedAt: number) => {
  let level = 0;
  let lastFrameAt = startedAt;
  let loud: { at: number; ms: number }[] = [];
  let heard = false;

  return (samples: Uint8Array, now: number): { level: number; status: HearingStatus } => {
    const decibels = decibelsOf(samples);
    const target = Math.min(1, Math.max(0, (decibels + QUIETEST_DB) / QUIETEST_DB));
    level = 0.6 * level + 0.4 * target;
    const frameMs = Math.min(LONGEST_FRAME_MS, now - lastFrameAt);
    lastFrameAt = now;
    if (decibels > SPEECH_DB) loud.push({ at: now, ms: frameMs });
    loud = loud.filter(({ at }) => now - at <= REMEMBERED_MS);
    const loudMs = loud.reduce((sum, { ms }) => sum + ms, 0);
    heard ||= loudMs >= ENOUGH_MS;
    if (heard) return { level, status: 'heard' };
    const isSilent = now - startedAt > PATIENCE_MS && loudMs === 0;
    return { level, status: isSilent ? 'no-signal' : 'listening' };
  };
};
