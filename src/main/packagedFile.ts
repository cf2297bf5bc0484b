import { join } from 'node:path';

const { resourcesPath, defaultApp } = process as { resourcesPath?: string; defaultApp?: boolean };
/** From its package, and not from its sources. */
export const isInstalled = resourcesPath !== undefined && !defaultApp;

/** The built main process runs from dist/main. */
const sources = join(import.meta.dirname, '..', '..');

/** A file that other programs read or run, which can't lie in the program's own archive. */
export const packagedFile = (...path: string[]): string =>
  join(isInstalled ? resourcesPath! : sources, ...path);

/** The helper programs; the build writes them among the sources, and git leaves them out. */
export const nativeFolder = isInstalled ? packagedFile('native') : packagedFile('src', 'native');
