import { z } from 'zod';
import { callOutside, outsideFailed } from '../outside/callOutside.ts';
import type { OutsideSettings } from '../outside/outsideSettings.ts';

/** The windows wait for 60 s. */
const TIMEOUT_MS = 50_000;

const transcription = z.object({ text: z.string() });

interface Recording {
  wav: Buffer;
  /** Two letters; without it the recogniser finds out. */
  language: string | undefined;
  hungUp: AbortSignal;
}

/** The recording goes to the recogniser and is kept nowhere. */
export const recognise = async (
  { address, key, model }: OutsideSettings['speech'],
  { wav, language, hungUp }: Recording,
): Promise<string> => {
  const form = () => {
    const fields = new FormData();
    // Recognisers tell the format by the name's ending.
    fields.set('file', new Blob([new Uint8Array(wav)], { type: 'audio/wav' }), 'speech.wav');
    fields.set('model', model);
    fields.set('response_format', 'json');
    if (language) fields.set('language', language);
    return fields;
  };
  const reply = transcription.safeParse(
    await callOutside({
      name: 'recogniser',
      url: `${address}/audio/transcriptions`,
      key,
      body: form,
      timeoutMs: TIMEOUT_MS,
      hungUp,
    }),
  );
  if (!reply.success) throw outsideFailed('The recogniser answered something that is no answer.');
  return reply.data.text.trim();
};
