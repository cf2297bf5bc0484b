import { z } from 'zod';
import { callOutside, outsideFailed } from '../outside/callOutside.ts';
import type { OutsideSettings } from '../outside/outsideSettings.ts';

export interface Message {
  role: 'system' | 'user';
  content: string;
}

interface Question {
  settings: OutsideSettings['ai'];
  tier: 'rapid' | 'balanced';
  messages: readonly Message[];
  hungUp: AbortSignal;
}

export interface ModelAnswer {
  text: string;
  /** The model stopped at its limit, in the middle of the text. */
  truncated: boolean;
  model: string;
}

/** The windows wait for 185 s. */
const TIMEOUT_MS = 180_000;

const completion = z.object({
  model: z.string().nullish(),
  choices: z
    .array(
      z.object({
        finish_reason: z.string().nullish(),
        message: z.object({ content: z.string().nullish() }),
      }),
    )
    .min(1),
});

/** Only these two fields: hosted models refuse a request with any that they don't know. */
export const askModel = async ({ settings, tier, messages, hungUp }: Question): Promise<ModelAnswer> => {
  const content = JSON.stringify({ model: settings[tier], messages });
  const reply = completion.safeParse(
    await callOutside({
      name: 'AI service',
      url: `${settings.address}/chat/completions`,
      key: settings.key,
      body: { type: 'application/json', content },
      timeoutMs: TIMEOUT_MS,
      hungUp,
    }),
  );
  if (!reply.success) throw outsideFailed('The AI service answered something that is no answer.');
  const { finish_reason, message } = reply.data.choices[0]!;
  if (finish_reason === 'content_filter') throw outsideFailed('The AI service declined this text.');
  if (!message.content?.trim()) throw outsideFailed('The AI service gave an empty answer.');
  return {
    text: message.content,
    truncated: finish_reason === 'length',
    model: reply.data.model || settings[tier],
  };
};
