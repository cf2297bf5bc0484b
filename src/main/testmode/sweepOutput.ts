/** Where a self-test leaves its report and the pictures of what failed. */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ProgramWindow } from '#main/ports/programWindows.ts';
import { errorMessage } from '#shared/plainError.ts';

type Written = { ok: boolean; file?: string; error?: string };

/** Of a name that a page has chosen, what can't lead out of the folder. */
const fileName = (name: string | undefined, fallback: string) =>
  (name || fallback).replace(/[^A-Za-z0-9_.-]+/g, '_').replace(/^\.+$/, '_');

const outputFolder = (env: NodeJS.ProcessEnv, ...below: string[]): string | null => {
  if (!env.ZQ_SWEEP_OUT) return null;
  try {
    const folder = join(env.ZQ_SWEEP_OUT, ...below);
    mkdirSync(folder, { recursive: true });
    return folder;
  } catch {
    return null;
  }
};

const write = async (
  folder: string | null,
  name: string,
  read: () => string | Buffer | Promise<Buffer>,
): Promise<Written> => {
  if (!folder) return { ok: false, error: 'ZQ_SWEEP_OUT not set' };
  try {
    const file = join(folder, name);
    writeFileSync(file, await read());
    return { ok: true, file };
  } catch (error) {
    return { ok: false, error: errorMessage(error) };
  }
};

export const writeReport = (env: NodeJS.ProcessEnv, name: string | undefined, json: unknown) =>
  write(outputFolder(env), fileName(name, 'report.json'), () => JSON.stringify(json ?? null, null, 2));

export const takeScreenshot = async (
  env: NodeJS.ProcessEnv,
  name: string | undefined,
  window: ProgramWindow | undefined,
): Promise<Written> => {
  if (!outputFolder(env)) return { ok: false, error: 'ZQ_SWEEP_OUT not set' };
  if (!window) return { ok: false, error: 'no window' };
  const capture = async () => (await window.webContents.capturePage()).toPNG();
  return write(outputFolder(env, 'shots'), `${fileName(name, 'shot')}.png`, capture);
};
