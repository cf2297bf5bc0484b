/** A desk whose server answers, refuses or hangs, and everything that the program offers there, tried with real keys. */
import { mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect } from 'vitest';
import type { Client } from '#service/testing/client.ts';
import { type ModelEndpoint, startModelEndpoint } from '#service/testing/modelEndpoint.ts';
import { startTestService, type TestService } from '#service/testing/startTestService.ts';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import type { WindowBridge } from '#shared/windowBridge.ts';
import { CORRECTION_KEYS, saveCorrection } from './aiCommand.ts';
import { type Display, startDisplay } from './display.ts';
import { HOTKEY, PREVIEW, QUICK, textIn } from './hotkeyDesk.ts';
import { becomeHotkeyUser } from './hotkeyUser.ts';
import { waitForExpansion } from './newcomer.ts';
import { type Panel, startPanel } from './panel.ts';
import { popupPlace } from './popup.ts';
import { type Program, startProgram } from './program.ts';
import { removeFolder } from './removeFolder.ts';
import { type Reach, type ShakyServer, startShakyServer } from './shakyServer.ts';
import { type BrowserPage, openBrowserPage } from './targets.ts';
import { typeText } from './typist.ts';

declare const tandrivel: WindowBridge;

export const TEXT = 'Best regards';
/** The first question to a server that hangs takes 2.5 s, and a busy computer as long again. */
const PATIENCE_MS = 8000;

let display: Display;
export let panel: Panel;
let model: ModelEndpoint;
let service: TestService;
export let server: ShakyServer;
let browser: BrowserPage;
let folder: string;
export let client: Client;
export let program: Program | undefined;

export const start = async (...args: string[]) => {
  program = await startProgram({
    display,
    userDataDir: folder,
    args,
    env: { ...panel.env, ZQ_TEST_MODE: '', ZQ_API_SERVER: service.url },
  });
  return program;
};

beforeAll(async () => {
  display = await startDisplay();
  panel = await startPanel();
  model = await startModelEndpoint((text) => text.replace('teh', 'the'));
  server = await startShakyServer();
  service = await startTestService({
    origins: ['file://', 'null'],
    publicUrl: server.url,
    outside: model.outside,
  });
  server.leadTo(service.port);
  browser = await openBrowserPage(display);
  folder = mkdtempSync(join(tmpdir(), 'without-'));
  await start();
  const page = await program!.page('dashboard');
  client = await becomeHotkeyUser(page, [['sig', TEXT]], {
    hotkey: 'CommandOrControl+Shift+E',
    previewHotkey: 'CommandOrControl+Shift+Y',
  });
  for (const [key, name] of [
    ['bye', 'Bye'],
    ['lt', 'Letter end'],
  ]) {
    const typed = { key, prefix: ';', name, value: TEXT, type: 'text' };
    expect((await client.post('/secured/resources', typed)).status).toBeLessThan(300);
  }
  await saveCorrection(client);
  // The next run begins with what this one has written down.
  const isWrittenDown = () => {
    const text = readFileSync(join(folder, 'config.json'), 'utf8');
    return text.includes('"lastArming"') && /"activationMode":\s*"hotkey"/.test(text);
  };
  const library = () =>
    page.evaluate(() => tandrivel.api.invoke('listCachedResources', { whose: 'own', page: 0, pageSize: 50 }));
  // Outside of a test nothing can be polled for.
  const isReady = async () => (await library()).rows.some(({ key }) => key === 'lt') && isWrittenDown();
  expect(await waitUntil(isReady, 50, 20_000)).toBe(true);
  await program!.stop();
});
afterEach(async () => {
  await program?.stop();
});
afterAll(async () => {
  await browser?.stop();
  await server?.stop();
  await service?.stop();
  await model?.stop();
  panel?.stop();
  await display?.stop();
  removeFolder(folder);
});

const inFront = () => display.tool('xdotool', 'getactivewindow').catch(() => '');

/** What was typed, the keys that follow, and what is chosen in the window that they open. */
const WAYS: Record<string, [typed: string, hotkey: string, choice?: string]> = {
  'the snippet hotkey': ['Hi sig', HOTKEY],
  'quick access': ['Hi ', QUICK, 'sig'],
  preview: ['Hi sig', PREVIEW, ''],
  'a typed trigger': ['Hi ;bye', ''],
};

const press = (...keys: string[]) => display.tool('xdotool', 'key', '--delay', '20', ...keys);

const trySuggestion = async () => {
  await browser.textarea.focus();
  await typeText(display, 'Hi lette', 200);
  if (!(await waitUntil(async () => (await popupPlace(display)) !== null, 50, 3000))) return 'no popup';
  await press('Tab');
  return textIn(browser.textarea, `Hi ${TEXT}`, PATIENCE_MS);
};

/** Without its server it can't run, and has to say so. */
const tryCommand = async () => {
  const page = await program!.page('ai-command');
  await browser.textarea.focus();
  await typeText(display, 'teh end', 300);
  await press('ctrl+a');
  await press(CORRECTION_KEYS);
  let found = 'nothing';
  const ends = async () => {
    if ((await browser.textarea.text()) === 'the end') found = 'done';
    else if (await page.getByRole('alert').first().isVisible()) found = 'told why';
    return found !== 'nothing';
  };
  await waitUntil(ends, 100, 40_000);
  return found;
};

/** Switched off and on again by its menu. */
const tryTray = async () => {
  await panel.press('Tandrivel Suggest');
  const off = await trySuggestion();
  await panel.press('Tandrivel Suggest');
  return off === 'no popup' ? trySuggestion() : `still on: ${off}`;
};

export const tryWay = async (name: string) => {
  if (name === 'a suggestion') return trySuggestion();
  if (name === 'an AI command') return tryCommand();
  if (name === 'the tray') return tryTray();
  const [typed, hotkey, choice] = WAYS[name]!;
  await browser.textarea.focus();
  await typeText(display, typed, 300);
  if (hotkey) {
    await pause(1000);
    const before = await inFront();
    await display.tool('xdotool', 'key', hotkey);
    if (choice !== undefined) {
      if (!(await waitUntil(async () => (await inFront()) !== before, 50, 8000))) return 'no window';
      // Nobody types into a window that is still empty, as it is for a while on a busy computer.
      const page = await program!.page(name.replace(' ', '-'));
      await page.locator('[id$=WindowRoot] input').first().waitFor({ timeout: 20_000 });
      await pause(800);
      if (choice) await typeText(display, choice, 300);
      await pause(800);
      await display.tool('xdotool', 'key', 'Return');
    }
  }
  return textIn(browser.textarea, `Hi ${TEXT}`, PATIENCE_MS);
};

const MODES = {
  hotkey: ['the snippet hotkey', 'quick access', 'preview', 'an AI command'],
  inline: ['a typed trigger', 'quick access', 'a suggestion', 'the tray', 'an AI command'],
} as const;
type Mode = keyof typeof MODES;

export const tryAll = async (mode: Mode) => {
  const found: Record<string, string> = {};
  for (const name of MODES[mode]) found[name] = await tryWay(name);
  return found;
};
export const allWork = (mode: Mode, reach: Reach) => ({
  ...Object.fromEntries(MODES[mode].map((name) => [name, `Hi ${TEXT}`])),
  'an AI command': reach === 'reachable' ? 'done' : 'told why',
});

/** The program runs, and has heard of the mode. */
export const startIn = async (mode: Mode) => {
  await server.be('reachable');
  const saved = await client.patch(`/secured/users/${client.id}`, {
    triggersState: { activationMode: mode },
  });
  expect(saved.status).toBe(200);
  const { page: pageOf, log } = await start();
  const page = await pageOf('dashboard');
  await waitForExpansion(page);
  const isTold = () =>
    log()
      .split('setConfig enabled=')
      .at(-1)!
      .startsWith(String(mode === 'inline'));
  expect(await waitUntil(isTold, 50, 20_000)).toBe(true);
  // It is written down for the next start.
  await pause(2500);
  return page;
};

export const tryFromTheStart = (mode: Mode) => async (reach: Reach) => {
  if (reach === 'reachable') await startIn(mode);
  else {
    // The mode is known from the last run, which had its server.
    await server.be(reach);
    const page = await (await start()).page('dashboard');
    // On a busy computer its code takes seconds to load, with any server.
    await page.waitForFunction(() => document.documentElement.dataset.listening);
  }
  expect(await tryAll(mode)).toEqual(allWork(mode, reach));
};
