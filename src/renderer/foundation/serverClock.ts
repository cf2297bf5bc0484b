/** The server's time, for what the server has dated: the computer's own clock may be wrong. */
import { tellAll } from './tellAll.ts';

const monotonicNow = (): number => globalThis.performance?.now() ?? Date.now();

export const createServerClock = () => {
  let reference: { serverTime: number; at: number } | null = null;
  const waiting = new Set<() => void>();

  return {
    noteServerTime(value: unknown): void {
      const serverTime = Number(value);
      if (!Number.isFinite(serverTime) || serverTime <= 0) return;
      reference = { serverTime, at: monotonicNow() };
      const callbacks = [...waiting];
      waiting.clear();
      tellAll(callbacks);
    },

    serverNow: (): number => (reference ? reference.serverTime + monotonicNow() - reference.at : Date.now()),

    /** Calls back at once when a server time is known; answers how to stop waiting. */
    whenServerTimeReady(callback: () => void): () => void {
      if (reference) {
        callback();
        return () => {};
      }
      // A wrapper for each call, so that a callback given twice is called twice.
      const entry = () => callback();
      waiting.add(entry);
      return () => waiting.delete(entry);
    },
  };
};

export const { noteServerTime, serverNow, whenServerTimeReady } = createServerClock();
