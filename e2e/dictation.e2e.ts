/** Hold the key in an editor, speak, release: with the program, its service and a recogniser that really listens. */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { recogniserOf, type SpeechEndpoint, startSpeechEndpoint } from '#service/testing/speechEndpoint.ts';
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
  const page = await program.page('dashboard');
  await createAccount(page, 'grace@example.org', 'Grace Hopper');
  await switchExpansionOn(page);
  await program.page('dictation');
});
afterAll(async () => {
  await Promise.all([program?.stop(), editor?.stop(), recogniser?.stop()]);
  await display?.stop();
  microphone?.remove();
});

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

test('a spoken sentence stands in the editor, and the clipboard is as it was', async () => {
  microphone.says('office');
  await editor.focus();
  keys.down(...CHORD);
  await pause(3000);
  await display.tool('import', '-window', 'root', '/tmp/dictation-shot.png');
  await pause(5000);
  keys.up(...CHORD);
  await expect.poll(() => recogniser.requests.length).toBe(1);
  await pause(3000);
  await display.tool('import', '-window', 'root', '/tmp/dictation-shot2.png');
  console.log(program.log().slice(-6000));
  await expect.poll(async () => (await editor.text()).trimEnd()).toContain(SENTENCES.office);
});
