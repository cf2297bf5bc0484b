import { spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { logger } from '#main/log.ts';
import { openLogs } from './openLogs.ts';

let parent: string;
let folder: string;

beforeEach(() => {
  vi.spyOn(console, 'info').mockImplementation(() => {});
  parent = mkdtempSync(join(tmpdir(), 'logs-'));
  folder = join(parent, 'Program', 'logs');
  openLogs(folder);
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(parent, { recursive: true });
});

it.skipIf(process.platform === 'win32')(
  'lets no other user of the computer look into the new folders',
  () => {
    for (const made of [folder, join(parent, 'Program')]) expect(statSync(made).mode & 0o077).toBe(0);
  },
);

it('keeps two files of a few megabytes, however long the program runs', () => {
  const log = logger('test');
  for (let megabyte = 0; megabyte < 13; megabyte += 1) log.info(`${megabyte}${'x'.repeat(1_000_000)}`);
  log.info('last');
  const file = (name: string) => join(folder, name);
  expect(readFileSync(file('main.log'), 'utf8')).toMatch(/ info \[test\] last\n$/);
  for (const name of ['main.log', 'main.old.log']) expect(statSync(file(name)).size).toBeLessThan(7_000_000);
});

it('runs on when the terminal that started the program is closed', async () => {
  const program = `
    import { openLogs } from '#main/shell/life/openLogs.ts';
    import { logger } from '#main/log.ts';
    process.once('uncaughtException', () => process.exit(1));
    openLogs(${JSON.stringify(folder)});
    process.stdin.on('data', () => {}).on('end', () => {
      for (let line = 0; line < 3; line += 1) setTimeout(() => logger('test').info('still here'), line * 10);
    });`;
  const child = spawn(process.execPath, ['--input-type=module', '--eval', program], { cwd: process.cwd() });
  child.stdout.destroy();
  child.stderr.destroy();
  child.stdin.end();
  expect(await new Promise((resolve) => child.once('exit', resolve))).toBe(0);
});
