import { useEffect, useRef } from 'react';
import { apiClient } from '#renderer/foundation/apiClient.ts';

const EVERY_MS = 2000;

/**
 * Asks at once and then every two seconds, as long as the path is there. A slow answer or a failure doesn't
 * keep the next question back; what comes after the end is nobody's business.
 */
export const usePolled = <Body>(
  path: string | null,
  take: (body: Body) => void,
  fail: (error: unknown) => void,
): void => {
  const latest = useRef({ take, fail });
  latest.current = { take, fail };
  useEffect(() => {
    if (!path) return undefined;
    let isWanted = true;
    const ask = () =>
      void apiClient.get<Body>(path).then(
        ({ data }) => isWanted && latest.current.take(data),
        (error) => isWanted && latest.current.fail(error),
      );
    ask();
    const timer = setInterval(ask, EVERY_MS);
    return () => {
      isWanted = false;
      clearInterval(timer);
    };
  }, [path]);
};
