import { join } from 'node:path';

/** Holds "dist" with the built program and "assets". The main process runs as dist/main/main.js. */
const programFolder = join(import.meta.dirname, '..', '..');

export const builtFile = (...path: string[]): string => join(programFolder, 'dist', ...path);
export const assetFile = (...path: string[]): string => join(programFolder, 'assets', ...path);
