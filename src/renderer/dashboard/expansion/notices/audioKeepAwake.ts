/**
 * Audio outputs fall asleep and swallow the first tenths of a second of what wakes them. While anybody holds
 * them awake, a tone plays that nobody hears.
 */
import { timerBag } from '#shared/timerBag.ts';

const MAX_MS = 900_000;
const MIN_CHECK_MS = 50;
const INAUDIBLE = 0.00005;

export const createAudioKeepAwake = (createContext: () => AudioContext) => {
  const holds = new Map<string, number>();
  const timers = timerBag();
  let context: AudioContext | null = null;

  const stop = () => {
    // The tone ends with its context.
    void context?.close().catch(() => undefined);
    context = null;
  };

  const start = () => {
    try {
      if (!context) {
        context = createContext();
        const gain = new GainNode(context, { gain: INAUDIBLE });
        const tone = new OscillatorNode(context, { type: 'sine', frequency: 440 });
        tone.connect(gain).connect(context.destination);
        tone.start();
      }
      if (context.state === 'suspended') void context.resume().catch(stop);
    } catch {
      stop();
    }
  };

  const follow = () => {
    const now = Date.now();
    for (const [name, until] of holds) if (until <= now) holds.delete(name);
    if (holds.size === 0) {
      timers.stop('expiry');
      stop();
      return;
    }
    start();
    timers.after('expiry', Math.max(MIN_CHECK_MS, Math.min(...holds.values()) - now), follow);
  };

  return {
    /** From now on for `ms`; a hold of the same name is replaced. */
    holdAudioAwake(name: string, ms: number): void {
      holds.set(name, Date.now() + Math.min(Math.max(ms, 0), MAX_MS));
      follow();
    },
    releaseAudioAwake(name: string): void {
      holds.delete(name);
      follow();
    },
    isAudioKeptAwake: (): boolean => context !== null,
  };
};

export const { holdAudioAwake, releaseAudioAwake, isAudioKeptAwake } = createAudioKeepAwake(
  () => new AudioContext(),
);
