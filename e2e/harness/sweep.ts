/** The keyboard self-test, unattended: the real program changes the layouts of a display of its own. */
import { mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { SweepReport } from '#renderer/dashboard/expansion/self-test/sweepRun.ts';
import { startDisplay } from './display.ts';
import { startProgram } from './program.ts';

export interface SweepWishes {
  /** Left out: all layouts. */
  layouts?: readonly string[];
  mode?: 'expand' | 'full';
  /** The folder of the report; left out: a new one. */
  out?: string;
  env?: NodeJS.ProcessEnv;
}

export const sweepKeyboards = async ({ layouts = [], mode = 'expand', out, env }: SweepWishes = {}) => {
  const folder = out ?? mkdtempSync(join(tmpdir(), 'sweep-'));
  const display = await startDisplay();
  const program = await startProgram({
    display,
    env: {
      ZQ_TEST_ROUTE: '/keyboard-test',
      ZQ_TEST_TELEMETRY: '1',
      ZQ_SWEEP_AUTORUN: '1',
      ZQ_SWEEP_OUT: folder,
      ZQ_SWEEP_LAYOUTS: layouts.join(','),
      ZQ_SWEEP_MODE: mode,
      ...env,
    },
  });
  await program.ended;
  const layoutAfter = /^layout:\s*(\S+)/m.exec(await display.tool('setxkbmap', '-query'))?.[1];
  const log = program.log();
  await program.stop();
  await display.stop();
  const report = JSON.parse(readFileSync(join(folder, 'report.json'), 'utf8')) as SweepReport;
  return { report, folder, layoutAfter, log };
};
