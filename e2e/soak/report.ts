import { writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Program } from '../harness/program.ts';

/** What a whole run comes to, whoever took part. */
export const createReport = (seed: number) => {
  const began = Date.now();
  const done = new Map<string, number>();
  const faults: string[] = [];
  const clipboards = { lost: 0, of: 0 };
  const seconds = () => Math.round((Date.now() - began) / 1000);

  return {
    clipboards,
    pictureOf: (number: number) => join(tmpdir(), `soak-${seed}-${number}.png`),
    addFault(fault: string) {
      faults.push(fault);
      console.log(fault);
    },
    count(kind: string) {
      done.set(kind, (done.get(kind) ?? 0) + 1);
    },
    tellProgress(number: number, count: number) {
      console.log(`${number} of ${count}, ${faults.length} faults, ${seconds()} s`);
    },
    end(programs: Program[], count: number, figures: string[], options: string) {
      for (const [kind, times] of done) console.log(`  ${times} × ${kind}`);
      if (faults.length > 0) {
        for (const [at, program] of programs.entries()) {
          const log = join(tmpdir(), `soak-${seed}${at ? `-${at + 1}` : ''}.log`);
          writeFileSync(log, program.log());
          console.log(`The program's log: ${log}`);
        }
        process.exitCode = 1;
      }
      console.log(
        `${faults.length === 0 ? 'PASSED' : 'FAILED'}: ${count} actions, ${faults.length} faults, ` +
          `${[`${clipboards.lost} of ${clipboards.of} clipboards lost`, ...figures].join(', ')}, ${seconds()} s ` +
          `(--count ${count} --seed ${seed}${options})`,
      );
      process.exit();
    },
  };
};

export type Report = ReturnType<typeof createReport>;
