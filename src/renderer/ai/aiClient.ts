/** Sends commands and chat turns to the AI. Callers always get a record back, never an exception. */

import { deductAICredits, deductCompanyAICredits } from '#renderer/foundation/actions/creditActions.ts';
import { actionTypes } from '#renderer/foundation/actionTypes.ts';
import { apiClient } from '#renderer/foundation/apiClient.ts';
import { authService } from '#renderer/foundation/authService.ts';
import {
  AI_REQUEST_TIMEOUT_MS,
  asFailure,
  HTTP_CODES,
  isClientTimeout,
} from '#renderer/foundation/requestPolicy.ts';
import type { AIResponse } from '#renderer/foundation/slices/aiReducer.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import type { AICommand } from '#shared/records.ts';
import { addResultHistoryEntry } from './resultHistory.ts';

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

type BillingType = AICommand['billingType'];

interface CommandInput {
  command: string;
  context: {
    content?: string;
    contentHtml?: string;
    type: string;
    language?: string;
    tabSize?: number;
    theme?: string;
    key?: string;
    useSegmentation?: boolean;
    segmentCount?: number;
  };
  effort?: string;
  billingType?: BillingType;
  modelTier?: string;
  commandSource?: 'saved' | 'enhance';
  commandName?: string;
  commandKeybind?: string;
  signal?: AbortSignal;
}

export interface ChatContext {
  name?: string;
  key?: string;
  type?: string;
  language?: string;
  tabSize?: number;
  theme?: string;
  content?: string;
}

interface ChatInput {
  context?: ChatContext;
  message?: string | null;
  latestUserMessage?: string;
  lastUserMessage?: string;
  type?: string;
  allowLarge?: boolean;
  messageIndex?: number;
  effort?: string;
  billingType?: BillingType;
  signal?: AbortSignal;
}

type Fields = Record<string, unknown>;

const UNAVAILABLE = 'The AI service is unavailable right now.';
const TIMED_OUT = 'The AI took too long to answer. Please try again.';

const uiLanguage = (): string | undefined => {
  try {
    return authService.getLocalStorageItem('locale')?.toLowerCase() || undefined;
  } catch {
    return undefined;
  }
};

const text = (value: unknown): string => (value === null || value === undefined ? '' : String(value));

const commandRequest = ({ command, context, ...input }: CommandInput): Fields => ({
  command: text(command).trim(),
  system: '',
  content: text(context.content),
  contentHtml: text(context.contentHtml),
  type: context.type,
  resourceType: context.type,
  editorType: context.type,
  language: context.language,
  tabSize: context.tabSize,
  theme: context.theme,
  key: context.key || 'ai-command',
  uiLanguage: uiLanguage(),
  useSegmentation: context.useSegmentation === true,
  segmentCount: context.segmentCount ?? 0,
  effort: input.effort || undefined,
  billingType: input.billingType || undefined,
  modelTier: input.modelTier || undefined,
  commandSource: input.commandSource || undefined,
  commandName: input.commandName || undefined,
  commandKeybind: input.commandKeybind || undefined,
});

const aboutSnippet = ({ name, key, type, language, tabSize }: ChatContext): string =>
  Object.entries({
    'Snippet name': name,
    Key: key,
    'Editor type': type,
    Language: language,
    'Tab size': tabSize,
  })
    .filter(([, value]) => value)
    .map(([label, value]) => `${label}: ${value}`)
    .join('\n');

const chatRequest = ({ context = {}, ...input }: ChatInput): Fields => ({
  message: text(input.message ?? input.latestUserMessage).trim(),
  system: aboutSnippet(context),
  content: text(context.content),
  lastUserMessage: input.lastUserMessage?.trim() || undefined,
  type: input.type || undefined,
  resourceType: context.type,
  editorType: context.type,
  language: context.language,
  tabSize: context.tabSize,
  theme: context.theme,
  key: context.key,
  allowLarge: input.allowLarge || undefined,
  messageIndex: Number.isFinite(input.messageIndex) ? input.messageIndex : undefined,
  effort: input.effort || undefined,
  billingType: input.billingType || undefined,
  uiLanguage: uiLanguage(),
});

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

const commandAnswer = (body: Fields): AIAnswer => {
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

const chatAnswer = (body: Fields, type: string | undefined): AIAnswer => {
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

const wasCanceled = (error: unknown): boolean => {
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

const commandFailure = (error: unknown): AIAnswer => {
  const { response, message } = asFailure(error);
  if (response?.status === HTTP_CODES.TOO_MANY_REQUESTS)
    return { ...failureRecord(serverWords(error) || message || UNAVAILABLE), errorCode: 'RATE_LIMITED' };
  if (isClientTimeout(error))
    return { ...failureRecord(serverWords(error) || TIMED_OUT), errorCode: 'AI_TIMEOUT' };
  return { ...failureRecord(serverWords(error) || message || UNAVAILABLE), errorCode: 'AI_UNAVAILABLE' };
};

const chatFailure = (error: unknown, messageIndex: number | undefined): AIAnswer => ({
  ...failureRecord(isClientTimeout(error) ? TIMED_OUT : asFailure(error).message || UNAVAILABLE),
  ...(Number.isFinite(messageIndex) ? { messageIndex } : {}),
});

interface Exchange {
  family: 'AI_RUN_COMMAND' | 'AI_CHAT';
  path: string;
  body: Fields;
  billingType: BillingType | undefined;
  signal: AbortSignal | undefined;
  /** Its window says itself what has failed. */
  background?: boolean;
  read(body: Fields): AIAnswer;
  failed(error: unknown): AIAnswer;
  answered?(answer: AIAnswer): void;
}

const exchange =
  ({
    family,
    path,
    body,
    billingType,
    signal,
    background = false,
    read,
    failed,
    answered,
  }: Exchange): AppThunk<Promise<AIAnswer | Canceled>> =>
  async (dispatch) => {
    dispatch({ type: actionTypes[`${family}_REQUEST`], payload: { loading: true } });
    let answer: AIAnswer;
    try {
      const reply = await apiClient.post<Fields>(path, body, {
        timeout: AI_REQUEST_TIMEOUT_MS,
        background,
        ...(signal ? { signal } : {}),
      });
      answer = read(reply.data);
    } catch (error) {
      if (wasCanceled(error)) return { canceled: true };
      const record = failed(error);
      dispatch({ type: actionTypes[`${family}_SUCCESS`], payload: record });
      return record;
    }
    dispatch({ type: actionTypes[`${family}_SUCCESS`], payload: answer });
    answered?.(answer);
    const { credits_charged: charged } = answer;
    if (charged !== null && charged !== undefined) {
      const isCompany = answer.company || billingType === 'company';
      dispatch((isCompany ? deductCompanyAICredits : deductAICredits)(Number(charged) || 0));
    }
    return answer;
  };

export const sendAICommandAsChat = (input: CommandInput) =>
  exchange({
    family: 'AI_RUN_COMMAND',
    path: '/secured/ai/run-command',
    body: commandRequest(input),
    billingType: input.billingType,
    signal: input.signal,
    background: true,
    read: commandAnswer,
    failed: commandFailure,
  });

export const sendAIChat = (input: ChatInput) => {
  const body = chatRequest(input);
  return exchange({
    family: 'AI_CHAT',
    path: '/secured/ai/chat',
    body,
    billingType: input.billingType,
    signal: input.signal,
    read: (reply) => chatAnswer(reply, input.context?.type),
    failed: (error) => chatFailure(error, input.messageIndex),
    answered: (answer) =>
      void addResultHistoryEntry({
        featureType: 'ai_chat',
        commandName: 'AI Chat',
        commandSource: 'chat',
        model: answer.model ?? '',
        inputText: text(body.message),
        outputText: answer.content || (answer.chat_message ?? ''),
        credits: answer.credits_charged ?? null,
        status: 'completed',
      }),
  });
};

export const clearAIResponses = () => ({ type: actionTypes.AI_CLEAR_RESPONSES });
