import { useRef } from 'react';

/** One key for the same content, however often it is sent; another one for any other. */
export const useSendKey = () => {
  const last = useRef({ content: '', key: '' });
  return (...content: unknown[]): string => {
    const text = JSON.stringify(content);
    if (text !== last.current.content) last.current = { content: text, key: crypto.randomUUID() };
    return last.current.key;
  };
};
