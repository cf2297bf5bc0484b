import { expect, it } from 'vitest';
import { singleFlight } from './singleFlight.ts';

const gate = () => {
  const open: (() => void)[] = [];
  let runs = 0;
  const run = () => {
    runs += 1;
    const mine = runs;
    return new Promise<number>((resolve) => open.push(() => resolve(mine)));
  };
  return { run, open, runs: () => runs };
};

it('shares the run under way, and starts anew after it', async () => {
  const { run, open, runs } = gate();
  const flight = singleFlight(run);
  const both = Promise.all([flight(), flight()]);
  open[0]?.();
  expect(await both).toEqual([1, 1]);
  void flight();
  expect(runs()).toBe(2);
});

it('with rerun, late callers share exactly one more run, also after a failure', async () => {
  let runs = 0;
  const flight = singleFlight(
    async () => {
      runs += 1;
      if (runs === 1) throw new Error('first');
      return runs;
    },
    { rerun: true },
  );
  const first = flight();
  const late = [flight(), flight()];
  await expect(first).rejects.toThrow('first');
  expect(await Promise.all(late)).toEqual([2, 2]);
});
