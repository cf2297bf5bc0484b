/**
 * Latest wins: each `next()` makes all earlier tokens stale, so a late answer can be told and dropped.
 *
 *     const isCurrent = search.next();
 *     const rows = await load(text);
 *     if (!isCurrent()) return;
 */
export interface RequestToken {
  next(): () => boolean;
  /** Makes every token stale, for an owner that goes away. */
  cancel(): void;
}

export const requestToken = (): RequestToken => {
  let latest = 0;
  return {
    next() {
      latest += 1;
      const mine = latest;
      return () => mine === latest;
    },
    cancel() {
      latest += 1;
    },
  };
};
