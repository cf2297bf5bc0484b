/**
 * Callers share the run that is under way. With `rerun`, those that come while it runs share one more run
 * that starts after it, so that what they changed meanwhile is seen.
 */
export const singleFlight = <T>(run: () => Promise<T>, { rerun = false } = {}): (() => Promise<T>) => {
  let current: Promise<T> | null = null;
  let following: Promise<T> | null = null;

  const start = (): Promise<T> => {
    const mine = (async () => run())().finally(() => {
      if (current === mine) current = null;
    });
    current = mine;
    return mine;
  };

  return () => {
    if (!current) return start();
    if (!rerun) return current;
    following ??= current
      .catch(() => undefined)
      .then(() => {
        following = null;
        return start();
      });
    return following;
  };
};
