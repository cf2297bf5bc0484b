/** What one writes, the others type: two people on two computers, with one service between them. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Client } from '#service/testing/client.ts';
import { startTestService, type TestService } from '#service/testing/startTestService.ts';
import { pause } from '#shared/pause.ts';
import { type Display, startDisplay } from '../harness/display.ts';
import { closeDashboard, signIn, waitForExpansion, writeSnippet } from '../harness/newcomer.ts';
import { type Program, startProgram } from '../harness/program.ts';
import { openEditor, openTerminal, type Target } from '../harness/targets.ts';
import { typeText } from '../harness/typist.ts';

/** What a colleague has changed is there by then, typing included, on a busy computer too. */
const SOON_MS = 5000;

interface Desk {
  client: Client;
  display: Display;
  program: Program;
  page: Page;
  terminal: Target;
}

let service: TestService;
let ann: Desk;
let bob: Desk;

const sitDown = async (name: string): Promise<Desk> => {
  const client = await service.signUp(name);
  // The user is no newcomer any more, whom the tutorial would greet.
  await client.patch(`/secured/users/${client.id}`, {
    resourcesTutorial: true,
    tutorialDone: true,
    hotkey: 'CommandOrControl+Shift+E',
  });
  const display = await startDisplay();
  const program = await startProgram({ display, env: { ZQ_API_SERVER: service.pagesUrl } });
  const page = await program.page('dashboard');
  await signIn(page, client.email);
  // By itself, for somebody who knows the program.
  await waitForExpansion(page);
  return { client, display, program, page, terminal: await openTerminal(display) };
};

beforeAll(async () => {
  service = await startTestService();
  // One after the other: a start is the hardest work of all.
  ann = await sitDown('ann');
  bob = await sitDown('bob');
}, 300_000);
afterAll(async () => {
  for (const desk of [ann, bob]) {
    await desk?.program.stop();
    await desk?.terminal.stop();
    await desk?.display.stop();
  }
  await service?.stop();
});

const typed = async ({ terminal, display }: Desk, trigger: string) => {
  await terminal.focus();
  await typeText(display, trigger, 300);
  await pause(400);
  return terminal.text();
};
/** Types until the text comes, and answers how long after the call that was. */
const comesWithin = async (desk: Desk, trigger: string, text: string) => {
  const from = performance.now();
  await expect.poll(() => typed(desk, trigger), { timeout: 20_000, interval: 50 }).toBe(text);
  return performance.now() - from;
};
/** Quick access, pinned with this snippet on its list. Answers how to insert that, and what the window says then. */
const keepListed = async ({ program, terminal, display }: Desk, name: string) => {
  await terminal.focus();
  await display.tool('xdotool', 'key', 'alt+c');
  const page = await program.pageWithKeyboard('quick-access');
  await page.getByRole('button', { name: 'Keep window open' }).click();
  await page.getByRole('combobox').fill(name);
  await page.getByRole('option', { name }).waitFor();
  return {
    async insert() {
      await terminal.focus();
      const title = ['--onlyvisible', '--name', 'Quick Access$'];
      await display.tool('xdotool', 'search', ...title, 'windowactivate', '--sync');
      await display.tool('xdotool', 'key', 'Return');
      await pause(1500);
      return [await page.getByRole('status').allInnerTexts(), await terminal.text()];
    },
    async close() {
      await page.getByRole('button', { name: 'Keep window open' }).click();
      await page.getByRole('button', { name: /Close/ }).click();
    },
  };
};
const sayYes = (page: Page) => page.getByRole('button', { name: 'Yes', exact: true }).click();

test('a colleague is invited, types the team’s snippet, its newer text, and nothing once they have left', async () => {
  await ann.page.getByRole('link', { name: 'My Teams' }).click();
  await ann.page.getByRole('button', { name: 'Create Your First Team' }).click();
  await ann.page.getByRole('textbox', { name: 'Team name' }).fill('Support');
  await ann.page.keyboard.press('Enter');
  await ann.page.getByRole('button', { name: 'Add New Member' }).click();
  await ann.page.getByRole('textbox', { name: "Type in member's email" }).fill(bob.client.email);
  await ann.page.keyboard.press('Enter');
  await ann.page.getByText('(Pending)').waitFor();
  await ann.page.getByRole('button', { name: 'Back to Teams' }).click();
  await ann.page.getByRole('tab', { name: 'My Teams Snippets' }).click();
  await writeSnippet(ann.page, 'late', 'Delivery is late', 'It is on its way.');
  await comesWithin(ann, ';late', 'It is on its way.');

  await bob.page.getByRole('button', { name: 'Invitations Area' }).click();
  expect(await typed(bob, ';late')).toBe(';late');
  await bob.page.getByRole('button', { name: 'Accept' }).click();
  await sayYes(bob.page);
  const joined = await comesWithin(bob, ';late', 'It is on its way.');

  // From here on there is no window, and the page behind it shows none of the usual frame.
  await bob.page.evaluate(() => window.location.assign('#/notices-and-acknowledgements'));
  await bob.page.getByRole('table').waitFor();
  await closeDashboard(bob.display, bob.page);

  const list = await keepListed(bob, 'Delivery is late');
  const [row] = (await ann.client.get('/secured/resources?selfTeams=true')).data;
  await ann.client.put(`/secured/resources/${row.id}`, {
    ...row,
    value: '<p>It has arrived.</p>',
    expectedUpdatedAt: row.updatedAt,
  });
  const changed = await comesWithin(bob, ';late', 'It has arrived.');
  expect(await list.insert()).toEqual([[], 'It has arrived.']);

  await bob.client.post(`/secured/exit-team/${row.teamId}`);
  const left = await comesWithin(bob, ';late', ';late');
  expect(await list.insert()).toEqual([[expect.stringContaining('no longer exists'), expect.anything()], '']);
  await list.close();
  console.info(`joined ${joined} ms, changed ${changed} ms, left ${left} ms`);
  expect(Math.max(joined, changed, left)).toBeLessThan(SOON_MS);

  // A hotkey is answered by the page; it counts once a second.
  const fireBy = (activationMode: string) =>
    bob.client.patch(`/secured/users/${bob.client.id}`, { triggersState: { activationMode } });
  await fireBy('hotkey');
  const editor = await openEditor(bob.display);
  const call = async () => {
    await editor.focus();
    await typeText(bob.display, 'hello', 300);
    await bob.display.tool('xdotool', 'key', 'ctrl+shift+e');
    await pause(600);
    return editor.text();
  };
  await expect.poll(call, { timeout: 20_000, interval: 1000 }).toContain('Thank you for your message');
  await editor.stop();
  await fireBy('inline');
}, 120_000);

test('a company’s people are invited, chosen for a team, and type what it writes until they leave', async () => {
  const { db } = service.service;
  const now = new Date().toISOString();
  const times = { created_at: now, updated_at: now };
  const companyId = db.insert('companies', {
    name: 'Globex',
    company_admin_user_id: ann.client.id,
    ...times,
  });
  db.update('accounts', ann.client.id, {
    company_id: companyId,
    roles: JSON.stringify(['ROLE_USER', 'ROLE_COMPANY_ADMIN']),
  });
  await ann.page.reload();
  await ann.page.getByRole('link', { name: 'Company' }).click();
  await ann.page.getByRole('tab', { name: 'Users Management' }).click();
  await ann.page.getByRole('radio', { name: 'Invitations' }).click();
  await ann.page.getByRole('button', { name: 'Create Invitation' }).click();
  await ann.page.getByRole('dialog').getByRole('textbox', { name: 'Email' }).fill(bob.client.email);
  await ann.page.keyboard.press('Enter');
  await ann.page.getByRole('gridcell', { name: bob.client.email, exact: true }).waitFor();

  await bob.page.evaluate(() => window.location.assign('#/manage-resources'));
  await bob.page.getByRole('button', { name: 'Invitations Area' }).click();
  await bob.page.getByRole('button', { name: 'Accept' }).click();
  await sayYes(bob.page);
  await bob.page.getByRole('link', { name: 'Company' }).waitFor();

  await ann.page.getByRole('tab', { name: 'Teams' }).click();
  await ann.page.getByRole('button', { name: 'Create Your First Company Team' }).click();
  await ann.page.getByRole('textbox', { name: 'Team name' }).fill('Desk');
  await ann.page.keyboard.press('Enter');
  await ann.page.getByRole('button', { name: 'Add New Member' }).click();
  await ann.page.getByRole('combobox', { name: 'Select user' }).click();
  await ann.page.getByRole('option', { name: bob.client.email }).click();
  await ann.page.getByRole('button', { name: 'Add Member' }).click();
  await ann.page.getByText('(Pending)').waitFor();
  await ann.page.getByRole('tab', { name: 'Snippets' }).click();
  await writeSnippet(ann.page, 'refund', 'Refund', 'Your money is on its way.');

  await bob.page.getByRole('button', { name: 'Invitations Area' }).click();
  await bob.page.getByRole('button', { name: 'Accept' }).click();
  await sayYes(bob.page);
  const joined = await comesWithin(bob, ';refund', 'Your money is on its way.');

  await bob.page.getByRole('link', { name: 'Company' }).click();
  await bob.page.getByRole('button', { name: 'Leave Company' }).click();
  await sayYes(bob.page);
  const left = await comesWithin(bob, ';refund', ';refund');
  await bob.page.getByRole('link', { name: 'Company' }).waitFor({ state: 'detached' });
  console.info(`joined ${joined} ms, left ${left} ms`);
  expect(Math.max(joined, left)).toBeLessThan(SOON_MS);
}, 120_000);

test('where no panel shows the program its window minimises when it is closed, and stays away', async () => {
  const { display, terminal } = ann;
  const dashboards = ['search', '--onlyvisible', '--name', '^Tandrivel Raradi$'];
  const isOpen = async () => (await display.tool('xdotool', ...dashboards).catch(() => '')) !== '';
  const window = (await display.tool('xdotool', ...dashboards)).trim();
  for (let time = 0; time < 6; time += 1) {
    await display.tool('xdotool', 'windowactivate', '--sync', window);
    await pause(200);
    await display.tool('xdotool', 'key', 'alt+F4');
    await expect.poll(isOpen).toBe(false);
    // The browser would bring it back at once; only later may anybody else.
    await pause(400);
    expect(await isOpen()).toBe(false);
  }
  await terminal.focus();
});
