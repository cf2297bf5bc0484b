/** One person at two computers: what is changed on one shows on the other, also on screens that are open there. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Client, snippet } from '#service/testing/client.ts';
import { PASSWORD, startTestService, type TestService } from '#service/testing/startTestService.ts';
import { pause } from '#shared/pause.ts';
import { type Display, startDisplay } from '../harness/display.ts';
import { signIn, waitForExpansion } from '../harness/newcomer.ts';
import { type Program, startProgram } from '../harness/program.ts';
import { type ShakyServer, startShakyServer } from '../harness/shakyServer.ts';
import { openTerminal, type Target } from '../harness/targets.ts';
import { typeText } from '../harness/typist.ts';

interface Desk {
  display: Display;
  program: Program;
  page: Page;
}

let service: TestService;
let ann: Client;
let office: Desk;
let home: Desk;
/** Between the computer at home and the service. */
let line: ShakyServer;
let terminal: Target;

const sitDown = async (server: string): Promise<Desk> => {
  const display = await startDisplay();
  const program = await startProgram({ display, env: { ZQ_API_SERVER: server } });
  const page = await program.page('dashboard');
  await signIn(page, ann.email);
  // By itself, for somebody who knows the program.
  await waitForExpansion(page);
  return { display, program, page };
};

beforeAll(async () => {
  line = await startShakyServer();
  service = await startTestService({ publicUrl: line.url });
  line.leadTo(service.port);
  const direct = service.pagesUrl.replace(line.url, `http://127.0.0.1:${service.port}`);
  const { email } = await service.signUp('ann');
  ann = await new Client(direct).signIn(email, PASSWORD);
  // Nobody new any more.
  await ann.patch(`/secured/users/${ann.id}`, { resourcesTutorial: true, tutorialDone: true });
  await ann.post(
    '/secured/resources',
    snippet('me', {
      value: '<p><span data-placeholder="full-name" class="placeholder-token">Name</span></p>',
    }),
  );
  // One after the other: a start is the hardest work of all.
  office = await sitDown(direct);
  home = await sitDown(service.pagesUrl);
  terminal = await openTerminal(home.display);
}, 300_000);
afterAll(async () => {
  await terminal?.stop();
  for (const desk of [office, home]) {
    await desk?.program.stop();
    await desk?.display.stop();
  }
  await line?.stop();
  await service?.stop();
});

const show = ({ page }: Desk, path: string) =>
  page.evaluate((to) => {
    window.location.hash = to;
  }, `#${path}`);
const typed = async (trigger: string) => {
  await terminal.focus();
  await typeText(home.display, trigger, 300);
  await pause(400);
  return terminal.text();
};

/** Run with the network, then with a computer that was away during the change. */
const CONNECTIONS = ['while both are connected', 'after the other was offline'] as const;
const during = async (connection: (typeof CONNECTIONS)[number], change: () => Promise<unknown>) => {
  const isAway = connection === CONNECTIONS[1];
  if (isAway) await line.be('refused');
  await change();
  if (isAway) await line.be('reachable');
};

test.each(CONNECTIONS)(
  'the activation mode follows, and can be changed back there, %s',
  async (connection) => {
    await show(office, '/triggers');
    await show(home, '/triggers');
    const choice = ({ page }: Desk, name: RegExp) => page.getByRole('radio', { name });
    await expect.poll(() => choice(home, /^Inline/).isChecked()).toBe(true);
    await during(connection, () => choice(office, /^Hotkey/).click());
    await expect.poll(() => choice(home, /^Hotkey/).isChecked()).toBe(true);
    await choice(home, /^Inline/).click();
    await expect.poll(() => choice(office, /^Inline/).isChecked()).toBe(true);
    await expect.poll(() => typed(';hello'), { timeout: 20_000 }).toContain('Thank you');
  },
);

test.each(CONNECTIONS)('the own name is typed as it is called now, %s', async (connection) => {
  const name = `Ann ${connection.length}`;
  // Somebody is writing there.
  await show(home, '/profile?tab=account');
  await home.page.getByLabel('Full Name').fill('Half a na');
  await show(office, '/profile?tab=account');
  await office.page.getByLabel('Full Name').fill(name);
  await during(connection, () => office.page.getByRole('button', { name: 'Save' }).click());
  await expect.poll(() => typed(';me'), { timeout: 20_000 }).toBe(name);
  expect(await home.page.getByLabel('Full Name').inputValue()).toBe('Half a na');
  await home.page.getByLabel('Full Name').fill(name);
});

test.each(CONNECTIONS)('open lists follow, %s', async (connection) => {
  const { page } = home;
  const sees = (text: string) => page.getByText(text, { exact: true }).first().waitFor({ timeout: 20_000 });
  const name = (what: string) => `${what} ${connection.length}`;

  await show(home, '/ai-commands');
  await page.getByRole('heading', { name: 'AI Commands' }).waitFor();
  await during(connection, () =>
    ann.post('/secured/ai/commands', { name: name('Shorter'), command: 'Make it shorter.' }),
  );
  await sees(name('Shorter'));

  await show(home, '/teams/list');
  await page.getByRole('heading', { name: 'Manage your teams' }).waitFor();
  const team = (await ann.post('/secured/teams', { name: name('Support') })).data;
  await sees(name('Support'));
  await during(connection, () => ann.put(`/secured/teams/${team.id}`, { name: name('Help') }));
  await sees(name('Help'));

  await show(home, '/manage-resources');
  await page.getByRole('button', { name: 'Folders', exact: true }).click();
  await during(connection, () => ann.post('/secured/resource-folders', { name: name('Letters') }));
  await sees(name('Letters'));
  await page.keyboard.press('Escape');

  await page.getByRole('button', { name: 'Trash', exact: true }).click();
  const made = (await ann.post('/secured/resources', snippet(`x${connection.length}`))).data;
  await during(connection, () => ann.delete(`/secured/resources/${made.id}`));
  await sees(made.name);
  await page.keyboard.press('Escape');
});

test('two who fill a folder at the same time see what the other one adds', async () => {
  await ann.post('/secured/resource-folders', { name: 'Both' });
  const open = async ({ page }: Desk) => {
    await show({ page } as Desk, '/manage-resources');
    await page.getByRole('button', { name: 'Folders', exact: true }).click();
    await page.getByRole('button', { name: 'Edit: Both' }).click();
    await page.getByText('This folder has no snippets, yet.').waitFor();
  };
  await open(office);
  await open(home);
  const add = ({ page }: Desk, name: string) =>
    page.getByRole('button', { name: `Add to the folder: ${name}`, exact: true }).click();
  await add(office, 'Greeting');
  await add(home, 'Snippet me');
  for (const { page } of [office, home])
    for (const name of ['Greeting', 'Snippet me'])
      await page
        .getByRole('button', { name: `Take out of the folder: ${name}` })
        .waitFor({ timeout: 20_000 });
});

test('a new language and theme reach every window of both computers', async () => {
  const names = ['dashboard', 'quick-access', 'picker', 'replacements', 'ai-command', 'preview', 'dictation'];
  const looks = async ({ program }: Desk) => {
    const pages = await Promise.all(names.map(program.page));
    const look = ({ lang, className }: HTMLElement) => `${lang} ${className}`;
    return new Set(await Promise.all(pages.map((page) => page.locator('html').evaluate(look))));
  };
  for (const { page } of [office, home]) await page.reload();
  await show(office, '/profile');
  await office.page.getByRole('combobox', { name: 'Language' }).click();
  await office.page.getByRole('option', { name: 'Deutsch' }).click();
  await office.page.getByRole('radio', { name: 'light theme selected' }).click();
  for (const desk of [office, home])
    await expect.poll(() => looks(desk), { timeout: 20_000 }).toEqual(new Set(['de light']));
});
