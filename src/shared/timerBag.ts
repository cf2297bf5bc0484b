/** Timers that end with their owner. A name holds one timer at a time: setting it again replaces it. */
export interface TimerBag {
  after(name: string, ms: number, run: () => void): void;
  /** Repeats `run`; a run that is still busy is never overlapped by the next. */
  every(name: string, ms: number, run: () => void | Promise<void>): void;
  stop(name: string): void;
  stopAll(): void;
  has(name: string): boolean;
}

export const timerBag = (): TimerBag => {
  const timers = new Map<string, () => void>();

  const stop = (name: string) => {
    timers.get(name)?.();
    timers.delete(name);
  };

  // In Node a timer must not keep the process alive; in a page there is nothing to release.
  const release = (timer: unknown) => (timer as { unref?: () => void }).unref?.();

  return {
    after(name, ms, run) {
      stop(name);
      const timer = setTimeout(() => {
        timers.delete(name);
        run();
      }, ms);
      release(timer);
      timers.set(name, () => clearTimeout(timer));
    },
    every(name, ms, run) {
      stop(name);
      let busy = false;
      const timer = setInterval(async () => {
        if (busy) return;
        busy = true;
        try {
          await run();
        } finally {
          busy = false;
        }
      }, ms);
      release(timer);
      timers.set(name, () => clearInterval(timer));
    },
    stop,
    stopAll() {
      for (const name of [...timers.keys()]) stop(name);
    },
    has: (name) => timers.has(name),
  };
};
