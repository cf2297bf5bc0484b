/** The keyboard self-test on the ten layouts that most people have; `npm run sweep` walks them all. */
import { expect, test } from 'vitest';
import { sweepKeyboards } from './harness/sweep.ts';

const LAYOUTS = ['us', 'in', 'latam', 'br', 'ru', 'fr', 'de', 'tr', 'ara', 'jp'];

test(
  'the demo expands on each layout, by its trigger and by the hotkey, and the layout is the old one afterwards',
  async () => {
    const { report, layoutAfter, log } = await sweepKeyboards({ layouts: LAYOUTS });
    const failed = report.layouts.flatMap(({ id, status, skipped, checks }) =>
      status === 'fail' || status === 'skip' ? [{ id, skipped, checks }] : [],
    );
    expect(failed, log.slice(-3000)).toEqual([]);
    expect(report.layouts).toHaveLength(LAYOUTS.length);
    expect(layoutAfter).toBe('us');
  },
  LAYOUTS.length * 60_000,
);
