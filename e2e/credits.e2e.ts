/** What AI costs, seen in the program's own windows, with a service that charges. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { poolFor, settleRun } from '#service/ai/credits.ts';
import type { Client } from '#service/testing/client.ts';
import { type ModelEndpoint, startModelEndpoint } from '#service/testing/modelEndpoint.ts';
import { type SpeechEndpoint, startSpeechEndpoint } from '#service/testing/speechEndpoint.ts';
import { PASSWORD, startTestService, type TestService } from '#service/testing/startTestService.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { createAccount, switchExpansionOn } from './harness/newcomer.ts';
import { type Program, startProgram } from './harness/program.ts';
import { openEditor, type Target } from './harness/targets.ts';

let display: Display;
let model: ModelEndpoint;
let recogniser: SpeechEndpoint;
let service: TestService;
let program: Program;
let dashboard: Page;
let window: Page;
let editor: Target;
/** The same user at another computer. */
let other: Client;

beforeAll(async () => {
  display = await startDisplay();
  model = await startModelEndpoint((text) => text.toUpperCase());
  recogniser = await startSpeechEndpoint(() => 'hello world');
  service = await startTestService({
    outside: { ...model.outside, ...recogniser.outside },
    charges: true,
    accounts: [{ email: 'root@example.org', password: PASSWORD, fullName: 'Root', roles: ['ROLE_ADMIN'] }],
  });
  program = await startProgram({ display, env: { ZQ_API_SERVER: service.pagesUrl } });
  dashboard = await program.page('dashboard');
  await createAccount(dashboard, 'ann@example.org', 'Ann Example');
  await switchExpansionOn(dashboard);
  other = await service.signIn('ann@example.org');
  window = await program.page('ai-command');
  editor = await openEditor(display);
});
afterAll(async () => {
  await Promise.all([editor?.stop(), program?.stop()]);
  await Promise.all([service?.stop(), model?.stop(), recogniser?.stop()]);
  await display?.stop();
});

const press = (...keys: string[]) => display.tool('xdotool', 'key', '--delay', '20', ...keys);
const card = () => dashboard.getByRole('region', { name: 'AI credits' });
const openCard = async () => {
  await dashboard.getByRole('link', { name: 'Settings' }).click();
  // From the same screen it may still show the section that was open.
  await dashboard.getByRole('tab', { name: 'General', selected: true }).waitFor();
  await dashboard.getByRole('tab', { name: 'AI', exact: true }).click();
  await card().waitFor();
};

/** Up to the command that is to be run on it. */
const markText = async () => {
  await editor.focus();
  await press('ctrl+a');
  await display.tool('xdotool', 'type', 'some words');
  await press('ctrl+a');
  await press('ctrl+F6');
  await window.getByRole('button', { name: /Fix grammar/ }).click();
};

let recordings = 0;
const dictate = async (seconds: number, owner: string) => {
  recordings += 1;
  const wav = Buffer.alloc(44 + seconds * 48_000, recordings);
  wav.write('RIFF    WAVEfmt ', 0, 'latin1');
  for (const [place, value] of [
    [20, 1],
    [22, 1],
    [34, 16],
  ] as const)
    wav.writeUInt16LE(value, place);
  wav.writeUInt32LE(24_000, 24);
  const answer = await fetch(`${service.pagesUrl}/api/v1/secured/whisper/transcribe`, {
    method: 'POST',
    headers: {
      authorization: `Bearer ${other.accessToken}`,
      'content-type': 'application/octet-stream',
      'x-speech-credit-owner': owner,
    },
    body: new Uint8Array(wav),
  });
  expect(answer.status).toBe(200);
};

test('both open windows show the right balance at once, also while another computer spends', async () => {
  await openCard();
  await markText();

  const balance = async () =>
    (await other.get(`/secured/users/${other.id}/credits`)).data.aiCredits as number;
  const agree = async () => {
    const text = (await balance()).toLocaleString('en-US');
    const shown = () =>
      Promise.all([
        window.getByRole('radiogroup', { name: /bill/i }).innerText(),
        card()
          .getByRole('heading', { name: 'AI Credits', level: 3 })
          .locator('xpath=following-sibling::*')
          .innerText(),
      ]);
    // On a busy machine the screen follows after half a second.
    await expect
      .poll(shown, { timeout: 3000, interval: 20 })
      .toEqual([expect.stringContaining(`\n${text}`), text]);
  };
  await agree();
  const before = await balance();
  await window.getByRole('button', { name: 'Execute' }).click();
  await window.getByRole('button', { name: 'Submit' }).waitFor();
  await agree();
  expect(await balance()).toBe(before - 1);
  for (let round = 0; round < 5; round += 1) {
    const content = 'word '.repeat(20 * (round + 1));
    const runs = [1, 2, 3].map(() => other.post('/secured/ai/run-command', { command: 'Write', content }));
    await Promise.all(runs);
    await agree();
  }
  await press('Escape');
});

test('a company that runs out of speech credits is relieved by the user once, and never are both charged', async () => {
  const root = await service.signIn('root@example.org');
  await root.post('/secured/admin/companies', { name: 'Acme', company_admin_user_id: other.id });
  service.service.db.change('UPDATE companies SET ai_speech_credits = 1');
  await dashboard.reload();
  await openCard();
  const radio = (whose: string) => card().getByRole('radio', { name: `${whose} Speech Credits` });
  await radio('Company').check({ force: true });
  const speech = async () => {
    const { companyId } = (await other.get(`/secured/users/${other.id}`)).data;
    const [own, company] = await Promise.all([
      other.get(`/secured/users/${other.id}/credits`),
      other.get(`/secured/companies/${companyId}/credits`),
    ]);
    return [own.data.aiSpeechCredits, company.data.aiSpeechCredits];
  };
  const [own] = await speech();

  await dictate(6, 'company');
  await dashboard.getByText('Your next recordings use your own credits').waitFor();
  await expect.poll(() => radio('My').isChecked()).toBe(true);
  expect(await speech()).toEqual([own, 0]);
  await dictate(6, 'user');
  expect(await speech()).toEqual([own - 2, 0]);
  await expect.poll(() => card().innerText()).toContain((own - 2).toLocaleString('en-US'));
  expect(await radio('My').isChecked()).toBe(true);
});

test('news of a further run leaves the row that is being read where it is', async () => {
  const run = (commandName: string) => {
    const pool = poolFor(service.service, other.id, 'user');
    settleRun(service.service, pool, 'ai', { featureType: 'ai_command', status: 'completed', commandName });
  };
  for (let number = 1; number <= 40; number += 1) run(`Run ${number}`);
  await dashboard.getByRole('link', { name: 'Usage & Credits' }).click();
  const row = dashboard.getByText('Run 20', { exact: true });
  await row.evaluate((element) => element.scrollIntoView());
  const place = async () => Math.round((await row.boundingBox())!.y);
  const before = await place();
  run('The latest');
  await dashboard.getByText('The latest').waitFor({ state: 'attached' });
  expect(await place()).toBe(before);
});

test('a result is found again beside its cost, copied, and saved as a snippet', async () => {
  await openCard();
  await dashboard.getByRole('combobox', { name: /Keep my AI results/ }).click();
  await dashboard.getByRole('option', { name: '7 days' }).click();
  await dashboard.getByText('Setting saved').waitFor();
  await dashboard.getByRole('link', { name: 'Usage & Credits' }).click();
  await markText();
  await window.getByRole('button', { name: 'Execute' }).click();
  await window.getByRole('button', { name: 'Submit' }).waitFor();
  // The answer is not used, and yet not lost.
  await window.keyboard.press('Escape');

  await dashboard.getByRole('button', { name: 'More actions' }).first().click();
  await dashboard.getByRole('menuitem', { name: 'Copy' }).click();
  await expect
    .poll(() => display.tool('xclip', '-selection', 'clipboard', '-o').catch(() => ''))
    .toBe('SOME WORDS');
  await dashboard.getByRole('button', { name: 'More actions' }).first().click();
  await dashboard.getByRole('menuitem', { name: 'Save as snippet' }).click();
  const form = dashboard.getByRole('dialog');
  await form.getByRole('textbox', { name: 'Abbreviation' }).fill('words');
  await form.getByRole('button', { name: 'Create', exact: true }).click();
  await form.waitFor({ state: 'hidden' });
  await dashboard.getByRole('tab', { name: 'Saved Snippets' }).click();
  await dashboard.getByRole('button', { name: /SOME WORDS/ }).click();
  await dashboard.getByRole('textbox', { name: 'Content' }).getByText('SOME WORDS').waitFor();
});
