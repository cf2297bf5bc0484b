/** Suggestions with real keys, in real applications that tell about their fields. */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { type Display, startDisplay } from './harness/display.ts';
import { createAccount, switchExpansionOn, writeSnippet } from './harness/newcomer.ts';
import { popupPlace } from './harness/popup.ts';
import { type Program, startProgram } from './harness/program.ts';
import { startSessionBus } from './harness/sessionBus.ts';
import { type BrowserPage, openBrowserPage, openEditor, type Target } from './harness/targets.ts';
import { typeText } from './harness/typist.ts';

let display: Display;
let bus: { stop(): Promise<void> };
let program: Program;
let dashboard: Page;
let editor: Target;
let browser: BrowserPage;

beforeAll(async () => {
  display = await startDisplay();
  bus = await startSessionBus(display);
  program = await startProgram({ display });
  dashboard = await program.page('dashboard');
  await createAccount(dashboard, 'grace@example.org', 'Grace Hopper');
  await writeSnippet(dashboard, ';sig', 'Signature', 'Best regards, Grace');
  await writeSnippet(dashboard, ';dear', 'Letter', 'Dear [#name#], welcome.');
  await switchExpansionOn(dashboard);
  editor = await openEditor(display, { accessible: true });
  browser = await openBrowserPage(display);
}, 240_000);
afterAll(async () => {
  await Promise.all([program?.stop(), editor?.stop(), browser?.stop()]);
  await bus?.stop();
  await display?.stop();
});

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
const press = (...keys: string[]) => display.tool('xdotool', 'key', '--delay', '20', ...keys);

const popup = () => popupPlace(display);
const shows = (seen: boolean) => expect.poll(async () => (await popup()) !== null).toBe(seen);

describe('in a GTK editor', () => {
  test('the popup stands at the caret without taking the keyboard; Tab inserts, then types again', async () => {
    await editor.focus();
    const before = await display.tool('xdotool', 'getactivewindow');
    await typeText(display, 'Yours, sig', 200);
    await shows(true);
    expect(await display.tool('xdotool', 'getactivewindow')).toBe(before);
    await press('Tab');
    await shows(false);
    // The editor is asked by a shortcut: whoever presses one before the snippet is there keeps their word.
    await expect.poll(program.log).toContain('[inlineMatcher] expanded');
    await expect.poll(async () => (await editor.text()).trimEnd()).toBe('Yours, Best regards, Grace');
    await press('Tab', 'x');
    await expect.poll(async () => (await editor.text()).trimEnd()).toBe('Yours, Best regards, Grace\tx');
  });

  test('a phrase typed three times is offered, and the form opens with it', async () => {
    await editor.focus();
    for (let time = 0; time < 3; time += 1) await typeText(display, 'see you tomorrow morning\n', 200);
    await shows(true);
    await press('Tab');
    const name = dashboard.getByRole('dialog').getByRole('textbox', { name: 'Name' });
    await expect.poll(() => name.inputValue()).toBe('see you tomorrow morning');
    await dashboard.keyboard.press('Escape');
  });

  test('whoever cancels the form of a suggestion has their word back', async () => {
    await editor.focus();
    await typeText(display, 'Oh dear', 200);
    await shows(true);
    await press('Tab');
    await (await program.pageWithKeyboard('replacements')).getByLabel('[#name#]').waitFor();
    await press('Escape');
    await pause(1500);
    await expect.poll(async () => (await editor.text()).trimEnd()).toBe('Oh dear');
  });

  test('Escape leaves the text as it is', async () => {
    await editor.focus();
    await typeText(display, 'signal', 200);
    await press('BackSpace', 'BackSpace');
    await shows(true);
    await press('Escape');
    await shows(false);
    await typeText(display, 'al and more', 200);
    expect((await editor.text()).trimEnd()).toBe('signal and more');
  });

  test('whoever types on through popups loses no letter', async () => {
    const text = Array.from({ length: 12 }, (_, at) => `sig${'nals'.slice(0, at % 5)} of the sign`).join(' ');
    await editor.focus();
    for (const part of text.match(/.{1,9}/g) ?? []) {
      await typeText(display, part, 600);
      // Some popups come up in between.
      await pause(130);
    }
    await expect.poll(async () => (await editor.text()).trimEnd()).toBe(text.trimEnd());
  });
});

describe('in a browser', () => {
  test('the popup stands in the window, and Tab inserts', async () => {
    await browser.textarea.focus();
    await typeText(display, 'Yours, sig', 200);
    await shows(true);
    await press('Tab');
    await expect.poll(() => browser.textarea.text()).toBe('Yours, Best regards, Grace');
  });

  test('a password field shows nothing and teaches nothing', async () => {
    await browser.page.$eval('#name', (field) => field.setAttribute('type', 'password'));
    await browser.form.focus();
    for (let time = 0; time < 4; time += 1) {
      await typeText(display, 'correct horse battery staple sig', 300);
      await pause(400);
      expect(await popup()).toBeNull();
      await press('space');
    }
    await pause(4000);
    const files = readdirSync(program.userDataDir).filter((name) => name.startsWith('phrase-miner-'));
    const kept = files.map((name) => readFileSync(join(program.userDataDir, name), 'utf8')).join();
    expect(kept).toContain('tomorrow');
    expect(kept).not.toContain('horse');
  });
});

test('after a crash its keys belong to the desktop', async () => {
  await editor.focus();
  await typeText(display, 'sig', 200);
  await shows(true);
  const main = await display.tool('pgrep', '-f', `dist/main/main.js.*${program.userDataDir}`);
  process.kill(Number(main.trim().split('\n')[0]), 'SIGKILL');
  await pause(300);
  await press('Tab', 'x');
  await expect.poll(async () => (await editor.text()).trimEnd()).toBe('sig\tx');
});
