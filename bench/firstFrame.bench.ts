// How long a user looks at an empty window: from the page's start to its first text, in the program itself.
import { startDisplay } from '../e2e/harness/display.ts';
import { startProgram } from '../e2e/harness/program.ts';
import { atMost, type Bench } from './figure.ts';

const STARTS = 3;

export const bench: Bench = async () => {
  const display = await startDisplay();
  const times: number[] = [];
  try {
    for (let count = 0; count < STARTS; count += 1) {
      const program = await startProgram({ display });
      try {
        const page = await program.page('dashboard');
        const painted = await page.waitForFunction(
          () => performance.getEntriesByName('first-contentful-paint')[0]?.startTime,
        );
        times.push(Number(await painted.jsonValue()));
      } finally {
        await program.stop();
      }
    }
  } finally {
    await display.stop();
  }
  return [atMost('dashboard shows its first text', Math.max(...times), 'ms', 1000)];
};
