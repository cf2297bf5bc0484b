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
