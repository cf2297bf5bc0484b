/** One log a process: each line starts with its component, as in "[resourceCache] opened". */
import { inspect } from 'node:util';

export type LogLevel = 'error' | 'warn' | 'info' | 'debug';
export type Logger = Record<LogLevel, (...parts: unknown[]) => void>;

type Sink = (level: LogLevel, line: string) => void;

const sinks = new Set<Sink>();

const text = (part: unknown): string => {
  if (typeof part === 'string') return part;
  if (part instanceof Error) return part.stack ?? part.message;
  return inspect(part, { depth: 4, breakLength: Number.POSITIVE_INFINITY });
};

/** Adds a place where lines go, such as the log file; answers how to take it away. */
export const addLogSink = (sink: Sink): (() => void) => {
  sinks.add(sink);
  return () => sinks.delete(sink);
};

const write = (level: LogLevel, line: string) => {
  for (const sink of sinks) {
    try {
      sink(level, line);
    } catch {
      // A full disk must not stop the program.
    }
  }
};

export const logger = (component: string): Logger => {
  const at =
    (level: LogLevel) =>
    (...parts: unknown[]) =>
      write(level, [`[${component}]`, ...parts.map(text)].join(' '));
  return { error: at('error'), warn: at('warn'), info: at('info'), debug: at('debug') };
};
