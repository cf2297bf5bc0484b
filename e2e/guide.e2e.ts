/** The card that leads to the first snippet, with the real program: it notices where and how that expands. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Client } from '#service/testing/client.ts';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { createAccount, signInElsewhere, switchExpansionOn, waitForExpansion } from './harness/newcomer.ts';
import { type Program, startProgram } from './harness/program.ts';
import { openEditor, type Target } from './harness/targets.ts';
import { typeText } from './harness/typist.ts';

const EMAIL = 'grace@example.org';
const TEXT = 'Thanks a lot!';

let display: Display;
let program: Program;
let editor: Target;
let client: Client;

beforeAll(async () => {
  display = await startDisplay();
  editor = await openEditor(display);
  program = await startProgram({ display, env: { ZQ_TEST_MODE: '' } });
});
afterAll(async () => {
  await Promise.all([program?.stop(), editor?.stop()]);
  await display?.stop();
});

/** The editor is asked by keys: before the card has noticed they would disturb the snippet. */
const expanded = async (page: Page) => {
  await page.getByRole('heading', { name: /your snippet works everywhere/ }).waitFor();
  expect((await editor.text()).trimEnd()).toBe(TEXT);
};

test('from "Guide me" to the first expansion in another application; in the own window nothing counts', async () => {
  const page = await program.page('dashboard');
  await createAccount(page, EMAIL, 'Grace Hopper');
  client = await signInElsewhere(program, EMAIL);
  await client.patch(`/secured/users/${client.id}`, { resourcesTutorial: true, tutorialDone: true });
  await page.reload();
  await switchExpansionOn(page);

  await page.getByRole('button', { name: 'Guide me' }).click();
  const form = page.getByRole('dialog');
  await form.getByRole('textbox', { name: 'Abbreviation' }).fill(';thx');
  await form.getByRole('textbox', { name: 'Name' }).fill('Thanks');
  await page.keyboard.press('Enter');
  await page.keyboard.type(TEXT);
  await page.keyboard.press('Control+Enter');
  const waiting = page.getByRole('heading', { name: 'Now use it in your app' });
  await waiting.waitFor();

  await page.getByRole('button', { name: 'Not working? Send diagnostics' }).click();
  const note = page.getByRole('dialog').getByRole('textbox');
  await program.pageWithKeyboard('dashboard');
  await note.click();
  await typeText(display, ';thx', 120);
  await expect.poll(async () => (await note.inputValue()).trimEnd()).toBe(TEXT);
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  await pause(1000);
  expect(await waiting.isVisible()).toBe(true);

  await editor.focus();
  await typeText(display, ';thx', 120);
  const typedAt = performance.now();
  await expanded(page);
  console.info(`The card noticed after ${Math.round(performance.now() - typedAt)} ms`);
  await page.getByRole('button', { name: 'Done' }).click();
  await page.reload();
  await waitForExpansion(page);
  expect(await page.getByRole('heading', { name: /your snippet works|first snippet/ }).count()).toBe(0);
});

const ways = [
  ['quick access', {}, ['', 'alt+c', 'thx']],
  ['the hotkey', { activationMode: 'hotkey' }, ['thx', 'ctrl+shift+e', '']],
] as const;

test.each(ways)('%s counts as well', async (_way, triggersState, [typed, hotkey, inWindow]) => {
  const [snippet] = (await client.get('/secured/resources?q=thx&page=0&pageSize=1')).data;
  await client.patch(`/secured/users/${client.id}`, { hotkey: 'CommandOrControl+Shift+E', triggersState });
  await client.patch('/secured/onboarding-guide', { action: 'restart' });
  await client.patch('/secured/onboarding-guide', { action: 'saved', resourceId: String(snippet.id) });
  const page = await program.page('dashboard');
  await page.reload();
  await waitForExpansion(page);
  await page.getByRole('heading', { name: 'Now use it in your app' }).waitFor();

  await editor.focus();
  const inFront = () => display.tool('xdotool', 'getactivewindow').catch(() => '');
  const before = await inFront();
  if (typed) await typeText(display, typed, 120);
  await pause(1000);
  await display.tool('xdotool', 'key', hotkey);
  if (inWindow) {
    await waitUntil(async () => (await inFront()) !== before, 50, 10_000);
    await pause(500);
    await typeText(display, inWindow, 300);
    await pause(500);
    await display.tool('xdotool', 'key', 'Return');
  }
  await expanded(page);
});
