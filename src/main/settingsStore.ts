import { existsSync, readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { errorMessage } from '#shared/plainError.ts';
import { timerBag } from '#shared/timerBag.ts';
import { writeJsonFile } from './jsonFile.ts';
import { logger } from './log.ts';

const log = logger('STORE');

/** A power cut that spoils one file must not spoil what was written with it. */
const COPY_AFTER_MS = 5000;
/** The answers to an account's triggers: nothing works by them alone. */
const ANSWERS = /^\d+$/;

/** The main process's own settings: one JSON object in "config.json". A key is taken whole, dots included. */
export interface SettingsStore {
  get<T>(key: string): T | undefined;
  /** The value holds for this run even when the file can't be written. */
  set(key: string, value: unknown): void;
}

const readSettings = (path: string): Map<string, unknown> => {
  const settings: unknown = JSON.parse(readFileSync(path, 'utf8'));
  if (!settings || typeof settings !== 'object' || Array.isArray(settings)) {
    throw new Error('the file holds no settings');
  }
  return new Map(Object.entries(settings));
};

const setAside = (folder: string, path: string, reason: unknown) => {
  const backup = join(folder, `config.corrupt.${Date.now()}.json`);
  try {
    renameSync(path, backup);
    log.error('config.json was corrupt; backed up and resetting', backup, errorMessage(reason));
  } catch (error) {
    log.error('corruption-recovery failed', errorMessage(error));
  }
};

/** What a computer has chosen, such as its company's server, outlives a damaged file. */
const readCopy = (copy: string): Map<string, unknown> => {
  try {
    const settings = readSettings(copy);
    if (settings.size > 0) log.warn('the settings come from their copy');
    return settings;
  } catch {
    return new Map();
  }
};

export const openSettingsStore = (folder: string): SettingsStore => {
  const path = join(folder, 'config.json');
  const copy = join(folder, 'config.copy.json');
  const timers = timerBag();
  let settings: Map<string, unknown>;
  try {
    settings = existsSync(path) ? readSettings(path) : readCopy(copy);
  } catch (error) {
    setAside(folder, path, error);
    settings = readCopy(copy);
  }

  const write = (file: string, entries: Iterable<[string, unknown]>) => {
    try {
      writeJsonFile(file, Object.fromEntries(entries));
    } catch (error) {
      log.error('settings are kept in memory only:', errorMessage(error));
    }
  };
  const writeCopy = () => {
    timers.stop('copy');
    write(
      copy,
      [...settings].filter(([key]) => !ANSWERS.test(key)),
    );
  };
  const copySoon = () => timers.after('copy', COPY_AFTER_MS, writeCopy);
  if (settings.size > 0) {
    if (!existsSync(path)) write(path, settings);
    copySoon();
  }

  return {
    get: <T>(key: string) => settings.get(key) as T | undefined,
    set(key, value) {
      settings.set(key, value);
      write(path, settings);
      // What ends with a session doesn't outlive it there, however soon the program ends.
      if (value === null || value === undefined) writeCopy();
      else copySoon();
    },
  };
};
