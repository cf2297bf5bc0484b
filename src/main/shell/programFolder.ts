import { join } from 'node:path';
import { packagedFile } from '#main/packagedFile.ts';

/** Holds "dist" with the built program. The main process runs as dist/main/main.js. */
const programFolder = join(import.meta.dirname, '..', '..');

export const builtFile = (...path: string[]): string => join(programFolder, 'dist', ...path);
export const assetFile = (...path: string[]): string => packagedFile('assets', ...path);
