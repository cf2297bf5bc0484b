/** What an administrator switches off or forbids, in the open programs of two people who work at the same time. */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Client } from '#service/testing/client.ts';
import { type ModelEndpoint, startModelEndpoint } from '#service/testing/modelEndpoint.ts';
import { type SpeechEndpoint, startSpeechEndpoint } from '#service/testing/speechEndpoint.ts';
import { PASSWORD, startTestService, type TestService } from '#service/testing/startTestService.ts';
import { pause } from '#shared/pause.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { createMicrophone, type Microphone } from './harness/microphone.ts';
import { createAccount, switchExpansionOn } from './harness/newcomer.ts';
import { type Program, startProgram } from './harness/program.ts';
import { openRealKeys, type RealKeys } from './harness/realKeys.ts';
import { openEditor, type Target } from './harness/targets.ts';

const CHORD = ['ctrl', 'super'];
const SPOKEN = 'please send the report';

interface Desk {
  display: Display;
  program: Program;
  page: Page;
  editor: Target;
  keys: RealKeys;
}

let recogniser: SpeechEndpoint;
let model: ModelEndpoint;
let service: TestService;
let admin: Client;
let microphone: Microphone;
let ann: Desk;
let ben: Desk;

const openDesk = async (name: string): Promise<Desk> => {
  const display = await startDisplay();
  const [editor, program] = await Promise.all([
    openEditor(display),
    startProgram({ display, args: microphone.args, env: { ZQ_API_SERVER: service.pagesUrl } }),
  ]);
  const page = await program.page('dashboard');
  page.setDefaultTimeout(60_000);
  await createAccount(page, `${name}@example.org`, name);
  await switchExpansionOn(page);
  await program.page('dictation');
  return { display, program, page, editor, keys: openRealKeys(display) };
};

beforeAll(async () => {
  recogniser = await startSpeechEndpoint(() => SPOKEN);
  model = await startModelEndpoint((text) => text.toUpperCase());
  service = await startTestService({
    outside: { ...recogniser.outside, ...model.outside },
    accounts: [{ email: 'root@example.org', password: PASSWORD, fullName: 'Root', roles: ['ROLE_ADMIN'] }],
  });
  admin = await service.signIn('root@example.org');
  microphone = createMicrophone();
  microphone.says('office');
  // One after the other: two programs that start at once keep a busy computer from both.
  ann = await openDesk('ann');
  ben = await openDesk('ben');
}, 240_000);
afterAll(async () => {
  for (const desk of [ann, ben]) {
    await Promise.all([desk?.program.stop(), desk?.editor.stop()]);
    await desk?.display.stop();
  }
  await Promise.all([service?.stop(), recogniser?.stop(), model?.stop()]);
  microphone?.remove();
});

const picture = async ({ display }: Desk, name: string) => {
  if (process.env.SCREENS_TO) await display.screenshot(join(process.env.SCREENS_TO, `switches-${name}.png`));
};
const turn = (name: 'whisper' | 'posthog', enabled: boolean) =>
  admin.post(`/secured/admin/app-settings/${name}-enabled`, { enabled });

const hold = async ({ keys }: Desk, meanwhile?: () => Promise<unknown>) => {
  keys.down(...CHORD);
  await pause(1500);
  await meanwhile?.();
  await pause(1500);
  keys.up(...CHORD);
};
const speak = async (desk: Desk, meanwhile?: () => Promise<unknown>) => {
  await desk.editor.focus();
  await hold(desk, meanwhile);
};
const overlays = ({ display }: Desk) =>
  display.tool('xdotool', 'search', '--onlyvisible', '--name', 'Dictation').catch(() => '');
const hasSpoken = ({ editor }: Desk) => expect.poll(() => editor.text(), { timeout: 20_000 }).toBe(SPOKEN);

/** The header's sign is there while dictation is on. */
const canSpeak = ({ page }: Desk) => page.getByRole('img', { name: 'DU Ruvavo: Connected' }).waitFor();

test('both global switches are turned while two people dictate: they get their text, the next press says why not', async () => {
  await Promise.all([canSpeak(ann), canSpeak(ben)]);
  let turned: Promise<unknown> | undefined;
  const turnBoth = () => {
    turned ??= Promise.all([turn('whisper', false), turn('posthog', false)]);
    return turned;
  };
  await Promise.all([speak(ann, turnBoth), speak(ben, turnBoth)]);
  await Promise.all([hasSpoken(ann), hasSpoken(ben)]);

  const { length } = recogniser.requests;
  for (const desk of [ann, ben]) {
    desk.keys.down(...CHORD);
    await pause(1000);
    desk.keys.up(...CHORD);
    await desk.page.getByText('currently disabled').waitFor();
  }
  await picture(ann, 'off');
  expect(recogniser.requests).toHaveLength(length);

  await Promise.all([turn('whisper', true), turn('posthog', true)]);
  await canSpeak(ann);
  await ann.editor.focus();
  // Nothing is typed in between, so it goes on as one text. Asking the editor takes keys.
  for (const nth of [1, 2]) {
    await hold(ann);
    await expect.poll(() => recogniser.requests.length).toBe(length + nth);
    await expect.poll(() => overlays(ann)).toBe('');
    await pause(2000);
  }
  await expect.poll(() => ann.editor.text()).toBe(`${SPOKEN} ${SPOKEN}`);
});

test('a ban from AI holds in the open program of its user at once, and in nobody else’s', async () => {
  const { data } = await admin.get('/secured/admin/users?q=ann@example.org');
  const banUntil = (openaiBanUntil: string | null) =>
    admin.put(`/secured/admin/users/${data[0].id}`, { openaiBanUntil });
  const improve = async ({ display, editor, program }: Desk) => {
    const window = await program.page('ai-command');
    await editor.focus();
    await display.tool('xdotool', 'type', 'some words');
    await display.tool('xdotool', 'key', '--delay', '20', 'ctrl+a', 'ctrl+F6');
    await window.getByRole('button', { name: /Fix grammar/ }).click();
    await window.getByRole('button', { name: 'Execute AI Command' }).click();
    return window;
  };
  await banUntil('2999-01-01');
  const [hers, his] = await Promise.all([improve(ann), improve(ben)]);
  await hers.getByRole('alert').getByText('AI is switched off for this account').waitFor();
  await his.getByRole('button', { name: 'Submit' }).click();
  await expect.poll(() => ben.editor.text()).toBe('SOME WORDS');
  await picture(ann, 'banned');
  await ann.display.tool('xdotool', 'key', 'Escape');

  const { length } = recogniser.requests;
  await ann.editor.focus();
  ann.keys.down(...CHORD);
  const overlay = await ann.program.page('dictation');
  await overlay.getByText('currently disabled').waitFor();
  await picture(ann, 'banned-speech');
  ann.keys.up(...CHORD);
  await speak(ben);
  await hasSpoken(ben);
  expect(recogniser.requests).toHaveLength(length + 1);

  await banUntil(null);
  await speak(ann);
  await hasSpoken(ann);
});

test('whoever signs out while their text is on its way gets it no more', async () => {
  const { length } = recogniser.requests;
  let finish = (_text: string) => {};
  recogniser.hear = () =>
    new Promise((resolve) => {
      finish = resolve;
    });
  await ben.editor.focus();
  ben.keys.down(...CHORD);
  await pause(3000);
  ben.keys.up(...CHORD);
  await expect.poll(() => recogniser.requests.length).toBe(length + 1);
  await ben.page.getByRole('button', { name: 'Profile' }).click();
  await ben.page.getByRole('menuitem', { name: 'Logout' }).click();
  await expect.poll(() => overlays(ben)).toBe('');
  finish('too late');
  await pause(2000);
  await ben.editor.bringToFront();
  expect(await ben.editor.text()).toBe('');
});
