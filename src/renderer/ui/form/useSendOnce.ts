import { useRef } from 'react';

/**
 * Sends something new under a key of its own. The same content has the same key until an answer has come, however often
 * it is sent, and the service makes one thing of it; after that the same words again are something new again.
 */
export const useSendOnce = () => {
  const last = useRef({ content: '', key: '' });
  return async <Answer>(content: unknown, send: (key: string) => Promise<Answer>): Promise<Answer> => {
    const text = JSON.stringify(content);
    if (text !== last.current.content) last.current = { content: text, key: crypto.randomUUID() };
    const answer = await send(last.current.key);
    if (answer) last.current = { content: '', key: '' };
    return answer;
  };
};
