import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { pause } from '#shared/pause.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { removeFolder } from './harness/removeFolder.ts';

let display: Display;
let folder: string;
let terminal: ChildProcess;
let electron: typeof import('../desktop/electron.ts');
let sharedBrowser: typeof import('../desktop/sharedBrowser.ts').sharedBrowser;
let stopBrowser: () => Promise<void>;

const address = (name: string, body: string) => {
  const path = join(folder, name);
  writeFileSync(path, `<!doctype html><title>${name}</title><body style="margin:0">${body}`);
  return pathToFileURL(path).href;
};
const focused = async () => (await display.tool('xdotool', 'getwindowfocus', 'getwindowname')).trim();

beforeAll(async () => {
  display = await startDisplay();
  folder = mkdtempSync(join(tmpdir(), 'windows-'));
  // The program's own process is this one.
  process.env.DISPLAY = display.name;
  process.argv.push(`--user-data-dir=${folder}`);
  electron = await import('../desktop/electron.ts');
  ({ sharedBrowser, closeBrowser: stopBrowser } = await import('../desktop/sharedBrowser.ts'));
  await electron.app.whenReady();
  terminal = spawn('xterm', ['-T', 'Terminal', '-geometry', '80x24+0+0'], { env: display.env });
  await vi.waitFor(async () => expect(await focused()).toBe('Terminal'), 20_000);
});
afterAll(async () => {
  for (const window of electron.BrowserWindow.getAllWindows()) window.destroy();
  await stopBrowser();
  terminal.kill();
  // Without its screen the program would end, and the tests with it.
  vi.spyOn(electron.app, 'exit').mockReturnValue(undefined as never);
  await display.stop();
  removeFolder(folder);
});

test('an overlay takes clicks and never the focus, and goes on painting while it is hidden', async () => {
  const overlay = new electron.BrowserWindow({
    width: 300,
    height: 100,
    show: false,
    frame: false,
    focusable: false,
    webPreferences: { backgroundThrottling: false },
  });
  await overlay.loadURL(address('overlay.html', '<button onclick="document.title=`pressed`">Press</button>'));
  const frames =
    'new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(() => done("painted"))))';
  expect(await overlay.webContents.executeJavaScript(frames)).toBe('painted');
  expect(await focused()).toBe('Terminal');

  overlay.setBounds({ x: 200, y: 150, width: 200, height: 60 });
  overlay.showInactive();
  const id = overlay.getNativeWindowHandle().readUInt32LE(0);
  await expect
    .poll(() => display.tool('xdotool', 'getwindowgeometry', String(id)))
    .toMatch(/Position: 200,150[\s\S]*Geometry: 200x60/);
  await display.tool('xdotool', 'mousemove', '215', '160', 'click', '1');
  await expect.poll(() => overlay.webContents.executeJavaScript('document.title')).toBe('pressed');
  expect(await focused()).toBe('Terminal');
  overlay.destroy();
});

test('a window tells what happens to it, and the program decides whether it closes', async () => {
  const window = new electron.BrowserWindow({ width: 500, height: 300 });
  const heard: string[] = [];
  for (const event of [
    'focus',
    'blur',
    'minimize',
    'restore',
    'maximize',
    'unmaximize',
    'hide',
    'show',
    'closed',
  ]) {
    window.on(event, () => heard.push(event));
  }
  const close = vi.fn((event: { preventDefault(): void }) => event.preventDefault());
  window.on('close', close);
  await window.loadURL(address('window.html', 'Text'));
  await expect.poll(focused).toBe('window.html');

  // Another place in the same page is no new page.
  const navigated = vi.fn();
  window.webContents.on('did-navigate', navigated);
  await window.webContents.executeJavaScript('location.hash = "/there"');
  await expect.poll(() => window.webContents.getURL()).toMatch(/#\/there$/);
  expect(navigated).not.toHaveBeenCalled();
  expect(window.webContents.isLoading()).toBe(false);

  await display.tool('xdotool', 'key', 'alt+F4');
  await expect.poll(() => close.mock.calls.length).toBe(1);
  expect(await window.webContents.executeJavaScript('document.body.innerText')).toBe('Text');

  window.maximize();
  await expect.poll(() => heard).toContain('maximize');
  window.minimize();
  await expect.poll(() => heard).toContain('minimize');
  await expect.poll(focused).toBe('Terminal');
  window.restore();
  await expect.poll(focused).toBe('window.html');
  window.hide();
  await expect.poll(focused).toBe('Terminal');
  window.show();
  await expect.poll(() => window.isFocused()).toBe(true);

  window.removeListener('close', close);
  window.close();
  expect(heard.at(-1)).toBe('closed');
});

test('who has gone back to another window before the program noticed stays there', async () => {
  const window = new electron.BrowserWindow({ width: 500, height: 300 });
  await window.loadURL(address('busy.html', 'Busy'));
  const ours = String(window.getNativeWindowHandle().readUInt32LE(0));
  await expect.poll(() => window.isFocused()).toBe(true);
  // A new page gets the keyboard by the browser's own means, which on a busy computer take a moment.
  await pause(1000);
  const other = (await display.tool('xdotool', 'search', '--name', '^Terminal$')).trim();
  const activate = (id: string) => ['windowactivate', id, 'sleep', '0.2'];
  await display.tool('xdotool', ...activate(other));
  await expect.poll(() => window.isFocused()).toBe(false);
  // Nothing else runs in this process meanwhile.
  execFileSync('xdotool', [...activate(ours), ...activate(other)], { env: display.env });
  await pause(500);
  expect(await focused()).toBe('Terminal');
  window.destroy();
});

test('where a page goes by itself nobody is asked: the question would stop the pages beside it', async () => {
  const { devtools } = await sharedBrowser();
  const questions = vi.fn();
  let session: string | undefined;
  const stops = [
    devtools.on('Page.javascriptDialogOpening', questions),
    devtools.on('Page.frameNavigated', (_, from) => {
      session = from;
    }),
  ];
  const window = new electron.BrowserWindow({ width: 300, height: 200 });
  const { webContents: page } = window;
  const loaded = () => once(page, 'did-finish-load');
  await window.loadURL(address('first.html', 'First'));
  await window.loadURL(address('second.html', 'Second'));
  await Promise.all([loaded(), page.reload()]);
  await Promise.all([loaded(), page.executeJavaScript('location.reload()')]);
  await Promise.all([loaded(), page.executeJavaScript('void (location.href = "first.html")')]);
  expect(questions).not.toHaveBeenCalled();

  const close = vi.fn((event: { preventDefault(): void }) => event.preventDefault());
  window.on('close', close);
  await expect.poll(focused).toBe('first.html');
  // What the browser does by itself is no wish to close either, though it asks.
  await Promise.all([loaded(), devtools.call('Page.reload', {}, session)]);
  expect(questions).toHaveBeenCalledOnce();
  expect(close).not.toHaveBeenCalled();
  await display.tool('xdotool', 'key', 'alt+F4');
  await expect.poll(() => close.mock.calls.length).toBe(1);
  for (const stop of stops) stop();
  window.destroy();
});

test('a page that is to load anew while it first loads comes up all the same', async () => {
  const asked = vi.fn();
  const server = createServer(({ url }, response) => {
    if (url === '/') asked();
    setTimeout(() => response.setHeader('Content-Type', 'text/html').end('<body>First'), 300);
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const window = new electron.BrowserWindow({ width: 500, height: 300, show: false });
  window.loadURL(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`).catch(() => {});
  await expect.poll(() => asked.mock.calls.length).toBe(1);
  window.webContents.reload();
  await expect.poll(() => asked.mock.calls.length).toBe(2);
  await expect.poll(() => window.webContents.executeJavaScript('document.body.innerText')).toBe('First');
  window.destroy();
  server.close();
});

test('a load ends with its window', async () => {
  const window = new electron.BrowserWindow({ width: 300, height: 200 });
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const load = window.loadURL(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`);
  void once(server, 'request').then(() => window.destroy());
  await expect(load).rejects.toMatchObject({ code: 'ERR_FAILED' });
  server.close();
  server.closeAllConnections();
});

test('a redirect can be caught before the page goes there', async () => {
  const visited: string[] = [];
  const server = createServer((request, response) => {
    visited.push(request.url!);
    response.writeHead(302, { location: '/done?code=secret' }).end();
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;

  const window = new electron.BrowserWindow({ width: 300, height: 200 });
  const caught = new Promise((resolve) => {
    window.webContents.on('will-redirect', (event, url) => {
      event.preventDefault();
      resolve(url);
    });
  });
  await expect(window.loadURL(`http://127.0.0.1:${port}/start`)).rejects.toMatchObject({
    code: 'ERR_ABORTED',
  });
  expect(await caught).toBe(`http://127.0.0.1:${port}/done?code=secret`);
  expect(visited).toEqual(['/start']);
  window.destroy();
  server.close();
});

test('a message box answers with the pressed button and the box', async () => {
  const answer = electron.dialog.showMessageBox({
    title: 'Question',
    message: 'Go on?',
    buttons: ['Yes', 'No'],
    checkboxLabel: 'Remember',
    checkboxChecked: true,
  });
  await expect.poll(focused).toBe('Question');
  await display.tool('xdotool', 'key', 'Tab', 'Return');
  expect(await answer).toEqual({ response: 1, checkboxChecked: true });
});

test('a shortcut is heard in every application, until it is given back', async () => {
  const pressed = vi.fn();
  expect(electron.globalShortcut.register('Control+Shift+F9', pressed)).toBe(true);
  // The display may not have read yet that the key is ours.
  await vi.waitFor(
    async () => {
      await display.tool('xdotool', 'key', 'ctrl+shift+F9');
      await vi.waitFor(() => expect(pressed).toHaveBeenCalledTimes(1), 2000);
    },
    { timeout: 20_000 },
  );
  electron.globalShortcut.unregisterAll();
  await display.tool('xdotool', 'key', 'ctrl+shift+F9');
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(pressed).toHaveBeenCalledTimes(1);
});
