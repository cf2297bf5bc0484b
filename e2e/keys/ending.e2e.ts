import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Display, startDisplay } from '../harness/display.ts';
import { processesOf } from '../harness/processesOf.ts';
import { startProgram } from '../harness/program.ts';
import { removeFolder } from '../harness/removeFolder.ts';

let display: Display;
const folder = mkdtempSync(join(tmpdir(), 'ending-'));

beforeAll(async () => {
  display = await startDisplay();
});
afterAll(async () => {
  await display.stop();
  removeFolder(folder);
});

test('a signal ends the program in time, and all that it has started', async () => {
  const program = await startProgram({ display, userDataDir: folder });
  await program.page('dashboard');
  const before = Date.now();
  expect(await program.stop('SIGTERM')).toBe(0);
  expect(Date.now() - before).toBeLessThan(1500);
  expect(processesOf(folder)).toEqual([]);
});
