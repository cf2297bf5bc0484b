/** The whole road of a new user, with the program and its service as "npm start" runs them. */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Display, startDisplay } from './harness/display.ts';
import { createAccount, switchExpansionOn, writeSnippet } from './harness/newcomer.ts';
import { type Program, startProgram } from './harness/program.ts';
import { openEditor, type Target } from './harness/targets.ts';
import { typeText } from './harness/typist.ts';

let display: Display;
let program: Program;
let editor: Target;

beforeAll(async () => {
  display = await startDisplay();
  editor = await openEditor(display);
});
afterAll(async () => {
  await Promise.all([program?.stop(), editor?.stop()]);
  await display?.stop();
});

test('start, create an account, write a snippet, switch expansion on, type the trigger, read the text', async () => {
  program = await startProgram({ display, env: { ZQ_TEST_MODE: '' } });
  const page = await program.page('dashboard');
  await createAccount(page, 'grace@example.org', 'Grace Hopper');
  await writeSnippet(page, ';sig', 'Signature', 'Best regards, Grace');
  await switchExpansionOn(page);

  await editor.focus();
  await typeText(display, 'Thank you. ;sig', 120);
  await expect.poll(async () => (await editor.text()).trimEnd()).toBe('Thank you. Best regards, Grace');
});
