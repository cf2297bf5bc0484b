import { Problem } from '../problem.ts';

interface Line {
  running: number;
  next: (() => void)[];
}

export interface Turns {
  /** Answers how to end the turn. Whoever comes when too many wait already is refused. */
  take(whose: unknown): Promise<() => void>;
  run<Result>(whose: unknown, work: () => Promise<Result>): Promise<Result>;
}

/** For work that takes much memory or time: only some of it runs at once, the rest stands in line. */
export const createTurns = ({ atOnce, waiting }: { atOnce: number; waiting: number }): Turns => {
  const lines = new Map<unknown, Line>();

  const take = async (whose: unknown) => {
    const line = lines.get(whose) ?? { running: 0, next: [] };
    lines.set(whose, line);
    if (line.running < atOnce) line.running += 1;
    else if (line.next.length < waiting) await new Promise<void>((begin) => line.next.push(begin));
    else throw new Problem(429, 'RATE_LIMITED', 'The server is busy. Please try again in a moment.');
    let isOver = false;
    return () => {
      if (isOver) return;
      isOver = true;
      const next = line.next.shift();
      // The next one takes over the place.
      if (next) next();
      else {
        line.running -= 1;
        if (!line.running) lines.delete(whose);
      }
    };
  };

  return {
    take,
    run: async (whose, work) => {
      const end = await take(whose);
      try {
        return await work();
      } finally {
        end();
      }
    },
  };
};
