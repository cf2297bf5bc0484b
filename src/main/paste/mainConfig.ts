/** How long the hotkey road and the windows' pastes wait for applications: longer on slow computers. */
import { cpus, totalmem } from 'node:os';
import { orNull } from '#main/ports/foregroundWindow.ts';

export interface Machine {
  processors: number;
  /** The mean of all, in MHz; 0 when unknown. */
  speed: number;
  memoryGiB: number;
}

interface Range {
  base: number;
  least: number;
  most: number;
}

const EXECUTE_DELAY: Partial<Record<NodeJS.Platform, Range>> = {
  win32: { base: 160, least: 90, most: 500 },
  darwin: { base: 220, least: 130, most: 500 },
  linux: { base: 230, least: 140, most: 600 },
};
const ELSEWHERE: Range = { base: 240, least: 120, most: 420 };

const SEGMENTS_DELAY: Partial<Record<NodeJS.Platform, number>> = { win32: 60, darwin: 100 };

const within = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

/** "120ms" counts as 120; a text without a leading number does not count. */
const fromEnvironment = (text: string | undefined, least: number, most: number): number | undefined => {
  const value = Number.parseInt(text ?? '', 10);
  return Number.isNaN(value) ? undefined : within(value, least, most);
};

const executeDelayFor = (platform: NodeJS.Platform, machine: Machine | null): number => {
  const { base, least, most } = EXECUTE_DELAY[platform] ?? ELSEWHERE;
  if (!machine) return base;
  const { processors, speed, memoryGiB } = machine;
  const corrections: [applies: boolean, onWindows: number, elsewhere: number][] = [
    [processors <= 4, 20, 40],
    [speed > 0 && speed < 2500, 20, 40],
    [memoryGiB > 0 && memoryGiB < 8, 10, 25],
    [processors >= 8, -25, -35],
    [speed >= 3000, -20, -25],
    [memoryGiB >= 16, -15, -15],
    [platform === 'linux', 0, 20],
  ];
  const sum = corrections.reduce(
    (delay, [applies, onWindows, elsewhere]) =>
      applies ? delay + (platform === 'win32' ? onWindows : elsewhere) : delay,
    base,
  );
  return within(sum, least, most);
};

export const kernelFor = (platform: NodeJS.Platform, machine: Machine | null, env: NodeJS.ProcessEnv) => {
  const executeDelay =
    fromEnvironment(env.ZQ_EXECUTE_DELAY_MS, 80, 700) ?? executeDelayFor(platform, machine);
  return {
    /** For the application to act on a key chord. */
    executeDelay,
    clipboardDelay:
      fromEnvironment(env.ZQ_CLIPBOARD_DELAY_MS, 140, 800) ??
      within(executeDelay + (platform === 'win32' ? 0 : 20), 140, 800),
    /** The least time between two runs of the same hotkey. */
    executionThrottle: 1000,
    /** After each Tab or Enter. */
    segmentsDelay: fromEnvironment(env.ZQ_SEGMENTS_DELAY_MS, 40, 300) ?? SEGMENTS_DELAY[platform] ?? 80,
  };
};

const thisMachine = (): Machine => {
  const processors = cpus();
  const speeds = processors.reduce((sum, { speed }) => sum + speed, 0);
  return {
    processors: Math.max(1, processors.length),
    speed: speeds / Math.max(1, processors.length),
    memoryGiB: totalmem() / 1024 ** 3,
  };
};

export const mainConfig = { kernel: kernelFor(process.platform, orNull(thisMachine), process.env) };
