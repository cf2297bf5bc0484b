/** Expansion is off: what the user sees of it outside the program's windows, and how it comes back on. */
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import type { WindowBridge } from '#shared/windowBridge.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { createAccount, writeSnippet } from './harness/newcomer.ts';
import { type Panel, startPanel } from './harness/panel.ts';
import { type Program, startProgram } from './harness/program.ts';
import { removeFolder } from './harness/removeFolder.ts';
import { openTerminal } from './harness/targets.ts';
import { typeText } from './harness/typist.ts';

declare const tandrivel: WindowBridge;

let display: Display;
let panel: Panel;
let home: string;
let program: Program;

const isOn = (page: Page) =>
  page.getByRole('switch', { name: 'Activate Tandrivel Raradi', includeHidden: true }).isChecked();
const labels = async () => (await panel.menu()).map(({ label }) => label);

beforeAll(async () => {
  display = await startDisplay();
});
afterAll(() => display.stop());
beforeEach(async () => {
  panel = await startPanel();
  home = mkdtempSync(join(tmpdir(), 'home-'));
  program = await startProgram({
    display,
    userDataDir: join(home, 'its data'),
    env: { ...panel.env, HOME: home },
  });
});
afterEach(async () => {
  await program.stop();
  panel.stop();
  removeFolder(home);
});

test('a typed trigger brings one notice, and a click on it switches expansion on', async () => {
  const page = await program.page('dashboard');
  await createAccount(page, 'off@example.org', 'Ada');
  await writeSnippet(page, ';sig', 'Signature', 'Kind regards');
  await expect.poll(panel.tooltip).toContain('OFF');
  expect(await labels()).toContain('Turn on Tandrivel Raradi');

  const terminal = await openTerminal(display);
  await terminal.focus();
  await typeText(display, 'as ;sig and ;sig', 120);
  await expect.poll(() => panel.notices).toHaveLength(1);
  expect(panel.notices[0]).toEqual(['Tandrivel Raradi is OFF', expect.stringContaining("didn't expand")]);
  expect(await terminal.text()).toBe('as ;sig and ;sig');

  panel.clickNotice();
  await expect.poll(() => isOn(page)).toBe(true);
  await expect.poll(labels).not.toContain('Turn on Tandrivel Raradi');
  expect(await panel.tooltip()).not.toContain('OFF');
  await terminal.focus();
  await typeText(display, ';sig', 120);
  await expect.poll(terminal.text).toBe('Kind regards');
  await terminal.stop();
});

test('the panel switches expansion and the suggestions', async () => {
  const page = await program.page('dashboard');
  await createAccount(page, 'panel@example.org', 'Ada');
  await expect.poll(labels).toContain('Turn on Tandrivel Raradi');
  await panel.press('Turn on Tandrivel Raradi');
  await expect.poll(() => isOn(page)).toBe(true);
  const ticks = async () => (await panel.menu()).filter(({ ticked }) => ticked).map(({ label }) => label);
  expect(await ticks()).toEqual(['Tandrivel Suggest', 'Tandrivel Zazazo']);
  await panel.press('Tandrivel Suggest');
  await expect.poll(ticks).toEqual(['Tandrivel Zazazo']);
});

test('the desktop starts it at login, without a window', async () => {
  const page = await program.page('dashboard');
  const startAtLogin = (on: boolean) =>
    page.evaluate((wanted) => tandrivel.api.invoke('setLaunchAtStartup', wanted), on);
  await startAtLogin(true);
  const entry = join(home, '.config', 'autostart', 'tandrivel.desktop');
  const [, command = ''] = /^Exec=(.*)$/m.exec(readFileSync(entry, 'utf8')) ?? [];
  await startAtLogin(false);
  expect(existsSync(entry)).toBe(false);
  await program.stop();
  const log = join(program.userDataDir, 'logs', 'main.log');
  rmSync(log);

  // As a desktop does at login: nothing but the line of the entry, in another folder.
  const child = spawn('sh', ['-c', `exec ${command.replaceAll('\\\\', '\\')}`], {
    env: { ...display.env, ...panel.env, HOME: home, ZQ_TEST_MODE: '1' },
    cwd: '/',
    stdio: 'ignore',
  });
  const ended = new Promise((resolve) => child.once('exit', resolve));
  await expect.poll(labels, { timeout: 20_000 }).toContain('Open Tandrivel Raradi');
  // With the same library.
  expect(existsSync(log)).toBe(true);
  const windows = () =>
    display.tool('xdotool', 'search', '--onlyvisible', '--name', 'Tandrivel').catch(() => '');
  // While it starts the browser behind it may show for a moment.
  await expect.poll(windows).toBe('');
  await panel.press('Open Tandrivel Raradi');
  await expect.poll(windows, { timeout: 20_000 }).not.toBe('');
  await panel.press('Quit');
  await ended;
});

test('a panel that comes after the program gets its icon', async () => {
  const late = await startPanel({ late: true });
  const hidden = await startProgram({ display, env: { ...late.env, HOME: home }, args: ['--hidden'] });
  await expect.poll(hidden.log, { timeout: 20_000 }).toContain('no tray');
  await late.show();
  await expect.poll(async () => (await late.menu()).map(({ label }) => label)).toContain('Quit');
  await hidden.stop();
  late.stop();
});
