import { mkdtempSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { logger } from '#main/log.ts';
import { openLogs } from './openLogs.ts';

it('keeps two files of a few megabytes, however long the program runs', () => {
  vi.spyOn(console, 'info').mockImplementation(() => {});
  const folder = mkdtempSync(join(tmpdir(), 'logs-'));
  openLogs(folder);
  const log = logger('test');
  for (let megabyte = 0; megabyte < 13; megabyte += 1) log.info(`${megabyte}${'x'.repeat(1_000_000)}`);
  log.info('last');
  const file = (name: string) => join(folder, name);
  expect(readFileSync(file('main.log'), 'utf8')).toMatch(/ info \[test\] last\n$/);
  for (const name of ['main.log', 'main.old.log']) expect(statSync(file(name)).size).toBeLessThan(7_000_000);
  rmSync(folder, { recursive: true });
});
