import { mkdirSync, openSync, renameSync, statSync, writeSync } from 'node:fs';
import { join } from 'node:path';
import { addLogSink, type LogLevel } from '#main/log.ts';

const KEEP_BYTES = 5_000_000;

const isWanted = (level: LogLevel) => level !== 'debug' || process.env.ZQ_LOG_LEVEL === 'debug';

const openLogFile = (folder: string): number => {
  const path = join(folder, 'main.log');
  mkdirSync(folder, { recursive: true });
  if ((statSync(path, { throwIfNoEntry: false })?.size ?? 0) > KEEP_BYTES) {
    renameSync(path, join(folder, 'main.old.log'));
  }
  return openSync(path, 'a', 0o600);
};

/** Lines go to the terminal and to "main.log"; a full one is kept as "main.old.log". */
export const openLogs = (folder: string): void => {
  addLogSink((level, line) => {
    if (isWanted(level)) console[level](line);
  });
  try {
    const file = openLogFile(folder);
    const close = addLogSink((level, line) => {
      if (!isWanted(level)) return;
      try {
        // At once: what a process says last is what one wants to read.
        writeSync(file, `${new Date().toISOString()} ${level} ${line}\n`);
      } catch {
        close();
      }
    });
  } catch (error) {
    console.warn(`[log] no log file: ${error}`);
  }
};
