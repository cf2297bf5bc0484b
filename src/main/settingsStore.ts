import { existsSync, readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { errorMessage } from '#shared/plainError.ts';
import { writeJsonFile } from './jsonFile.ts';
import { logger } from './log.ts';

const log = logger('STORE');

/** The main process's own settings: one JSON object in "config.json". A key is taken whole, dots included. */
export interface SettingsStore {
  get<T>(key: string): T | undefined;
  /** The value holds for this run even when the file can't be written. */
  set(key: string, value: unknown): void;
}

const readSettings = (path: string): Map<string, unknown> => {
  if (!existsSync(path)) return new Map();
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

export const openSettingsStore = (folder: string): SettingsStore => {
  const path = join(folder, 'config.json');
  let settings: Map<string, unknown>;
  try {
    settings = readSettings(path);
  } catch (error) {
    setAside(folder, path, error);
    settings = new Map();
  }

  return {
    get: <T>(key: string) => settings.get(key) as T | undefined,
    set(key, value) {
      settings.set(key, value);
      try {
        writeJsonFile(path, Object.fromEntries(settings));
      } catch (error) {
        log.error('settings are kept in memory only:', errorMessage(error));
      }
    },
  };
};
