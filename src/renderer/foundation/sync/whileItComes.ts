import type { RequestOptions } from '../apiClient.ts';

const SILENCE_MS = 30_000;

/** A large answer on a slow line is waited for as long as something of it comes. */
export const whileItComes = async <T>(
  ask: (options: Pick<RequestOptions, 'timeout' | 'signal' | 'onDownloadProgress'>) => Promise<T>,
): Promise<T> => {
  const silence = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const wait = () => {
    clearTimeout(timer);
    timer = setTimeout(() => silence.abort(), SILENCE_MS);
  };
  wait();
  try {
    return await ask({ timeout: 0, signal: silence.signal, onDownloadProgress: wait });
  } finally {
    clearTimeout(timer);
  }
};
