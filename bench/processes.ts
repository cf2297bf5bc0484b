import { readdirSync, readFileSync } from 'node:fs';

export interface ProcessFacts {
  pid: number;
  parent: number;
  command: string;
  /** What it holds in memory: its own data, and programs and libraries, which several processes share. */
  own: number;
  mapped: number;
  /** Seconds of processor time so far. */
  seconds: number;
}

const TICKS_A_SECOND = 100;

const read = (pid: string): ProcessFacts | null => {
  const file = (name: string) => readFileSync(`/proc/${pid}/${name}`, 'utf8');
  try {
    const status = file('status');
    const megabytes = (name: string) =>
      Number(new RegExp(`^${name}:\\s+(\\d+)`, 'm').exec(status)?.[1] ?? 0) / 1024;
    // The name before the last bracket may hold spaces.
    const stat = file('stat').split(') ').at(-1)!.split(' ');
    return {
      pid: Number(pid),
      parent: Number(stat[1]),
      command: file('cmdline').replaceAll('\0', ' ').trim(),
      own: megabytes('RssAnon') + megabytes('RssShmem'),
      mapped: megabytes('RssFile'),
      seconds: (Number(stat[11]) + Number(stat[12])) / TICKS_A_SECOND,
    };
  } catch {
    // It has ended meanwhile.
    return null;
  }
};

/** The process and all that it has started, directly or not. */
export const processTree = (root: number): ProcessFacts[] => {
  const all = readdirSync('/proc')
    .filter((name) => /^\d+$/.test(name))
    .flatMap((pid) => read(pid) ?? []);
  const childrenOf = (pid: number): ProcessFacts[] =>
    all.filter(({ parent }) => parent === pid).flatMap((child) => [child, ...childrenOf(child.pid)]);
  return [...all.filter(({ pid }) => pid === root), ...childrenOf(root)];
};

/** Megabytes that the processes hold together, what they share counted once, whatever else runs on this computer. */
export const memoryTogether = (processes: ProcessFacts[]): number => {
  const sharesOf = (pid: number) => {
    try {
      return readFileSync(`/proc/${pid}/smaps_rollup`, 'utf8');
    } catch {
      return '';
    }
  };
  const ownShares = processes.map(({ pid }) => {
    const shares = sharesOf(pid);
    return ['Pss_Anon', 'Pss_Shmem'].reduce(
      (sum, name) => sum + Number(new RegExp(`^${name}:\\s+(\\d+)`, 'm').exec(shares)?.[1] ?? 0) / 1024,
      0,
    );
  });
  // Other programs may have the same libraries open, so the system's own share of them would say too little.
  const programs = Map.groupBy(processes, ({ command }) => command.split(' ')[0]);
  const libraries = [...programs.values()].map((running) => Math.max(...running.map(({ mapped }) => mapped)));
  return [...ownShares, ...libraries].reduce((sum, megabytes) => sum + megabytes, 0);
};

export const isMainProcess = ({ command }: ProcessFacts): boolean => command.includes('dist/main/main.js');
export const isHelper = ({ command }: ProcessFacts): boolean => command.includes('tandrivel-helper');
export const isService = ({ command }: ProcessFacts): boolean => command.includes('dist/service/main.js');

export const nameOf = (process: ProcessFacts): string => {
  const { command } = process;
  if (isMainProcess(process)) return 'main process';
  if (isService(process)) return 'service';
  if (isHelper(process)) return 'helper';
  if (command.includes('scripts/start.mjs')) return 'start script';
  const type = /--type=([\w-]+)/.exec(command)?.[1];
  const kind = /--utility-sub-type=(\w+)/.exec(command)?.[1] ?? type;
  return kind ? `browser, ${kind}` : 'browser';
};
