import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';
import { LongestFirst } from './scripts/longestFirst.ts';
import { openSourceNotices } from './scripts/openSourceNotices.mjs';

const endToEnd = (name: string, files: string, groupOrder: number, maxWorkers: number) => ({
  extends: true as const,
  test: {
    name,
    include: [files],
    globalSetup: ['e2e/harness/buildFirst.ts'],
    setupFiles: ['e2e/harness/tellWhyItFailed.ts'],
    testTimeout: 120_000,
    // The machine may be busy with other tests: what is polled for may take its time.
    expect: { poll: { timeout: 10_000 } },
    hookTimeout: 120_000,
    maxWorkers,
    // Now and then a real application is late on a busy machine. What passes the second time is told as "retry".
    retry: 1,
    sequence: { groupOrder },
  },
});

const CORES = availableParallelism();
/** Of files that each have a display and a program of their own, and wait for much of their time. */
const WORKERS = Math.ceil(CORES * 0.7);
/** Of files in which a key that is late is a fault. */
const WORKERS_IN_TIME = Math.min(5, Math.round(CORES * 0.6));

export default defineConfig({
  plugins: [openSourceNotices(import.meta.dirname)],
  test: {
    sequence: { sequencer: LongestFirst },
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['{src,service,desktop,scripts}/**/*.test.{ts,tsx}'],
          // Page tests name their own environment: // @vitest-environment happy-dom
          environment: 'node',
          // Half the time of processes, most of which is their start.
          pool: 'threads',
          // Only a test that hangs takes longer, however busy the machine is.
          testTimeout: 60_000,
          hookTimeout: 60_000,
          setupFiles: ['scripts/patientPageTests.ts'],
          expect: { poll: { timeout: 10_000 } },
        },
      },
      endToEnd('e2e', 'e2e/*.e2e.ts', 1, WORKERS),
      // Pages in a plain browser, which disturb nobody.
      endToEnd('screens', 'e2e/screens/*.e2e.ts', 1, WORKERS),
      // Whole programs that are typed into, each of which starts several times.
      endToEnd('programs', 'e2e/programs/*.e2e.ts', 1, WORKERS),
      // What types at full speed, or has a time to keep, would measure the other tests as well: these files take hardly
      // any time of the processor, and no whole program of another test runs beside them.
      endToEnd('keys', 'e2e/keys/*.e2e.ts', 2, WORKERS_IN_TIME),
    ],
  },
});
