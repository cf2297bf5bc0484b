import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { callOutside, outsideFailed } from '../outside/callOutside.ts';
import type { OutsideSettings } from '../outside/outsideSettings.ts';
import type { Posted } from '../outside/post.ts';

/** The windows wait for 60 s. */
const TIMEOUT_MS = 50_000;

const transcription = z.object({ text: z.string() });

interface Recording {
  wav: Buffer;
  /** Two letters; without it the recogniser finds out. */
  language: string | undefined;
  hungUp: AbortSignal;
}

const speechForm = (wav: Buffer, fields: Record<string, string>): Posted => {
  const boundary = randomUUID();
  const begin = (name: string) => `--${boundary}\r\ncontent-disposition: form-data; name="${name}"`;
  const others = Object.entries(fields).map(([name, value]) => `${begin(name)}\r\n\r\n${value}\r\n`);
  return {
    type: `multipart/form-data; boundary=${boundary}`,
    content: Buffer.concat([
      // Recognisers tell the format by the name's ending.
      Buffer.from(`${begin('file')}; filename="speech.wav"\r\ncontent-type: audio/wav\r\n\r\n`),
      wav,
      Buffer.from(`\r\n${others.join('')}--${boundary}--\r\n`),
    ]),
  };
};

/** The recording goes to the recogniser and is kept nowhere. */
export const recognise = async (
  { address, key, model }: OutsideSettings['speech'],
  { wav, language, hungUp }: Recording,
): Promise<string> => {
  const fields = { model, response_format: 'json', ...(language && { language }) };
  const reply = transcription.safeParse(
    await callOutside({
      name: 'recogniser',
      url: `${address}/audio/transcriptions`,
      key,
      body: speechForm(wav, fields),
      timeoutMs: TIMEOUT_MS,
      hungUp,
    }),
  );
  if (!reply.success) throw outsideFailed('The recogniser answered something that is no answer.');
  return reply.data.text.trim();
};
