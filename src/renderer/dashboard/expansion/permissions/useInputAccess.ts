import { useEffect, useEffectEvent } from 'react';
import { ask } from '#renderer/foundation/bridge.ts';
import type { InputAccessStatus } from '#shared/records.ts';

/** Asks at once and then again and again, as long as the component is there; nothing for a failed question. */
export const useInputAccess = (
  everyMs: number,
  tell: (status: InputAccessStatus | undefined) => void,
): void => {
  const told = useEffectEvent(tell);
  useEffect(() => {
    let ended = false;
    const look = async () => {
      const status = await ask('getInputAccessStatus');
      if (!ended) told(status);
    };
    void look();
    const timer = setInterval(look, everyMs);
    return () => {
      ended = true;
      clearInterval(timer);
    };
  }, [everyMs]);
};
