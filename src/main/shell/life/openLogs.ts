import { closeSync, mkdirSync, openSync, renameSync, statSync, writeSync } from 'node:fs';
import { join } from 'node:path';
import { addLogSink, type LogLevel } from '#main/log.ts';

const KEEP_BYTES = 5_000_000;

const isWanted = (level: LogLevel) => level !== 'debug' || process.env.ZQ_LOG_LEVEL === 'debug';

const openLogFile = (folder: string) => {
  const path = join(folder, 'main.log');
  // At the first start this makes the user-data folder as well, where the snippets will lie.
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  let bytes = statSync(path, { throwIfNoEntry: false })?.size ?? 0;
  if (bytes > KEEP_BYTES) {
    renameSync(path, join(folder, 'main.old.log'));
    bytes = 0;
  }
  return { file: openSync(path, 'a', 0o600), bytes };
};

/** Lines go to the terminal and to "main.log"; a full one is kept as "main.old.log". */
export const openLogs = (folder: string): void => {
  // The terminal may be closed while the program runs on. Unheard, each line would raise an error, which is logged.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});
  addLogSink((level, line) => {
    if (isWanted(level)) console[level](line);
  });
  try {
    let log = openLogFile(folder);
    const close = addLogSink((level, line) => {
      if (!isWanted(level)) return;
      try {
        // The program may run for months.
        if (log.bytes > KEEP_BYTES) {
          closeSync(log.file);
          log = openLogFile(folder);
        }
        // At once: what a process says last is what one wants to read.
        log.bytes += writeSync(log.file, `${new Date().toISOString()} ${level} ${line}\n`);
      } catch {
        close();
      }
    });
  } catch (error) {
    console.warn(`[log] no log file: ${error}`);
  }
};
