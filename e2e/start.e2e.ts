import { execFileSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { startTestService } from '#service/testing/startTestService.ts';
import type { WindowBridge } from '#shared/windowBridge.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { createAccount, switchExpansionOn } from './harness/newcomer.ts';
import { processesOf } from './harness/processesOf.ts';
import { type Program, startProgram } from './harness/program.ts';
import { removeFolder } from './harness/removeFolder.ts';

declare const tandrivel: WindowBridge;

let display: Display;
let folder: string;
const started: Program[] = [];

const start = async (args: string[] = [], env: NodeJS.ProcessEnv = {}) => {
  const program = await startProgram({ display, userDataDir: folder, args, env });
  started.push(program);
  return program;
};

const processes = () => processesOf(folder);

const mainWindow = async () =>
  (await display.tool('xdotool', 'search', '--name', '^Tandrivel Raradi$')).trim();
/** The window manager goes on naming the last window of a program that has ended, and the next one's has the same id. */
const windowWithKeyboard = async () => (await display.tool('xdotool', 'getwindowfocus', '-f')).trim();

beforeAll(async () => {
  display = await startDisplay();
});
afterAll(() => display.stop());

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'start-'));
});
afterEach(async () => {
  await Promise.all(started.splice(0).map((program) => program.stop()));
  removeFolder(folder);
});

test('opens the main window, which talks with the main process', async () => {
  const program = await start();
  const page = await program.page('dashboard');

  // Page to main process, with and without waiting, and back.
  const theme = await page.evaluate(() => tandrivel.api.invoke('getSystemTheme'));
  expect(theme).toMatch(/^(dark|light)$/);
  expect(await page.evaluate(() => tandrivel.api.sendSync('isTestModeSync'))).toBe(true);
  const heard = page.evaluate(
    () => new Promise((resolve) => tandrivel.api.receiveOnce('relayAnalyticsUpdated', resolve as never)),
  );
  await page.evaluate(() => tandrivel.api.send('relayAnalyticsUpdated', { clicks: 3 } as never));
  expect(await heard).toEqual({ clicks: 3 });

  // Dictation and the copy buttons must not stop for the browser's questions.
  const microphone = await page.evaluate(
    async () => (await navigator.permissions.query({ name: 'microphone' })).state,
  );
  expect(microphone).toBe('granted');

  const picture = join(folder, 'screen.png');
  await display.screenshot(picture);
  const colours = execFileSync('identify', ['-format', '%k', picture], { encoding: 'utf8' });
  expect(Number(colours)).toBeGreaterThan(10);
});

test('a page reaches nothing but its bridge', async () => {
  const program = await start();
  const page = await program.page('dashboard');

  const seen = await page.evaluate(() =>
    ['sendToMain', 'receiveFromMain', 'process', 'require'].filter((name) => name in window),
  );
  expect(seen).toEqual([]);

  const reached = await page.evaluate(async () => {
    const frame = async (content: Partial<HTMLIFrameElement>) => {
      const element = Object.assign(document.createElement('iframe'), content);
      const loaded = new Promise((resolve) => {
        element.onload = resolve;
        setTimeout(resolve, 2000);
      });
      document.body.append(element);
      await loaded;
      const text = element.contentDocument?.body?.textContent ?? 'refused';
      element.remove();
      return text;
    };
    const disk = await fetch('file:///etc/hostname').then(
      (answer) => answer.text(),
      () => 'refused',
    );
    const request = new XMLHttpRequest();
    request.open('GET', location.href);
    const own = await new Promise((resolve) => {
      request.onload = () => resolve(request.responseText);
      request.onerror = () => resolve('refused');
      request.send();
    });
    return {
      disk,
      own,
      file: await frame({ src: location.href }),
      // As messages from other people are shown.
      message: await frame({ srcdoc: '<p>Hello</p>' }),
    };
  });
  expect(reached).toEqual({ disk: 'refused', own: 'refused', file: 'refused', message: 'Hello' });
  await page.evaluate(() => {
    location.href = 'file:///etc/hostname';
  });
  await page.evaluate(() => void window.open('file:///etc/hostname'));
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(page.url()).toContain('/dashboard/index.html');
  // What has opened is closed at once, but the machine may be busy.
  await expect.poll(() => page.context().pages()).toHaveLength(1);
});

test('a second start brings the first one forward and ends', async () => {
  const program = await start();
  const page = await program.page('dashboard');
  const window = await mainWindow();
  await expect.poll(windowWithKeyboard).toBe(window);
  await display.tool('xdotool', 'windowminimize', '--sync', window);
  await expect.poll(windowWithKeyboard).not.toBe(window);
  // Nothing that is still loading brings it back.
  await page.waitForFunction(() => document.documentElement.dataset.listening);
  expect(await windowWithKeyboard()).not.toBe(window);

  const second = await start();
  expect(await second.ended).toBe(0);
  await expect.poll(windowWithKeyboard).toBe(window);

  // The keyboard comes back with the window.
  await page.evaluate(() => {
    addEventListener('keydown', ({ key }) => {
      document.title = `pressed ${key}`;
    });
  });
  await expect
    .poll(async () => {
      await display.tool('xdotool', 'key', 'a');
      return page.title();
    })
    .toBe('pressed a');
});

test('started at login without a tray, it waits minimised and comes up with its title on the screen', async () => {
  const program = await start(['--hidden']);
  await program.page('dashboard');
  const state = async () => display.tool('xprop', '-id', await mainWindow(), 'WM_STATE');
  await expect.poll(state, { timeout: 40_000 }).toContain('Iconic');
  const second = await start();
  expect(await second.ended).toBe(0);
  const top = async () => {
    const place = await display.tool('xwininfo', '-id', await mainWindow());
    return Number(place.match(/Absolute upper-left Y: +(-?\d+)/)?.[1]);
  };
  await expect.poll(top).toBeGreaterThan(0);
});

test('its menu hears its keys, the browser does not', async () => {
  const program = await start();
  const page = await program.page('dashboard');
  await display.tool('xdotool', 'key', 'ctrl+n');
  await display.tool('xdotool', 'key', 'ctrl+t');
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(page.context().pages()).toHaveLength(1);

  // There is no menu bar: the menu opens with Alt, and its second line tells about the program.
  const name = () => display.tool('xdotool', 'getwindowfocus', 'getwindowname');
  const before = await windowWithKeyboard();
  await display.tool('xdotool', 'key', 'alt');
  await expect.poll(windowWithKeyboard).not.toBe(before);
  await display.tool('xdotool', 'key', 'Down', 'Return');
  await expect.poll(name).toMatch(/^About/);
  await display.tool('xdotool', 'key', 'Return');
  await expect.poll(windowWithKeyboard).toBe(before);

  await display.tool('xdotool', 'key', 'ctrl+q');
  expect(await program.ended).toBe(0);
});

test('nothing stays behind when it is killed, and it starts again at once', async () => {
  const program = await start();
  await program.page('dashboard');
  const main = processes().find((pid) =>
    readFileSync(`/proc/${pid}/cmdline`, 'utf8').includes('dist/main/main.js'),
  );
  process.kill(Number(main), 'SIGKILL');
  await program.ended;
  const next = await start();
  await next.page('dashboard');
  await next.stop();
  await expect.poll(processes, { timeout: 5000 }).toEqual([]);
});

test('opens its window again when the browser behind it dies', async () => {
  const program = await start();
  await program.page('dashboard');
  const browser = () =>
    processes().find((pid) => {
      const command = readFileSync(`/proc/${pid}/cmdline`, 'utf8');
      return command.includes('--remote-debugging-pipe') && !command.includes('--type=');
    });
  const lost = browser();
  process.kill(Number(lost), 'SIGKILL');
  await expect.poll(browser, { timeout: 10_000 }).not.toBeOneOf([lost, undefined]);
  await expect.poll(() => mainWindow().catch(() => ''), { timeout: 40_000 }).not.toBe('');
  expect(await program.stop()).toBe(0);
});

test('sets damaged settings aside and starts', async () => {
  writeFileSync(join(folder, 'config.json'), '{"closeButtonQuits": tru');
  const program = await start();
  await program.page('dashboard');
  expect(readdirSync(folder).filter((name) => name.startsWith('config'))).toContainEqual(
    expect.stringMatching(/^config\.corrupt\./),
  );
});

test('with the server away the snippets of the last run expand from the start on', async () => {
  const service = await startTestService();
  const env = { ZQ_API_SERVER: service.pagesUrl };
  const first = await start([], env);
  const page = await first.page('dashboard');
  await createAccount(page, 'ada@example.org', 'Ada Lovelace');
  await switchExpansionOn(page);
  const readMatcher = (dashboard: Page) =>
    dashboard.evaluate(async () => {
      const { enabled, indexSize } = await tandrivel.api.invoke('readMatcherDiagnostics');
      return { enabled, hasTriggers: Number(indexSize) > 0 };
    });
  const armed = { enabled: true, hasTriggers: true };
  await expect.poll(() => readMatcher(page), { timeout: 10_000 }).toEqual(armed);
  await first.stop();
  await service.stop();

  const second = await start();
  expect(await readMatcher(await second.page('dashboard'))).toEqual(armed);
  await second.stop();
  // What belongs to one server stays out of the other's sight, and waits.
  const elsewhere = await start([], { ZQ_API_SERVER: 'own' });
  expect(await readMatcher(await elsewhere.page('dashboard'))).toMatchObject({ hasTriggers: false });
  await elsewhere.stop();
  const back = await start([], env);
  expect(await readMatcher(await back.page('dashboard'))).toEqual(armed);
});
