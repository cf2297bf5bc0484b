import { readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { commandLine, isPackaged } from './programSwitches.ts';

/** What an installed program is started by is no script of its own. */
const program = isPackaged ? import.meta.filename : (process.argv[1] ?? process.cwd());

const readManifest = () => {
  for (let folder = dirname(resolve(program)); folder !== dirname(folder); folder = dirname(folder)) {
    try {
      const text = readFileSync(join(folder, 'package.json'), 'utf8');
      const found = JSON.parse(text) as { name: string; productName?: string; version: string };
      return {
        folder,
        name: found.name,
        productName: found.productName ?? found.name,
        version: found.version,
      };
    } catch {
      // Not here: look further up.
    }
  }
  return { folder: dirname(program), name: 'program', productName: 'Program', version: '0.0.0' };
};

export const manifest = readManifest();

const home = homedir();
const appData = process.env.XDG_CONFIG_HOME || join(home, '.config');
const userData = resolve(commandLine.getSwitchValue('user-data-dir') || join(appData, manifest.productName));

const FOLDERS: Record<string, string> = {
  home,
  appData,
  userData,
  sessionData: join(userData, 'browser', 'Default'),
  logs: join(userData, 'logs'),
  temp: tmpdir(),
  exe: process.execPath,
  desktop: join(home, 'Desktop'),
  documents: join(home, 'Documents'),
  downloads: join(home, 'Downloads'),
};

export const getPath = (name: string): string => {
  const folder = FOLDERS[name];
  if (!folder) throw new Error(`Failed to get '${name}' path`);
  return folder;
};

export const setPath = (name: string, folder: string): void => {
  FOLDERS[name] = folder;
};
