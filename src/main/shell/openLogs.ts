import { appendFile, appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { addLogSink, type LogLevel } from '#main/log.ts';

const KEEP_BYTES = 5_000_000;
const CONSOLE = { error: 'error', warn: 'warn', info: 'info', debug: 'debug' } as const;

const isWanted = (level: LogLevel) => level !== 'debug' || process.env.ZQ_LOG_LEVEL === 'debug';

/** Lines go to the terminal and to "main.log"; the file before it is kept as "main.old.log". */
export const openLogs = (folder: string): void => {
  addLogSink((level, line) => {
    if (isWanted(level)) console[CONSOLE[level]](line);
  });

  const path = join(folder, 'main.log');
  try {
    mkdirSync(folder, { recursive: true });
    if ((statSync(path, { throwIfNoEntry: false })?.size ?? 0) > KEEP_BYTES) {
      renameSync(path, join(folder, 'main.old.log'));
    }
  } catch (error) {
    console.warn(`[log] no log file: ${error}`);
    return;
  }

  let waiting = '';
  let writing = false;
  const flush = () => {
    if (writing || !waiting) return;
    writing = true;
    const text = waiting;
    waiting = '';
    appendFile(path, text, { mode: 0o600 }, (error) => {
      writing = false;
      if (error) stop();
      else flush();
    });
  };
  const stop = addLogSink((level, line) => {
    if (!isWanted(level)) return;
    waiting += `${new Date().toISOString()} ${level} ${line}\n`;
    flush();
  });
  // What an exit says last is often what one wants to read.
  process.once('exit', () => {
    if (waiting) appendFileSync(path, waiting);
  });
};
