import { defineConfig } from 'vitest/config';
import { openSourceNotices } from './scripts/openSourceNotices.mjs';

export default defineConfig({
  plugins: [openSourceNotices(import.meta.dirname)],
  test: {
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
          testTimeout: 120_000,
          // The machine may be busy with other tests: what is polled for may take its time.
          expect: { poll: { timeout: 10_000 } },
          hookTimeout: 120_000,
          // Each file has a display and a program of its own; more at once only slow each other down.
          maxWorkers: 3,
          fileParallelism: true,
        },
      },
      {
        extends: true,
        test: {
          // What types at full speed would measure the other tests as well: it runs alone.
          name: 'keys',
          include: ['e2e/keys/*.e2e.ts'],
          testTimeout: 120_000,
          expect: { poll: { timeout: 10_000 } },
          hookTimeout: 120_000,
          fileParallelism: false,
        },
      },
    ],
  },
});
