/** What the page and the audio thread say to each other. */
export const CAPTURE_PROCESSOR = 'audio-capture-processor';

export interface CaptureCommand {
  type: 'start' | 'stop' | 'hardreset' | 'flush';
}

export type CaptureReport =
  /** Signed 16-bit samples, mono, 24 kHz, in whole frames. */
  { type: 'audiodata24k'; pcm16: ArrayBuffer } | { type: 'flushed' };
