import { execFileSync } from 'node:child_process';
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { WindowBridge } from '#shared/windowBridge.ts';
import { makeStandIn } from '../scripts/standIn.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { type Program, startProgram } from './harness/program.ts';
import { removeFolder } from './harness/removeFolder.ts';

declare const tandrivel: WindowBridge;

const ROOT = join(import.meta.dirname, '..');
const folder = mkdtempSync(join(tmpdir(), 'installed-'));
const home = join(folder, 'home');
const entry = join(home, '.config', 'autostart', 'tandrivel.desktop');
const place = join(folder, 'Büro Programm');
const file = join(place, 'electron');

let display: Display;
let program: Program;

/** Where a package has everything; making a real one takes half a minute. */
const install = () => {
  makeStandIn(place, process.execPath);
  const resources = join(place, 'resources');
  for (const part of ['main', 'pages', 'bridge', 'service', 'desktop']) {
    cpSync(join(ROOT, 'dist', part), join(resources, 'app.asar', 'dist', part), { recursive: true });
  }
  cpSync(join(ROOT, 'package.json'), join(resources, 'app.asar', 'package.json'));
  cpSync(join(ROOT, 'assets'), join(resources, 'assets'), { recursive: true });
  cpSync(join(ROOT, 'src', 'native'), join(resources, 'native'), { recursive: true });
  symlinkSync(join(ROOT, 'node_modules'), join(resources, 'node_modules'));
};

beforeAll(async () => {
  install();
  mkdirSync(join(entry, '..'), { recursive: true });
  // As an earlier version wrote it, which ran from an image.
  writeFileSync(entry, 'Name=Tandrivel Raradi\nExec=/tmp/.mount_TandAb12/tandrivel --hidden\n');
  display = await startDisplay();
  program = await startProgram({ display, file, userDataDir: join(folder, 'data'), env: { HOME: home } });
});
afterAll(async () => {
  await program?.stop();
  await display?.stop();
  removeFolder(folder);
});

test('an installed program finds what lies beside its archive', async () => {
  const page = await program.page('dashboard');
  expect(decodeURI(page.url())).toContain('Büro Programm/resources/app.asar/dist/pages/');
  await expect.poll(() => program.log()).toContain('Helper ready');
  expect(program.log()).toContain(join(place, 'resources', 'native', 'tandrivel-helper-linux'));
  const access = await page.evaluate(() => tandrivel.api.invoke('getInputAccessStatus'));
  expect(access).toMatchObject({ supported: true });
});

test('it starts at login by its own file', async () => {
  expect(readFileSync(entry, 'utf8')).toContain(`Exec="${file}" --hidden`);
  const page = await program.page('dashboard');
  await page.evaluate(() => tandrivel.api.invoke('setLaunchAtStartup', false));
  expect(existsSync(entry)).toBe(false);
  await page.evaluate(() => tandrivel.api.invoke('setLaunchAtStartup', true));
  const started = `Exec="${file}" "--user-data-dir=${join(folder, 'data')}" --hidden`;
  expect(readFileSync(entry, 'utf8')).toContain(started);
});

test('an address of its own reaches the program that runs', async () => {
  const page = await program.page('dashboard');
  const reloaded = page.waitForEvent('load');
  const args = [`--user-data-dir=${join(folder, 'data')}`, 'tandrivel://open?reload=true'];
  execFileSync(file, args, { env: { ...display.env, HOME: home }, cwd: '/' });
  await reloaded;
});
