import { useEffect, useRef } from 'react';

/** Runs whenever the stamp is another one than before, but not for the first: by then the screen has loaded anyway. */
export const useChange = (stamp: unknown, run: () => unknown): void => {
  const seen = useRef(stamp);
  const latest = useRef(run);
  latest.current = run;
  useEffect(() => {
    if (seen.current === stamp) return;
    seen.current = stamp;
    void latest.current();
  }, [stamp]);
};
