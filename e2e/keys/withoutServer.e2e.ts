/** What the program offers, with a server that answers, refuses, hangs, and comes back: with real keys, from the start on. */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import type { Client } from '#service/testing/client.ts';
import { startTestService, type TestService } from '#service/testing/startTestService.ts';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { type Display, startDisplay } from '../harness/display.ts';
import { HOTKEY, PREVIEW, QUICK, textIn } from '../harness/hotkeyDesk.ts';
import { becomeHotkeyUser } from '../harness/hotkeyUser.ts';
import { waitForExpansion } from '../harness/newcomer.ts';
import { type Program, startProgram } from '../harness/program.ts';
import { removeFolder } from '../harness/removeFolder.ts';
import { type Reach, type ShakyServer, startShakyServer } from '../harness/shakyServer.ts';
import { type BrowserPage, openBrowserPage } from '../harness/targets.ts';
import { typeText } from '../harness/typist.ts';

const TEXT = 'Best regards';

let display: Display;
let service: TestService;
let server: ShakyServer;
let browser: BrowserPage;
let folder: string;
let client: Client;
let program: Program | undefined;

const start = (...args: string[]) =>
  startProgram({ display, userDataDir: folder, args, env: { ZQ_TEST_MODE: '', ZQ_API_SERVER: service.url } });

beforeAll(async () => {
  display = await startDisplay();
  server = await startShakyServer();
  service = await startTestService({ origins: ['file://', 'null'], publicUrl: server.url });
  server.leadTo(service.port);
  browser = await openBrowserPage(display);
  folder = mkdtempSync(join(tmpdir(), 'without-'));
  program = await start();
  client = await becomeHotkeyUser(await program.page('dashboard'), [['sig', TEXT]], {
    hotkey: 'CommandOrControl+Shift+E',
    previewHotkey: 'CommandOrControl+Shift+Y',
  });
  const typed = { key: 'bye', prefix: ';', name: 'Bye', value: TEXT, type: 'text' };
  expect((await client.post('/secured/resources', typed)).status).toBeLessThan(300);
  await pause(4000);
  await program.stop();
});
afterEach(async () => {
  await program?.stop();
});
afterAll(async () => {
  await browser?.stop();
  await server?.stop();
  await service?.stop();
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

const tryWay = async (name: string) => {
  const [typed, hotkey, choice] = WAYS[name]!;
  await browser.textarea.focus();
  await typeText(display, typed, 300);
  if (hotkey) {
    await pause(1000);
    const before = await inFront();
    await display.tool('xdotool', 'key', hotkey);
    if (choice !== undefined) {
      if (!(await waitUntil(async () => (await inFront()) !== before, 50, 8000))) return 'no window';
      await pause(800);
      if (choice) await typeText(display, choice, 300);
      await pause(800);
      await display.tool('xdotool', 'key', 'Return');
    }
  }
  return textIn(browser.textarea, `Hi ${TEXT}`);
};

const MODES = {
  hotkey: ['the snippet hotkey', 'quick access', 'preview'],
  inline: ['a typed trigger', 'quick access'],
} as const;

test.each(
  (['hotkey', 'inline'] as const).flatMap((mode) =>
    (['reachable', 'refused', 'hanging'] as Reach[]).map((reach) => [mode, reach] as const),
  ),
)(
  'activation by %s, the server is %s',
  async (mode, reach) => {
    if (reach === 'reachable') {
      await server.be('reachable');
      const saved = await client.patch(`/secured/users/${client.id}`, {
        triggersState: { activationMode: mode },
      });
      expect(saved.status).toBe(200);
    }
    await server.be(reach);
    program = await start();
    await program.page('dashboard');
    await pause(reach === 'reachable' ? 5000 : 1000);
    const found: Record<string, string> = {};
    for (const name of MODES[mode]) found[name] = await tryWay(name);
    expect(found).toEqual(Object.fromEntries(MODES[mode].map((name) => [name, `Hi ${TEXT}`])));
  },
  120_000,
);

test('what expands while the server is away, with the window hidden, is counted once it is back', async () => {
  const count = async () => {
    const { body } = await client.get(`/secured/statistics/${client.id}`);
    return JSON.stringify(body);
  };
  await server.be('reachable');
  await client.patch(`/secured/users/${client.id}`, { triggersState: { activationMode: 'inline' } });
  program = await start();
  await waitForExpansion(await program.page('dashboard'));
  await pause(2500);
  await program.stop();
  const before = await count();
  await server.be('refused');
  program = await start('--hidden');
  const { log } = program;
  expect(await waitUntil(() => log().includes('armed as in the last run'), 50, 20_000)).toBe(true);
  expect(await tryWay('a typed trigger')).toBe(`Hi ${TEXT}`);
  await pause(5000);
  expect(await tryWay('quick access')).toBe(`Hi ${TEXT}`);
  expect(await count().catch(() => before)).toBe(before);
  await server.be('reachable');
  await expect.poll(count, { timeout: 60_000 }).not.toBe(before);
}, 120_000);
