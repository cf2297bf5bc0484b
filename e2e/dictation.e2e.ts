/** Hold the key in an editor, speak, release: with the program, its service and a recogniser that really listens. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { recogniserOf, type SpeechEndpoint, startSpeechEndpoint } from '#service/testing/speechEndpoint.ts';
import { pause } from '#shared/pause.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { createMicrophone, type Microphone, SENTENCES } from './harness/microphone.ts';
import { createAccount, switchExpansionOn } from './harness/newcomer.ts';
import { type Program, startProgram } from './harness/program.ts';
import { openRealKeys, type RealKeys } from './harness/realKeys.ts';
import { openEditor, type Target } from './harness/targets.ts';

const CHORD = ['ctrl', 'super'];

let display: Display;
let program: Program;
let editor: Target;
let page: Page;
let keys: RealKeys;
let microphone: Microphone;
let recogniser: SpeechEndpoint;

beforeAll(async () => {
  display = await startDisplay();
  microphone = createMicrophone();
  recogniser = await startSpeechEndpoint(recogniserOf(Object.values(SENTENCES)));
  const { address, key, model } = recogniser.outside.speech!;
  [editor, program] = await Promise.all([
    openEditor(display),
    startProgram({
      display,
      args: microphone.args,
      env: { ZQ_SPEECH_ADDRESS: address, ZQ_SPEECH_KEY: key, ZQ_SPEECH_MODEL: model },
    }),
  ]);
  keys = openRealKeys(display);
  page = await program.page('dashboard');
  await createAccount(page, 'grace@example.org', 'Grace Hopper');
  await switchExpansionOn(page);
  await program.page('dictation');
});
afterAll(async () => {
  await Promise.all([program?.stop(), editor?.stop(), recogniser?.stop()]);
  await display?.stop();
  microphone?.remove();
});

const hold = async (ms: number) => {
  keys.down(...CHORD);
  await pause(ms);
  keys.up(...CHORD);
};
const overlays = () =>
  display.tool('xdotool', 'search', '--onlyvisible', '--name', 'Dictation').then(
    (found) => found.trim().split('\n').length,
    () => 0,
  );
const switchDictation = (enabled: boolean) =>
  page.evaluate(async (on) => {
    window.tandrivel?.api.send('setWhisperEnabled', { enabled: on });
    // Answered after that: on a busy machine the key could be faster.
    await window.tandrivel?.api.invoke('getSpeechLinkStatus');
  }, enabled);

test('a spoken sentence stands in the editor, and the clipboard is as it was', async () => {
  await page.evaluate((text) => window.tandrivel?.api.invoke('writeClipboardText', text), 'copied before');
  const linkStatus = () => page.evaluate(() => window.tandrivel?.api.invoke('getSpeechLinkStatus'));
  await expect.poll(linkStatus).toBe('connected');
  microphone.says('office');
  await editor.focus();
  keys.down(...CHORD);
  await expect.poll(overlays).toBe(1);
  // Twice the sentence with its pauses: once of it is whole, wherever the recording began.
  await pause(8000);
  keys.up(...CHORD);
  await expect.poll(async () => (await editor.text()).trim()).toContain(SENTENCES.office);
  await expect.poll(overlays).toBe(0);
  const clipboard = () => display.tool('xclip', '-o', '-selection', 'clipboard');
  await expect.poll(clipboard).toBe('copied before');
});

test('a dictation into a field that the user has emptied begins without a blank, also while a hotkey calls the snippets', async () => {
  const { hear } = recogniser;
  recogniser.hear = () => `Spoken ${recogniser.requests.length}.`;
  await page.getByRole('link', { name: 'Activation' }).click();
  await page.getByRole('radio', { name: /^Hotkey/ }).click();
  const matcher = () => page.evaluate(() => window.tandrivel?.api.invoke('readMatcherDiagnostics'));
  await expect.poll(matcher).toMatchObject({ enabled: false });
  const say = async () => {
    const before = recogniser.requests.length;
    await hold(1000);
    await expect.poll(() => recogniser.requests.length).toBe(before + 1);
    await expect.poll(overlays).toBe(0);
    await pause(1000);
  };
  // It doesn't tell what stands before the caret. To ask for its text is to press keys in it.
  await editor.focus();
  await say();
  await say();
  expect(await editor.text()).toMatch(/^Spoken \d+\. Spoken \d+\.$/);
  await editor.focus();
  await say();
  expect(await editor.text()).toMatch(/^Spoken \d+\.$/);
  recogniser.hear = hear;
});

test('a tap writes nothing, and without a recogniser the user reads what is missing', async () => {
  const before = recogniser.requests.length;
  await editor.focus();
  await hold(100);
  await expect.poll(overlays).toBe(0);
  await switchDictation(false);
  await pause(500);
  await hold(1000);
  expect([await editor.text(), recogniser.requests.length]).toEqual(['', before]);
  await page.bringToFront();
  await expect.poll(() => page.getByText('currently disabled').count()).toBe(1);
});

test('whoever signs out is no longer listened to, though the key is still held', async () => {
  const before = recogniser.requests.length;
  await switchDictation(true);
  keys.down(...CHORD);
  await expect.poll(overlays).toBe(1);
  await pause(1000);
  await page.getByRole('button', { name: 'Profile' }).click();
  await page.getByRole('menuitem', { name: 'Logout' }).click();
  await expect.poll(overlays).toBe(0);
  keys.up(...CHORD);
  await pause(1000);
  expect(recogniser.requests.length).toBe(before);
});
