import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';
import { readJsonFile, writeJsonFile } from '#main/jsonFile.ts';
import type { GpuFallbackMark } from './graphicsFallback.ts';

const path = () => join(app.getPath('userData'), 'gpu-fallback.json');

export const readGpuFallbackMark = (): GpuFallbackMark | null => {
  const mark = readJsonFile<Partial<GpuFallbackMark> | null>(path(), null);
  return typeof mark?.fingerprint === 'string' ? { fingerprint: mark.fingerprint } : null;
};

export const writeGpuFallbackMark = (mark: GpuFallbackMark): void => writeJsonFile(path(), mark);

export const dropGpuFallbackMark = (): void => rmSync(path(), { force: true });
