import { randomUUID } from 'node:crypto';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { readJsonFile, writeJsonFile } from '#main/jsonFile.ts';

const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

/** The id that this installation keeps; a new one when there is none that can be read. */
export const readOrCreateDeviceId = (folder: string): string => {
  const path = join(folder, 'device-id.json');
  const stored = readJsonFile<{ id?: unknown } | null>(path, null)?.id;
  if (typeof stored === 'string' && UUID.test(stored)) return stored;
  const id = randomUUID();
  try {
    writeJsonFile(path, { id, createdAt: new Date().toISOString() });
  } catch {
    // The id then serves this run only.
  }
  return id;
};

export const deviceName = (readHostName = hostname): string => {
  try {
    return readHostName()
      .replace(/[\u0000-\u001f\u007f]/g, '')
      .replace(/\.local$/i, '')
      .trim()
      .slice(0, 64);
  } catch {
    return '';
  }
};

let identity: { id: string; name: string } | undefined;

/** Found out once a process: every page asks for it while it loads. */
export const getDeviceIdentity = (folder: string): { id: string; name: string } => {
  identity ??= { id: readOrCreateDeviceId(folder), name: deviceName() };
  return identity;
};
