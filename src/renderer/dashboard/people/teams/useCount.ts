import { useCallback, useEffect, useState } from 'react';
import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import { useServerReturn } from '#renderer/ui/useServerReturn.ts';
import { requestToken } from '#shared/requestToken.ts';

/** How many there are. A count that fails leaves the last one; `read` stays the same as long as it counts the same. */
export const useCount = (read: () => Promise<Reply<Wrapped<number>> | undefined>) => {
  const [count, setCount] = useState<number>();
  const [loading, setLoading] = useState(true);
  const [answers] = useState(requestToken);
  const reload = useCallback(async (): Promise<number | undefined> => {
    const isLatest = answers.next();
    setLoading(true);
    const reply = await read();
    if (!isLatest()) return undefined;
    setLoading(false);
    if (reply) setCount(reply.data.data);
    return reply?.data.data;
  }, [answers, read]);
  useEffect(() => {
    void reload();
    return answers.cancel;
  }, [answers, reload]);
  useServerReturn(reload);
  return { count, loading, reload };
};
