/** A microphone without a sound card: it hears recordings of real speech, again and again. */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { removeFolder } from './removeFolder.ts';

const HEADER_BYTES = 44;
const BYTES_A_SECOND = 48_000;

export const SENTENCES = {
  office: 'please send the report to the office on monday morning',
  fox: 'the quick brown fox jumps over the lazy dog',
  hello: 'hello world this is a test',
} as const;
export type Sentence = keyof typeof SENTENCES;

export interface Microphone {
  /** For the start of the program. */
  args: string[];
  /** From its next opening on, the microphone hears this; nothing is silence. */
  says(sentence: Sentence | null): void;
  remove(): void;
}

export const createMicrophone = (): Microphone => {
  const folder = mkdtempSync(join(tmpdir(), 'microphone-'));
  const file = join(folder, 'said.wav');
  const second = Buffer.alloc(BYTES_A_SECOND);
  const says: Microphone['says'] = (sentence) => {
    const spoken = readFileSync(join(import.meta.dirname, '..', 'speech', `${sentence ?? 'hello'}.wav`));
    const header = Buffer.from(spoken.subarray(0, HEADER_BYTES));
    const sound = sentence ? [second, spoken.subarray(HEADER_BYTES), second] : [second, second];
    const samples = Buffer.concat(sound);
    header.writeUInt32LE(36 + samples.length, 4);
    header.writeUInt32LE(samples.length, 40);
    writeFileSync(file, Buffer.concat([header, samples]));
  };
  says(null);
  return {
    args: [
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      `--use-file-for-fake-audio-capture=${file}`,
    ],
    says,
    remove: () => removeFolder(folder),
  };
};
