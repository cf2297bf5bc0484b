/** One measured number beside its goal. A figure without a goal is only for information. */
export interface Figure {
  name: string;
  value: number;
  unit: string;
  goal?: string;
  ok?: boolean;
}

/** What each `bench/NAME.bench.ts` exports under the name `bench`. */
export type Bench = () => Figure[] | Promise<Figure[]>;

export const atMost = (name: string, value: number, unit: string, limit: number): Figure => ({
  name,
  value,
  unit,
  goal: `≤ ${limit}`,
  ok: value <= limit,
});

export const atLeast = (name: string, value: number, unit: string, limit: number): Figure => ({
  name,
  value,
  unit,
  goal: `≥ ${limit}`,
  ok: value >= limit,
});

export const noted = (name: string, value: number, unit: string): Figure => ({ name, value, unit });

/** The value that `share` (0 to 1) of all values don't exceed. */
export const percentile = (values: number[], share: number): number => {
  const sorted = values.toSorted((a, b) => a - b);
  return sorted[Math.max(0, Math.ceil(sorted.length * share) - 1)] ?? Number.NaN;
};

/** Milliseconds that one run takes. */
export const timed = async (run: () => unknown): Promise<number> => {
  const started = performance.now();
  await run();
  return performance.now() - started;
};
