import { readFileSync } from 'node:fs';
import { writeJsonFile } from '#main/jsonFile.ts';
import { logger } from '#main/log.ts';
import { timerBag } from '#shared/timerBag.ts';

const log = logger('layoutDecoder');

const STAMP_EVERY_MS = 6 * 60 * 60 * 1000;
const FORGET_AFTER_MS = 60 * 24 * 60 * 60 * 1000;
const SAVE_AFTER_MS = 5000;

/** Which keyboard layouts the user really types with, also over restarts. */
export interface LayoutUsage {
  /** Called once at the start. */
  initLayoutUsageStore(file: string): void;
  markLayoutUsed(layoutId: string): void;
  isUsed(layoutId: string): boolean;
}

const readUsage = (file: string): [string, number][] => {
  const { used } = JSON.parse(readFileSync(file, 'utf8')) as { used: Record<string, unknown> };
  return Object.entries(used).filter(
    (entry): entry is [string, number] =>
      typeof entry[1] === 'number' && Date.now() - entry[1] < FORGET_AFTER_MS,
  );
};

export const createLayoutUsage = ({ testMode }: { testMode: boolean }): LayoutUsage => {
  const timers = timerBag();
  let used = new Map<string, number>();
  let path: string | null = null;

  const save = () => {
    try {
      writeJsonFile(path!, { v: 1, used: Object.fromEntries(used) });
    } catch (error) {
      log.warn('layout-usage could not be saved:', error);
    }
  };

  return {
    initLayoutUsageStore(file) {
      path = file;
      used = new Map();
      try {
        used = new Map(readUsage(file));
        log.info(`layout-usage loaded: ${used.size} layout(s) used`);
      } catch (error) {
        if ((error as NodeJS.ErrnoException).code === 'ENOENT') return;
        log.warn('layout-usage unreadable — starting with the active layout only:', error);
      }
    },
    markLayoutUsed(layoutId) {
      const now = Date.now();
      const last = used.get(layoutId);
      if (last !== undefined && now - last < STAMP_EVERY_MS) return;
      if (last === undefined) log.info(`layout USED for the first time: ${layoutId}`);
      used.set(layoutId, now);
      if (!testMode && path && !timers.has('save')) timers.after('save', SAVE_AFTER_MS, save);
    },
    isUsed: (layoutId) => used.has(layoutId),
  };
};

export const layoutUsage = createLayoutUsage({ testMode: process.env.ZQ_TEST_MODE === '1' });
