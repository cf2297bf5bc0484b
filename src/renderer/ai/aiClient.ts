/** Sends commands and chat turns to the AI. Callers always get a record back, never an exception. */
import {
  deductAICredits,
  deductCompanyAICredits,
  setAICreditsLeft,
  setCompanyAICreditsLeft,
} from '#renderer/foundation/actions/creditActions.ts';
import { actionTypes } from '#renderer/foundation/actionTypes.ts';
import { apiClient } from '#renderer/foundation/apiClient.ts';
import { AI_REQUEST_TIMEOUT_MS } from '#renderer/foundation/requestPolicy.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import { proposedHtml } from '#renderer/snippets/editor/snippetHtml.ts';
import {
  type AIAnswer,
  type Canceled,
  chatAnswer,
  chatFailure,
  commandAnswer,
  commandFailure,
  wasCanceled,
} from './aiAnswers.ts';
import {
  type BillingType,
  type ChatInput,
  type CommandInput,
  chatRequest,
  commandRequest,
} from './aiRequests.ts';
import { textFromHtml } from './clipboardHtml.ts';
import { type Fields, text } from './fields.ts';
import { addResultHistoryEntry } from './resultHistory.ts';

interface Exchange {
  family: 'AI_RUN_COMMAND' | 'AI_CHAT';
  path: string;
  body: Fields;
  billingType: BillingType | undefined;
  signal: AbortSignal | undefined;
  /** The window that asks says itself what has failed. */
  saysItself?: boolean;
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
    saysItself = false,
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
        background: saysItself,
        bookkeeping: saysItself,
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
    const { credits_charged: charged, credits_left_ai: left } = answer;
    if (typeof left === 'number') {
      // The balance may have been read since the run was paid: taking the price off again would be wrong.
      dispatch((answer.company ? setCompanyAICreditsLeft : setAICreditsLeft)(left));
    } else if (charged !== null && charged !== undefined) {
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
    saysItself: true,
    read: commandAnswer,
    failed: commandFailure,
  });

/** An answer for a text snippet comes as HTML, and is kept as it reads. */
const asKept = (content: string, type: string | undefined): string =>
  type === 'text' && /<\/?[a-z]/i.test(content) ? textFromHtml(proposedHtml(content)).trimEnd() : content;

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
        outputText: asKept(answer.content, input.context?.type) || (answer.chat_message ?? ''),
        credits: answer.credits_charged ?? null,
        status: 'completed',
      }),
  });
};

export const clearAIResponses = () => ({ type: actionTypes.AI_CLEAR_RESPONSES });
