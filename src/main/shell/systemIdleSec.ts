import { powerMonitor } from 'electron';

/** Since the user last touched keyboard or mouse; -1 when it can't be told. */
export const systemIdleSec = (): number => {
  try {
    return powerMonitor.getSystemIdleTime();
  } catch {
    return -1;
  }
};
