/** What the microphone hears from the press of the key to its release. */
import type { AudioGraph } from './audio/audioGraph.ts';
import { createPcmBuffer, type PcmBuffer } from './pcmBuffer.ts';

export type Recorder = ReturnType<typeof createRecorder>;

export const createRecorder = (audio: AudioGraph) => {
  let pcmBuffer = createPcmBuffer();
  /** The press whose sound is being kept. */
  let recording: number | null = null;
  /** Whatever comes of this press. */
  let microphoneStays = false;
  let connected: Promise<void> = Promise.resolve();

  const end = () => {
    recording = null;
    audio.command('stop');
    audio.sleepSoon();
  };

  /** The microphone has opened after the release. */
  const rest = () => {
    if (microphoneStays) audio.sleepSoon();
    else audio.releaseMicrophone();
  };

  return {
    hear(samples: Int16Array) {
      if (recording !== null) pcmBuffer.push(samples);
    },

    /**
     * From the press on, long before the server has agreed to a session: nobody's first word waits for it.
     */
    begin(generation: number) {
      pcmBuffer.reset();
      recording = generation;
      microphoneStays = audio.isMicrophoneLive();
      connected = audio.connectMicrophone(generation).then(() => {
        if (recording === generation) audio.command('start');
        else if (recording === null) rest();
      });
      // A failure is told to whoever waits for it; a tap waits for nothing.
      connected.catch(() => {});
    },

    drop() {
      end();
      pcmBuffer.reset();
    },

    /** A tap leaves the microphone as it was. */
    dropTap() {
      end();
      pcmBuffer.reset();
      if (!microphoneStays) audio.releaseMicrophone();
    },

    async finish(): Promise<PcmBuffer> {
      // Also one that opens only now: the next press is heard from its first word on.
      microphoneStays = true;
      await audio.finish();
      end();
      const finished = pcmBuffer;
      pcmBuffer = createPcmBuffer();
      return finished;
    },

    /** Settles once the microphone of this press is heard; fails when there is none. */
    ready: () => connected,
    isHearing: audio.isMicrophoneLive,
    isOn: () => recording !== null,
  };
};
