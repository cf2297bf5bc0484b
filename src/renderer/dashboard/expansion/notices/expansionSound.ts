/** The short falling chirp that tells that a snippet has been inserted. */
import { timerBag } from '#shared/timerBag.ts';

/** An open output costs power and, on some systems, keeps the computer from sleeping. */
const IDLE_MS = 10_000;
const SILENCE = 0.0001;

export const createExpansionSound = (createContext: () => AudioContext = () => new AudioContext()) => {
  const timers = timerBag();
  let context: AudioContext | null = null;

  const open = async (): Promise<AudioContext> => {
    context ??= createContext();
    const output = context;
    timers.after('idle', IDLE_MS, () => void output.suspend().catch(() => undefined));
    if (output.state === 'suspended') await output.resume();
    return output;
  };

  const warn = (error: unknown) => console.warn('[sound] no audio output:', error);

  return {
    /** The first sound of an output comes late: this one is silence. */
    async warmUp(): Promise<void> {
      try {
        const output = await open();
        const buffer = output.createBuffer(1, 1, output.sampleRate);
        const source = new AudioBufferSourceNode(output, { buffer });
        source.connect(output.destination);
        source.start();
      } catch (error) {
        warn(error);
      }
    },

    async play(): Promise<void> {
      try {
        const output = await open();
        const start = output.currentTime + 0.02;
        // The tone runs on silently first, so that the output is awake when it becomes loud.
        const loud = start + 0.1;
        const tone = new OscillatorNode(output, { type: 'sine', frequency: 880 });
        const gain = new GainNode(output, { gain: SILENCE });
        tone.connect(gain).connect(output.destination);
        tone.frequency.setValueAtTime(880, loud);
        tone.frequency.exponentialRampToValueAtTime(440, loud + 0.07);
        gain.gain.setValueAtTime(SILENCE, start);
        gain.gain.setValueAtTime(SILENCE, loud);
        gain.gain.exponentialRampToValueAtTime(0.6, loud + 0.004);
        gain.gain.exponentialRampToValueAtTime(SILENCE, loud + 0.09);
        tone.start(start);
        tone.stop(loud + 0.1);
      } catch (error) {
        warn(error);
      }
    },

    close(): void {
      timers.stopAll();
      void context?.close().catch(() => undefined);
      context = null;
    },
  };
};
