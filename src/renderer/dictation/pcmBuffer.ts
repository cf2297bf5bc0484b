/** One recording. It lives in the page's memory, goes to the service once, and is gone. */
import { SAMPLE_RATE } from '#shared/speech/billing.ts';

const HEADER_BYTES = 44;

export const pcm16ToWav = (samples: Int16Array, sampleRate = SAMPLE_RATE): ArrayBuffer => {
  const dataBytes = samples.length * 2;
  const wav = new ArrayBuffer(HEADER_BYTES + dataBytes);
  const view = new DataView(wav);
  const label = (at: number, name: string) => {
    for (const [index, letter] of [...name].entries()) view.setUint8(at + index, letter.charCodeAt(0));
  };
  label(0, 'RIFF');
  view.setUint32(4, 36 + dataBytes, true);
  label(8, 'WAVE');
  label(12, 'fmt ');
  view.setUint32(16, 16, true);
  // Plain samples, one channel.
  view.setUint16(20, 1, true);
  view.setUint16(22, 1, true);
  view.setUint32(24, sampleRate, true);
  view.setUint32(28, sampleRate * 2, true);
  view.setUint16(32, 2, true);
  view.setUint16(34, 16, true);
  label(36, 'data');
  view.setUint32(40, dataBytes, true);
  samples.forEach((sample, index) => {
    view.setInt16(HEADER_BYTES + index * 2, sample, true);
  });
  return wav;
};

export type PcmBuffer = ReturnType<typeof createPcmBuffer>;

export const createPcmBuffer = () => {
  let chunks: Int16Array[] = [];
  let size = 0;
  return {
    push(samples?: Int16Array | null) {
      if (!samples?.length) return;
      chunks.push(samples.slice());
      size += samples.length;
    },
    reset() {
      chunks = [];
      size = 0;
    },
    size: () => size,
    durationSec: () => size / SAMPLE_RATE,
    toWavBlob(): Blob {
      const all = new Int16Array(size);
      let at = 0;
      for (const chunk of chunks) {
        all.set(chunk, at);
        at += chunk.length;
      }
      return new Blob([pcm16ToWav(all)], { type: 'audio/wav' });
    },
  };
};
