import type { Logger } from './log.ts';

/** Runs every step; one that fails is logged under its name and does not keep the others from running. */
export const runSteps = (log: Logger, steps: Record<string, () => unknown>): void => {
  for (const [name, step] of Object.entries(steps)) {
    try {
      const running = step();
      if (running instanceof Promise) running.catch((error: unknown) => log.warn(`${name} failed:`, error));
    } catch (error) {
      log.warn(`${name} failed:`, error);
    }
  }
};
