/**
 * Accounts are known by number, and each server counts its own. So what this computer holds of a server's accounts waits
 * in a folder of its own while the program works with another server.
 */
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { readJsonFile, writeJsonFile } from '#main/jsonFile.ts';
import { logger } from '#main/log.ts';
import type { SettingsStore } from '#main/settingsStore.ts';

const log = logger('service');

/** Whose data lie in place. */
const KEY = 'dataOf';
const OWN = 'own';

const ACCOUNT_FILES =
  /^(?:resources(?:\.corrupt\.\d+)?\.sqlite|result-history-.+\.sqlite|phrase-miner-.+\.json|kept-snippets\.json)(?:-wal|-shm|-journal)?$/;
const SESSION_FILES = /^Local Storage/;
const ARMING = 'lastArming';
const SETTINGS_FILE = 'settings.json';

type Kept = Record<string, unknown>;

interface Places {
  userData: string;
  /** Where the browser keeps what pages store. */
  sessionData: string;
  settings: SettingsStore;
}

/** Its address may get another secret; the server stays the same. */
const nameOf = (server: string): string =>
  server ? new URL(server).host.replace(/[^\w.-]/g, '_').toLowerCase() : OWN;

/** Else the settings are new, or were lost. */
export const knowsServerOfData = (settings: SettingsStore): boolean => Boolean(settings.get(KEY));

/** To be called with the server of the last run, before another one is chosen: older versions noted none. */
export const noteServerOfData = (settings: SettingsStore, server: string): void => {
  if (!knowsServerOfData(settings)) settings.set(KEY, nameOf(server));
};

const move = (from: string, to: string, which: RegExp) => {
  if (!existsSync(from)) return;
  for (const name of readdirSync(from).filter((file) => which.test(file))) {
    mkdirSync(to, { recursive: true, mode: 0o700 });
    rmSync(join(to, name), { recursive: true, force: true });
    renameSync(join(from, name), join(to, name));
  }
};

const putAway = ({ userData, sessionData, settings }: Places, folder: string) => {
  move(userData, folder, ACCOUNT_FILES);
  move(sessionData, folder, SESSION_FILES);
  const arming = settings.get<{ userId?: unknown } | null>(ARMING);
  if (!arming) return;
  const answers = String(arming.userId);
  const kept: Kept = { [ARMING]: arming, [answers]: settings.get(answers) };
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  writeJsonFile(join(folder, SETTINGS_FILE), kept);
  for (const key of Object.keys(kept)) settings.set(key, undefined);
};

const bringBack = ({ userData, sessionData, settings }: Places, folder: string) => {
  if (!existsSync(folder)) return;
  move(folder, userData, ACCOUNT_FILES);
  move(folder, sessionData, SESSION_FILES);
  const kept = readJsonFile<Kept>(join(folder, SETTINGS_FILE), {});
  for (const [key, value] of Object.entries(kept)) settings.set(key, value);
  rmSync(folder, { recursive: true, force: true });
};

/** Before anything of it is opened, and by the first instance only. What breaks off is completed by the next start. */
export const takeUpDataOf = (server: string, places: Places): void => {
  const { settings, userData } = places;
  const wanted = nameOf(server);
  const present = settings.get<string>(KEY) ?? OWN;
  const folderOf = (name: string) => join(userData, 'servers', name);
  try {
    if (present !== wanted) {
      putAway(places, folderOf(present));
      settings.set(KEY, wanted);
    }
    bringBack(places, folderOf(wanted));
  } catch (error) {
    log.error('the data of another server could not be put away:', error);
  }
};
