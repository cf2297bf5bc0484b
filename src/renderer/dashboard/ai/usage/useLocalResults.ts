import { useCallback, useEffect, useState } from 'react';
import { listResultHistory } from '#renderer/ai/resultHistory.ts';

type Kept = Awaited<ReturnType<typeof listResultHistory>>;

const NONE: Kept = { retention: 'off', data: [] };

/** The newest results that are kept on this computer. */
export const useLocalResults = (refresh: number) => {
  const [kept, setKept] = useState(NONE);
  const reload = useCallback(
    () =>
      void listResultHistory({ limit: 100 })
        .catch(() => NONE)
        .then(setKept),
    [],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: anew with each piece of news
  useEffect(reload, [reload, refresh]);
  return { ...kept, reload };
};
