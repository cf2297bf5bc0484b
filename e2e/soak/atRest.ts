import { pause } from '#shared/pause.ts';
import { isMainProcess, memoryTogether, nameOf, processTree } from '../../bench/processes.ts';
import type { Program } from '../harness/program.ts';

/** The pages clear up when they please. */
const LOOKS = 20;
const LOOK_EVERY_MS = 2000;
const MOST_GROWTH = 1.1;
const MOST_MB = { together: 750, main: 150 };

/**
 * The share of a run after which to look for the first time. By then every window was open, in several languages, of
 * which the browser keeps something: 5,000 actions add little more than 1,500.
 */
export const WARMED_UP = 0.25;

/** What a program holds while nobody uses it, in MB, and the share of one core that it takes. */
export interface Rest {
  together: number;
  main: number;
  percent: number;
  /** By kind of process. */
  parts: string;
}

/** The least of several looks. */
export const lookAtRest = async ({ pid }: Program): Promise<Rest> => {
  const seconds = () => processTree(pid).reduce((sum, it) => sum + it.seconds, 0);
  const [began, before] = [performance.now(), seconds()];
  let least = { together: Number.POSITIVE_INFINITY, main: 0, parts: '' };
  for (let looks = 0; looks < LOOKS; looks += 1) {
    await pause(LOOK_EVERY_MS);
    const processes = processTree(pid);
    const together = memoryTogether(processes);
    if (together > least.together) continue;
    const parts = [...Map.groupBy(processes, nameOf)].map(
      ([name, some]) => `${name} ${some.reduce((sum, { own }) => sum + own, 0).toFixed(0)}`,
    );
    least = { together, main: processes.find(isMainProcess)?.own ?? 0, parts: parts.join(', ') };
  }
  return { ...least, percent: ((seconds() - before) / (performance.now() - began)) * 100_000 };
};

const tell = ({ together, main, percent }: Rest) =>
  `${together.toFixed(0)} MB (main process ${main.toFixed(0)}, ${percent.toFixed(1)} % of a core)`;

/** Two looks in words, and what is wrong with them. */
export const compareRests = (before: Rest, after: Rest): { figure: string; fault: string | null } => {
  const figure = `at rest ${tell(before)} before, ${tell(after)} after`;
  const grew = after.together > before.together * MOST_GROWTH;
  const isLarge = after.together > MOST_MB.together || after.main > MOST_MB.main;
  return { figure, fault: grew || isLarge ? `too much memory, ${figure}; ${after.parts}` : null };
};
