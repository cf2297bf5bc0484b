/** The program starts with the user's session, without a window. */
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { app } from 'electron';
import type { RequestHandlers } from '#main/handlers.ts';
import { logger } from '#main/log.ts';
import { autostartEntry, repairedEntry } from './autostartEntry.ts';

const log = logger('launchAtLogin');

const entryFile = () => join(homedir(), '.config', 'autostart', 'tandrivel.desktop');

/** The desktop starts it in another folder, and without this one the library would be empty. */
const dataFolder = (): string[] => {
  const folder = app.commandLine.getSwitchValue('user-data-dir');
  return folder ? [`--user-data-dir=${resolve(folder)}`] : [];
};

/** What is installed is one file; from its sources the program is a script that another one runs. */
const command = (): string[] => {
  const executable = process.env.APPIMAGE || process.execPath;
  const [, script = '.'] = process.argv;
  const program = app.isPackaged ? [executable] : [process.execPath, ...process.execArgv, resolve(script)];
  return [...program, ...dataFolder()];
};

/** Windows joins the arguments as they are, so a path with a blank needs its quotes. */
const setLoginItem = (enabled: boolean) => {
  const [path, ...args] = command();
  const quoted = args.map((arg) => `"${arg}"`);
  app.setLoginItemSettings({ openAtLogin: enabled, path, args: [...quoted, '--hidden'] });
};

const setEntry = (enabled: boolean) => {
  const file = entryFile();
  if (!enabled) {
    rmSync(file, { force: true });
    return;
  }
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, autostartEntry(command()));
};

const setLaunchAtLogin = (enabled: boolean): void => {
  try {
    if (process.platform === 'linux') setEntry(enabled);
    else setLoginItem(enabled);
  } catch (error) {
    log.warn('not changed:', error);
  }
};

/** An entry that was written before the program moved would start nothing. */
export const repairLinuxAutostart = (): void => {
  if (process.platform !== 'linux' || !app.isPackaged) return;
  try {
    const file = entryFile();
    if (!existsSync(file)) return;
    const repaired = repairedEntry(readFileSync(file, 'utf8'), process.env.APPIMAGE || process.execPath);
    if (repaired !== null) writeFileSync(file, repaired);
  } catch (error) {
    log.warn('the entry stays as it is:', error);
  }
};

export const launchAtLoginRequests = {
  setLaunchAtStartup: (enabled) => setLaunchAtLogin(enabled),
} satisfies Partial<RequestHandlers>;
