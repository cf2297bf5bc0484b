/** A microphone and an audio thread for tests: sound comes when the test says so. */
import { pause } from '#shared/pause.ts';
import type { CaptureCommand, CaptureReport } from '../audio/captureMessages.ts';
import type { Media } from '../audio/media.ts';

const SAMPLES_A_FRAME = 480;

export const fakeMedia = () => {
  let report: (message: { data: CaptureReport }) => void = () => {};
  let active = false;
  const commands: CaptureCommand['type'][] = [];
  const microphones: { live: boolean; unplug(): void }[] = [];
  let failure: Error | null = null;
  let contexts = 0;
  let opensAfterMs = 0;
  let devicesChanged = () => {};
  let running = () => false;

  const node = () => ({ connect() {}, disconnect() {} });

  const media: Media = {
    createContext() {
      contexts += 1;
      const context = {
        state: 'running',
        createAnalyser: () => ({ ...node(), frequencyBinCount: 1024 }),
        createGain: () => ({ ...node(), gain: { value: 1 } }),
        createMediaStreamSource: node,
        destination: {},
        close: async () => {},
        async suspend() {
          context.state = 'suspended';
        },
        async resume() {
          context.state = 'running';
        },
      };
      running = () => context.state === 'running';
      return context as unknown as AudioContext;
    },
    async createCaptureNode() {
      const port = {
        set onmessage(handler: typeof report) {
          report = handler;
        },
        postMessage({ type }: CaptureCommand) {
          commands.push(type);
          if (type === 'start') active = true;
          if (type === 'stop') active = false;
          if (type === 'flush') queueMicrotask(() => report({ data: { type: 'flushed' } }));
        },
      };
      return { ...node(), port } as unknown as AudioWorkletNode;
    },
    findDevices: async () => [],
    async openMicrophone() {
      if (opensAfterMs) await pause(opensAfterMs);
      if (failure) throw failure;
      const track = {
        readyState: 'live',
        enabled: true,
        muted: false,
        onended: null as (() => void) | null,
        stop() {
          track.readyState = 'ended';
        },
      };
      microphones.push({
        get live() {
          return track.readyState === 'live';
        },
        unplug() {
          track.readyState = 'ended';
          track.onended?.();
        },
      });
      return { getTracks: () => [track], getAudioTracks: () => [track] } as unknown as MediaStream;
    },
    onDevicesChanged(listener) {
      devicesChanged = listener;
    },
  };

  return {
    media,
    commands,
    microphones,
    /** Somebody plugs one in or pulls one out. */
    changeDevices: () => devicesChanged(),
    contexts: () => contexts,
    /** As on a busy computer. */
    openAfter(ms: number) {
      opensAfterMs = ms;
    },
    isRunning: () => running(),
    isOpen: () => microphones.some(({ live }) => live),
    fail(name: string | null) {
      failure = name ? Object.assign(new Error(name), { name }) : null;
    },
    /** What the microphone hears goes to the page only while the processor is on. */
    speak(seconds: number) {
      if (!active || !running() || !microphones.some(({ live }) => live)) return;
      const frames = Math.round((seconds * 24_000) / SAMPLES_A_FRAME);
      const pcm16 = new Int16Array(frames * SAMPLES_A_FRAME).fill(1000).buffer;
      report({ data: { type: 'audiodata24k', pcm16 } });
    },
  };
};
