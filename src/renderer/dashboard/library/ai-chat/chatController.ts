/** A conversation about one snippet. The panel draws it; the form takes the answers over. */
import { isCanceled } from '#renderer/ai/aiAnswers.ts';
import { clearAIResponses, sendAIChat } from '#renderer/ai/aiClient.ts';
import type { ChatContext } from '#renderer/ai/aiRequests.ts';
import type { WindowStore } from '#renderer/foundation/store.ts';
import type { SnippetType } from '#shared/records.ts';

export interface UserMessage {
  role: 'user';
  text: string;
}
export interface AnswerMessage {
  role: 'assistant';
  status: 'pending' | 'failed' | 'done';
  id: number;
  /** The snippet's whole new content. */
  content: string;
  type: SnippetType;
  truncated: boolean;
  used: number | null;
  left: number | null;
}
export type ChatMessage = UserMessage | AnswerMessage;

export type Effort = 'low' | 'medium';
export type Pool = 'user' | 'company';

export interface Asking {
  context: ChatContext & { type: SnippetType };
  effort: Effort;
  pool: Pool;
}

/** In the service's count a line that is never shown comes first. */
const HIDDEN_MESSAGES = 1;

export type ChatController = ReturnType<typeof createChatController>;

export const createChatController = (store: WindowStore) => {
  let messages: readonly ChatMessage[] = [];
  let running: AbortController | null = null;
  const listeners = new Set<() => void>();

  const show = (next: readonly ChatMessage[]) => {
    messages = next;
    for (const listener of listeners) listener();
  };

  const put = (index: number, answer: AnswerMessage) =>
    show(messages.map((message, at) => (at === index ? answer : message)));

  const questionBefore = (index: number): string | undefined =>
    messages.slice(0, index).findLast((message): message is UserMessage => message.role === 'user')?.text;

  const pending = (type: SnippetType): AnswerMessage => ({
    role: 'assistant',
    status: 'pending',
    id: 0,
    content: '',
    type,
    truncated: false,
    used: null,
    left: null,
  });

  /** Answers false when it was given up. */
  const ask = async (index: number, message: string, lastUserMessage: string, asking: Asking) => {
    const mine = new AbortController();
    running?.abort();
    running = mine;
    const { context, effort, pool } = asking;
    const answer = await store.dispatch(
      sendAIChat({
        context,
        message,
        lastUserMessage,
        type: context.type,
        effort,
        billingType: pool,
        messageIndex: index + HIDDEN_MESSAGES,
        signal: mine.signal,
      }),
    );
    if (running === mine) running = null;
    if (isCanceled(answer)) return false;
    put(index, {
      ...pending(context.type),
      status: answer.error ? 'failed' : 'done',
      id: answer.id,
      content: answer.error ? '' : answer.content,
      truncated: answer.truncated === true,
      used: answer.credits_charged ?? null,
      left: answer.credits_left_ai ?? null,
    });
    return true;
  };

  return {
    messages: () => messages,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    isBusy: () => running !== null,

    async send(text: string, asking: Asking): Promise<void> {
      const message = text.trim();
      if (!message || running) return;
      const lastUserMessage = questionBefore(messages.length) ?? '';
      const question: UserMessage = { role: 'user', text: message };
      const answer = pending(asking.context.type);
      // A failed answer is asked for again or forgotten.
      const kept = messages.filter((one) => one.role === 'user' || one.status !== 'failed');
      show([...kept, question, answer]);
      const wasAnswered = await ask(messages.length - 1, message, lastUserMessage, asking);
      if (!wasAnswered) show(messages.filter((one) => one !== question && one !== answer));
    },

    async retry(index: number, asking: Asking): Promise<void> {
      const failed = messages[index];
      const message = questionBefore(index);
      if (failed?.role !== 'assistant' || !message || running) return;
      put(index, pending(asking.context.type));
      if (!(await ask(index, message, message, asking))) put(index, failed);
    },

    /** The panel closes: what is still asked for isn't wanted any more. The conversation stays. */
    stop() {
      running?.abort();
      running = null;
      store.dispatch(clearAIResponses());
    },
  };
};
