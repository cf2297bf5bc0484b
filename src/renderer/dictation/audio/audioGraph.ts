/**
 * Microphone → capture processor → waveform, and on to a silent output that keeps it running. Built before the first
 * press and kept; the microphone joins at the first recording and stays, so that the next one begins at once.
 */
import { singleFlight } from '#shared/singleFlight.ts';
import { timerBag } from '#shared/timerBag.ts';
import { buildAudioConstraints, readMicDevicePref } from '../../speech/micDevice.ts';
import { SilentMicrophoneError } from '../../speech/micErrors.ts';
import { isStaleSessionError, type SpeechSessions } from '../speechSessions.ts';
import type { CaptureCommand, CaptureReport } from './captureMessages.ts';
import type { Media } from './media.ts';

const FLUSH_MS = 250;
/** A running graph plays silence: that keeps headphones and whole computers awake. */
const SLEEP_AFTER_MS = 10_000;
/** Built ahead of time, it has only to wait for who builds it in order to speak. */
const UNUSED_SLEEP_AFTER_MS = 1000;

interface Graph {
  context: AudioContext;
  analyser: AnalyserNode;
  captureNode: AudioWorkletNode;
  silence: GainNode;
}

export interface AudioGraphNeeds {
  media: Media;
  sessions: Pick<SpeechSessions, 'forSession'>;
  /** 24 kHz, mono. */
  onSamples(samples: Int16Array): void;
  /** The waveform's source, or null while there is none. */
  onAnalyser(analyser: AnalyserNode | null): void;
  log(line: string): void;
}

const stopTracks = (stream: MediaStream) => {
  for (const track of stream.getTracks()) track.stop();
};
const isLive = (track: MediaStreamTrack) => track.readyState === 'live' && track.enabled;

const quietly = (step: () => unknown) => {
  try {
    step();
  } catch {
    // What was to be closed is closed already.
  }
};

export type AudioGraph = ReturnType<typeof createAudioGraph>;

export const createAudioGraph = ({ media, sessions, onSamples, onAnalyser, log }: AudioGraphNeeds) => {
  let graph: Graph | null = null;
  let micStream: MediaStream | null = null;
  /** The choice that the open microphone goes back to. */
  let openedFor = '';
  let devicesChanged = 0;
  let source: MediaStreamAudioSourceNode | null = null;
  let lastError: string | null = null;
  let flushed: (() => void) | null = null;
  let asleep = false;
  const timers = timerBag();

  const releaseMicrophone = () => {
    quietly(() => source?.disconnect());
    source = null;
    if (micStream) stopTracks(micStream);
    micStream = null;
  };

  const dropGraph = () => {
    const old = graph;
    graph = null;
    asleep = false;
    // The microphone was connected to the old graph.
    releaseMicrophone();
    onAnalyser(null);
    if (!old) return;
    quietly(() => old.silence.disconnect());
    quietly(() => old.captureNode.disconnect());
    quietly(() => void old.context.close().catch(() => {}));
  };

  const hear = ({ data }: MessageEvent<CaptureReport>) => {
    if (data.type === 'flushed') flushed?.();
    else if (data.type === 'audiodata24k' && data.pcm16?.byteLength) onSamples(new Int16Array(data.pcm16));
  };

  const build = async (): Promise<Graph> => {
    const context = media.createContext();
    try {
      const analyser = context.createAnalyser();
      analyser.fftSize = 2048;
      const captureNode = await media.createCaptureNode(context);
      const silence = context.createGain();
      silence.gain.value = 0;
      captureNode.connect(analyser);
      captureNode.connect(silence);
      silence.connect(context.destination);
      captureNode.port.onmessage = hear;
      captureNode.onprocessorerror = () => {
        log('the capture processor failed; the next recording builds it anew');
        if (graph?.captureNode === captureNode) dropGraph();
      };
      return { context, analyser, captureNode, silence };
    } catch (error) {
      void context.close().catch(() => {});
      throw error;
    }
  };

  /** Never fails: what went wrong is told when somebody wants to speak. */
  const prepareAudioGraph = singleFlight(async () => {
    if (graph && graph.context.state !== 'closed') return;
    dropGraph();
    try {
      graph = await build();
      lastError = null;
      onAnalyser(graph.analyser);
      media.findDevices().catch(() => {});
      sleepSoon(UNUSED_SLEEP_AFTER_MS);
    } catch (error) {
      lastError = error instanceof Error ? error.message : String(error);
      log(`audio graph: ${lastError}`);
    }
  });

  const sleepSoon = (ms = SLEEP_AFTER_MS) =>
    timers.after('sleep', ms, () => {
      asleep = true;
      graph?.context.suspend().catch(() => {});
    });

  media.onDevicesChanged(() => {
    devicesChanged += 1;
  });
  /** Another choice in the settings, or the chosen headset plugged in again, asks for another microphone. */
  const wantedMicrophone = () => `${readMicDevicePref()?.id} ${devicesChanged}`;

  const isMicrophoneLive = (): boolean => {
    const tracks = micStream?.getAudioTracks() ?? [];
    const isWanted = openedFor === wantedMicrophone();
    return graph !== null && isWanted && tracks.length > 0 && tracks.every(isLive);
  };

  /** The graph, awake; a context that won't wake up is replaced. */
  const readyGraph = async (generation: number): Promise<Graph> => {
    await sessions.forSession(generation, prepareAudioGraph());
    if (graph && (asleep || graph.context.state === 'suspended')) {
      try {
        await sessions.forSession(generation, graph.context.resume());
        asleep = false;
      } catch (error) {
        if (isStaleSessionError(error)) throw error;
        log(`the audio context stays asleep: ${error}`);
        dropGraph();
        await sessions.forSession(generation, prepareAudioGraph());
        if (!graph) throw new Error('Audio context unavailable after resume-failure rebuild');
      }
    }
    if (!graph) throw new Error(`Audio context could not be created (${lastError ?? 'unknown cause'})`);
    return graph;
  };

  const requireSound = (stream: MediaStream) => {
    const tracks = stream.getAudioTracks();
    const live = tracks.find(isLive);
    if (live && !live.muted) return live;
    stopTracks(stream);
    if (live) throw new SilentMicrophoneError('whisper.micMuted');
    throw new SilentMicrophoneError(tracks.length > 0 ? 'whisper.micTrackEnded' : 'whisper.micNoTracks');
  };

  const command = (type: CaptureCommand['type']) => graph?.captureNode.port.postMessage({ type });

  const openMicrophone = (generation: number) => {
    releaseMicrophone();
    const opening = sessions.forSession(
      generation,
      media.openMicrophone(buildAudioConstraints(readMicDevicePref())),
      stopTracks,
    );
    // Whoever waits for it hears of a failure.
    opening.catch(() => {});
    return { opening, wanted: wantedMicrophone() };
  };

  return {
    prepareAudioGraph,
    isMicrophoneLive,
    releaseMicrophone,
    command,

    /** Fails when there is no sound to be had, or when the press was replaced meanwhile. */
    async connectMicrophone(generation: number): Promise<void> {
      timers.stop('sleep');
      if (isMicrophoneLive() && !asleep && graph?.context.state === 'running') return;
      // Both at once: what is said until the microphone is open, nobody hears.
      const early = isMicrophoneLive() ? null : openMicrophone(generation);
      const { context, captureNode } = await readyGraph(generation).catch((error) => {
        early?.opening.then(stopTracks, () => {});
        throw error;
      });
      // A graph that was built just now thinks that nobody speaks.
      timers.stop('sleep');
      if (isMicrophoneLive()) return;
      const { opening, wanted } = early ?? openMicrophone(generation);
      const stream = await opening;
      const track = requireSound(stream);
      track.onended = () => {
        if (micStream === stream) releaseMicrophone();
      };
      source = context.createMediaStreamSource(stream);
      source.connect(captureNode);
      micStream = stream;
      openedFor = wanted;
    },

    /** Ends the recording and waits for what is still on its way, but not for long. */
    async finish(): Promise<void> {
      if (!graph) return;
      const done = new Promise<void>((resolve) => {
        flushed = resolve;
        setTimeout(resolve, FLUSH_MS);
      });
      command('stop');
      command('flush');
      await done;
      flushed = null;
    },

    /** Nobody is speaking. */
    sleepSoon: () => sleepSoon(),

    stop() {
      timers.stopAll();
      dropGraph();
    },
  };
};
