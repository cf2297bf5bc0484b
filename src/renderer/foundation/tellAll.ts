/** Calls every listener: one screen's fault is not the others'. */
export const tellAll = <Args extends unknown[]>(
  listeners: Iterable<(...args: Args) => void>,
  ...args: Args
): void => {
  for (const listener of [...listeners]) {
    try {
      listener(...args);
    } catch (error) {
      console.warn('[page] a listener failed', error);
    }
  }
};
