import { useEffect } from 'react';

/** For what others change without the service telling of it: the user comes back to the window. `run` stays the same. */
export const useWindowReturn = (run: () => unknown) =>
  useEffect(() => {
    const comeBack = () => void run();
    window.addEventListener('focus', comeBack);
    return () => window.removeEventListener('focus', comeBack);
  }, [run]);
