/** The service's answers and failures as one record. */
import { asFailure, HTTP_CODES, isClientTimeout } from '#renderer/foundation/requestPolicy.ts';
import type { AIResponse } from '#renderer/foundation/slices/aiReducer.ts';
import { tDirect } from '#renderer/foundation/translation.tsx';
import { type Fields, text } from './fields.ts';

export interface AIAnswer extends AIResponse {
  content: string;
  plain?: string;
  chat_message?: string;
  credits_charged?: number | null;
  credits_left_ai?: number | null;
  company?: boolean;
  truncated?: boolean;
  no_changes?: boolean;
  resourceType?: string;
  messageIndex?: number;
  model?: string;
}
export interface Canceled {
  canceled: true;
}
export const isCanceled = (outcome: AIAnswer | Canceled): outcome is Canceled => 'canceled' in outcome;

const unavailable = () => tDirect('aiFailure.unavailable');
const timedOut = () => tDirect('aiFailure.timedOut');

const creditsLeft = (...sources: unknown[]): number | null => {
  const found = sources.find((source) => (source as { ai?: unknown } | undefined)?.ai != null);
  return (found as { ai: number } | undefined)?.ai ?? null;
};

const common = (answer: Fields) => ({
  id: Date.now(),
  applied: false,
  chat_message: text(answer.chat_message ?? answer.message),
  credits_left: answer.credits_left ?? null,
  company: answer.company === true,
  truncated: answer.truncated === true,
  model: text(answer.model ?? answer.output_model),
});

export const commandAnswer = (body: Fields): AIAnswer => {
  const answer = (body.data ?? body) as Fields;
  return {
    ...common(answer),
    content: text(answer.content),
    plain: text(answer.plain),
    credits_charged: (answer.credits_charged as number | undefined) ?? null,
    credits_left_ai: creditsLeft(answer.credits_left),
    no_changes: answer.no_changes === true,
    type: answer.type ?? answer.output_mode,
    resourceType: (answer.resourceType ?? answer.editorType ?? answer.output_mode) as string,
    editorType: answer.editorType ?? answer.output_mode,
    output_mode: answer.output_mode,
    format: answer.format,
    language: answer.language,
  };
};

export const chatAnswer = (body: Fields, type: string | undefined): AIAnswer => {
  const answer = (body.data ?? body.result ?? body.payload ?? body) as Fields;
  const { usage, messageIndex } = answer as { usage?: Fields; messageIndex?: number };
  const charged = answer.credits_charged ?? answer.creditsCharged ?? usage?.credits_charged ?? null;
  return {
    ...common(answer),
    content: text(answer.content ?? answer.value),
    credits_charged: charged as number | null,
    credits_left_ai: creditsLeft(answer.credits_left, answer.creditsLeft),
    resourceType: (answer.resourceType ?? answer.editorType ?? type) as string,
    editorType: answer.editorType ?? type,
    ...(Number.isFinite(messageIndex) ? { messageIndex } : {}),
  };
};

export const wasCanceled = (error: unknown): boolean => {
  const { code, message = '' } = asFailure(error);
  const { name = '' } = (error ?? {}) as { name?: string };
  return (
    code === 'ERR_CANCELED' ||
    ['CanceledError', 'AbortError'].includes(name) ||
    /canceled|aborted/i.test(message)
  );
};

const failureRecord = (content: string): AIAnswer => ({
  id: Date.now(),
  content,
  chat_message: '',
  applied: false,
  error: true,
});

const serverWords = (error: unknown): string =>
  text((asFailure(error).response?.data as { message?: unknown } | undefined)?.message);

export const commandFailure = (error: unknown): AIAnswer => {
  if (asFailure(error).response?.status === HTTP_CODES.TOO_MANY_REQUESTS)
    return { ...failureRecord(serverWords(error) || unavailable()), errorCode: 'RATE_LIMITED' };
  if (isClientTimeout(error))
    return { ...failureRecord(serverWords(error) || timedOut()), errorCode: 'AI_TIMEOUT' };
  return { ...failureRecord(serverWords(error) || unavailable()), errorCode: 'AI_UNAVAILABLE' };
};

export const chatFailure = (error: unknown, messageIndex: number | undefined): AIAnswer => ({
  ...failureRecord(isClientTimeout(error) ? timedOut() : serverWords(error) || unavailable()),
  ...(Number.isFinite(messageIndex) ? { messageIndex } : {}),
});
