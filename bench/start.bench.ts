import { readdirSync, readFileSync } from 'node:fs';
import type { WindowBridge } from '#shared/windowBridge.ts';
import { startDisplay } from '../e2e/harness/display.ts';
import { startProgram } from '../e2e/harness/program.ts';
import { atMost, type Figure, percentile } from './figure.ts';

declare const tandrivel: WindowBridge;

const ROUNDS = 3;

/** Memory of the main process that runs on this folder, in MB. */
const mainMemory = (folder: string): number => {
  for (const pid of readdirSync('/proc').filter((name) => /^\d+$/.test(name))) {
    try {
      const command = readFileSync(`/proc/${pid}/cmdline`, 'utf8');
      if (!command.includes('dist/main/main.js') || !command.includes(folder)) continue;
      return Number(/VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/status`, 'utf8'))?.[1]) / 1024;
    } catch {
      // It has ended meanwhile.
    }
  }
  return Number.NaN;
};

export const bench = async (): Promise<Figure[]> => {
  const display = await startDisplay();
  const starts: number[] = [];
  const empty: number[] = [];
  const memory: number[] = [];
  const messages: number[] = [];
  const ends: number[] = [];
  try {
    for (let round = 0; round < ROUNDS; round += 1) {
      const began = Date.now();
      const program = await startProgram({ display });
      const page = await program.page('dashboard');
      const painted = await page.evaluate(async () => {
        const paint = () => performance.getEntriesByName('first-contentful-paint')[0];
        while (!paint()) await new Promise((resolve) => setTimeout(resolve, 10));
        return { at: performance.timeOrigin + paint()!.startTime, emptyMs: paint()!.startTime };
      });
      starts.push(painted.at - began);
      empty.push(painted.emptyMs);
      messages.push(
        ...(await page.evaluate(async () => {
          const took: number[] = [];
          for (let at = 0; at < 200; at += 1) {
            const sent = performance.now();
            await tandrivel.api.invoke('getSystemTheme');
            took.push(performance.now() - sent);
          }
          return took;
        })),
      );
      memory.push(mainMemory(program.userDataDir));
      const stopped = Date.now();
      await program.stop();
      ends.push(Date.now() - stopped);
    }
  } finally {
    await display.stop();
  }
  return [
    atMost('start command to first painted window, median', percentile(starts, 0.5), 'ms', 2000),
    atMost('an empty window until its first text, slowest', Math.max(...empty), 'ms', 1000),
    atMost('main process after the start', Math.max(...memory), 'MB', 150),
    atMost('question of a page to the main process, median', percentile(messages, 0.5), 'ms', 2),
    atMost('end after SIGTERM, longest', Math.max(...ends), 'ms', 1500),
  ];
};
