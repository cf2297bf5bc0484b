import { chmodSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { waitUntil } from '#shared/waitUntil.ts';

const { app, steps } = vi.hoisted(() => {
  const steps: string[] = [];
  const app = {
    hasSingleInstanceLock: () => true,
    releaseSingleInstanceLock: () => steps.push('release'),
    requestSingleInstanceLock: () => steps.push('request'),
    exit: () => steps.push('exit'),
  };
  return { app, steps };
});
vi.mock('electron', () => ({ app }));

import { relaunchWithArgs } from './relaunchWithArgs.ts';

let folder: string;
let program: string;
const argv = [...process.argv];

beforeEach(() => {
  steps.length = 0;
  folder = mkdtempSync(join(tmpdir(), 'relaunch-'));
  program = join(folder, 'program');
  writeFileSync(program, `#!/bin/sh\necho "$@" > "${folder}/draft"; mv "${folder}/draft" "${folder}/args"\n`);
  vi.stubEnv('APPIMAGE', program);
  process.argv = ['/usr/bin/program', '--hidden', '--a11y-relaunch-reason=trust'];
});
afterEach(() => {
  process.argv = argv;
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

it('starts the program anew with the lock already free', async () => {
  chmodSync(program, 0o755);
  expect(await relaunchWithArgs(['--disable-gpu'])).toBe(true);
  expect(steps).toEqual(['release', 'exit']);
  await waitUntil(() => existsSync(join(folder, 'args')), 10, 5000);
  expect(readFileSync(join(folder, 'args'), 'utf8')).toBe('--hidden --disable-gpu\n');
});

it('goes on with its lock when the program cannot be started', async () => {
  expect(await relaunchWithArgs(['--disable-gpu'])).toBe(false);
  expect(steps).toEqual(['release', 'request']);
});
