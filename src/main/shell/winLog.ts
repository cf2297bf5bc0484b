import { logger } from '#main/log.ts';

const log = logger('windows');

/** How windows are placed, shown and hidden, step by step: only for those who look into it. */
export const winLog = (line: string): void => {
  if (process.env.ZQ_WINLOG === '1') log.info(line);
};
