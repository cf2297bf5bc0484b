import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';
import { LongestFirst } from './scripts/longestFirst.ts';
import { openSourceNotices } from './scripts/openSourceNotices.mjs';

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
          // Only a test that hangs takes longer, however busy the machine is.
          testTimeout: 60_000,
          hookTimeout: 60_000,
          setupFiles: ['scripts/patientPageTests.ts'],
          expect: { poll: { timeout: 10_000 } },
        },
      },
      {
        extends: true,
        test: {
          name: 'e2e',
          include: ['e2e/*.e2e.ts'],
          globalSetup: ['e2e/harness/buildFirst.ts'],
          setupFiles: ['e2e/harness/tellWhyItFailed.ts'],
          testTimeout: 120_000,
          // The machine may be busy with other tests: what is polled for may take its time.
          expect: { poll: { timeout: 10_000 } },
          hookTimeout: 120_000,
          // Each file has a display and a program of its own, and waits for most of its time.
          maxWorkers: Math.ceil(availableParallelism() * 0.6),
          sequence: { groupOrder: 1 },
        },
      },
      {
        extends: true,
        test: {
          // Whole programs that are typed into. Each starts several times, which the keys' tests would feel.
          name: 'programs',
          include: ['e2e/programs/*.e2e.ts'],
          globalSetup: ['e2e/harness/buildFirst.ts'],
          setupFiles: ['e2e/harness/tellWhyItFailed.ts'],
          testTimeout: 120_000,
          expect: { poll: { timeout: 10_000 } },
          hookTimeout: 120_000,
          maxWorkers: 5,
          sequence: { groupOrder: 2 },
        },
      },
      {
        extends: true,
        test: {
          // What types at full speed would measure the other tests as well: these files take hardly any time of
          // the processor, and run without any others.
          name: 'keys',
          include: ['e2e/keys/*.e2e.ts'],
          globalSetup: ['e2e/harness/buildFirst.ts'],
          setupFiles: ['e2e/harness/tellWhyItFailed.ts'],
          testTimeout: 120_000,
          expect: { poll: { timeout: 10_000 } },
          hookTimeout: 120_000,
          maxWorkers: 4,
          sequence: { groupOrder: 3 },
        },
      },
    ],
  },
});
