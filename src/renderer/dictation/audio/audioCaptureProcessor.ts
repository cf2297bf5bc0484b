/** Runs on the audio thread: listens while it is told to, and posts what it heard to the page. */
import { type CaptureChain, createCaptureChain } from './captureChain.ts';
import { CAPTURE_PROCESSOR, type CaptureCommand, type CaptureReport } from './captureMessages.ts';

/** What the audio thread offers; the page's own types don't know it. */
declare const sampleRate: number;
declare const registerProcessor: (name: string, processor: new () => unknown) => void;
declare const AudioWorkletProcessor: new () => { port: MessagePort };

class AudioCaptureProcessor extends AudioWorkletProcessor {
  private readonly chain: CaptureChain = createCaptureChain(sampleRate);
  private active = false;

  constructor() {
    super();
    this.port.onmessage = ({ data }: MessageEvent<CaptureCommand>) => this.obey(data);
  }

  private obey({ type }: CaptureCommand) {
    if (type === 'start') {
      this.chain.softReset();
      this.active = true;
    }
    if (type === 'stop') this.active = false;
    if (type === 'hardreset') this.chain.hardReset();
    if (type === 'flush') {
      this.post(this.chain.drain());
      this.report({ type: 'flushed' });
    }
  }

  private report(report: CaptureReport, handedOver: Transferable[] = []) {
    try {
      this.port.postMessage(report, handedOver);
    } catch {
      this.port.postMessage(report);
    }
  }

  private post(samples: Int16Array | null) {
    if (!samples) return;
    const pcm16 = samples.buffer as ArrayBuffer;
    this.report({ type: 'audiodata24k', pcm16 }, [pcm16]);
  }

  process([inputs]: Float32Array[][], [outputs]: Float32Array[][]): boolean {
    const output = outputs?.[0];
    if (!this.active) return true;
    try {
      const input = inputs?.[0];
      if (!input) {
        output?.fill(0);
        return true;
      }
      // The waveform is drawn from what passes through here.
      output?.set(input.subarray(0, output.length));
      this.chain.take(input);
      this.post(this.chain.nextPost());
    } catch {
      output?.fill(0);
    }
    return true;
  }
}

registerProcessor(CAPTURE_PROCESSOR, AudioCaptureProcessor);
