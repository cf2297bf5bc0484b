import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

/** The file's JSON, or `fallback` when it is missing, unreadable or damaged. */
export const readJsonFile = <T>(path: string, fallback: T): T => {
  try {
    return JSON.parse(readFileSync(path, 'utf8')) as T;
  } catch {
    return fallback;
  }
};

/** Replaces the file whole, so that a crash leaves the old or the new one, never half of one. Throws on failure. */
export const replaceFile = (path: string, text: string, { mode = 0o600 } = {}): void => {
  mkdirSync(dirname(path), { recursive: true });
  const draft = `${path}.${process.pid}.tmp`;
  writeFileSync(draft, text, { mode });
  renameSync(draft, path);
};

export const writeJsonFile = (path: string, value: unknown, options?: { mode: number }): void =>
  replaceFile(path, JSON.stringify(value), options);
