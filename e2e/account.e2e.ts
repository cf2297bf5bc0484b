/** The road of an account: created, signed in, expansion on, restarted, signed out; and a service that goes away. */
import { mkdtempSync, readdirSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningService, startService } from '#service/startService.ts';
import { Client } from '#service/testing/client.ts';
import type { WindowBridge } from '#shared/windowBridge.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { createAccount, fillSnippetForm, PASSWORD, saveSnippet } from './harness/newcomer.ts';
import { type Program, startProgram } from './harness/program.ts';
import { removeFolder } from './harness/removeFolder.ts';
import { openEditor } from './harness/targets.ts';

declare const tandrivel: WindowBridge;

const EMAIL = 'ada.lovelace@example.org';
const ADMIN = 'root@example.org';

let display: Display;
let folder: string;
let service: RunningService;
let program: Program;
let page: Page;

const serve = async (port?: number) => {
  service = await startService({
    dataDir: join(folder, 'service'),
    port,
    pageSecret: 'kept',
    log: () => {},
    accounts: [{ email: ADMIN, password: PASSWORD, fullName: 'Root', roles: ['ROLE_ADMIN'] }],
  });
};
const start = async () => {
  program = await startProgram({
    display,
    userDataDir: join(folder, 'program'),
    env: { ZQ_API_SERVER: service.pagesUrl, ZQ_TEST_MODE: '' },
  });
  page = await program.page('dashboard');
};
// Also while a form covers the header.
const includeHidden = true;
const expansion = () => page.getByRole('switch', { name: 'Activate Tandrivel Raradi', includeHidden });
const triggers = () =>
  page.evaluate(async () => (await tandrivel.api.invoke('readMatcherDiagnostics')).indexSize);
const liveUpdates = () => page.getByRole('status', { name: /^Live updates/, includeHidden });

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'account-'));
  display = await startDisplay();
  await serve();
  await start();
});
afterAll(async () => {
  await program?.stop();
  await service?.stop();
  await display?.stop();
  removeFolder(folder);
});

test('a new account is signed in at once, and its first snippet expands', async () => {
  await createAccount(page, EMAIL, 'Ada Lovelace');
  await expansion().waitFor();
  expect(await expansion().isChecked()).toBe(false);
  await expansion().click();
  await expect.poll(() => expansion().isChecked()).toBe(true);

  // The first sync brings the starter snippets.
  await expect.poll(triggers, { timeout: 10_000 }).toBeGreaterThan(0);
  const editor = await openEditor(display);
  await editor.focus();
  await display.tool('xdotool', 'type', '--delay', '60', ';hello');
  // To read the text the editor is told to save it, and keys that come before the snippet keep it away.
  await expect.poll(program.log, { timeout: 20_000 }).toContain('] expanded ');
  await expect.poll(editor.text, { timeout: 10_000 }).toMatch(/^Hello! Thank you/);
  await editor.stop();
});

test('after a restart the user is still signed in, and expansion still on', async () => {
  await program.stop();
  await start();
  await expansion().waitFor();
  await expect.poll(() => expansion().isChecked()).toBe(true);
});

test('the service goes away and comes back: the header says so, and nothing is missed or lost', async () => {
  await expect.poll(() => liveUpdates().getAttribute('aria-label')).toBe('Live updates: Connected');
  await fillSnippetForm(page, ';letter', 'Letter', 'Half a letter');
  const { port } = service;
  await service.stop();
  // It has said that it goes down: the window looks for it again after 3 to 13 seconds.
  await expect
    .poll(() => liveUpdates().getAttribute('aria-label'), { timeout: 20_000 })
    .toMatch(/Reconnecting/);
  expect(await expansion().isChecked()).toBe(true);
  await page.keyboard.press('Control+Enter');
  await page.getByText(/^Not saved, your text is still here\./).waitFor();

  await serve(port);
  const elsewhere = await new Client(service.pagesUrl).signIn(EMAIL, PASSWORD);
  await elsewhere.post('/secured/resources', {
    name: 'Elsewhere',
    key: 'elsewhere',
    value: 'Written elsewhere',
    type: 'text',
  });
  await expect.poll(() => liveUpdates().getAttribute('aria-label'), { timeout: 20_000 }).toMatch(/Connected/);
  const cached = () => page.evaluate(() => tandrivel.api.invoke('getCachedResourceByKey', 'elsewhere'));
  await expect.poll(cached, { timeout: 5000 }).toMatchObject({ value: 'Written elsewhere' });

  await saveSnippet(page);
  await page.getByRole('row', { name: /Half a letter/ }).waitFor();
});

test('after the sign-out nothing of the account is left', async () => {
  await page.getByRole('button', { name: /Ada Lovelace/ }).click();
  await page.getByRole('menuitem', { name: 'Logout' }).click();
  await page.getByRole('heading', { name: 'Login' }).waitFor({ timeout: 20_000 });
  const kept = await page.evaluate(() => ({ ...localStorage }));
  expect(Object.keys(kept)).toEqual(
    expect.arrayContaining(['hasSignedInBefore', 'theme', 'zqSwitchByAccount']),
  );
  const session = ['id', 'email', 'fullName', 'roles', 'accessToken', 'refresh_token', 'ZQactive'];
  expect(session.filter((key) => key in kept)).toEqual([]);
  expect(JSON.stringify(kept)).not.toMatch(/example\.org|Lovelace|Written elsewhere/);
  const files = readdirSync(program.userDataDir, { withFileTypes: true }).filter((entry) => entry.isFile());
  const holds = (text: string) =>
    files
      .map(({ name }) => name)
      .filter((name) => readFileSync(join(program.userDataDir, name)).includes(text));
  expect([...holds('Written elsewhere'), ...holds(EMAIL)]).toEqual([]);
  expect(files.map(({ name }) => name)).toContain('resources.sqlite');
  expect(await triggers()).toBe(0);
});

test('signed in again, the account finds its switch as it was', async () => {
  await page.getByLabel('Email').fill(EMAIL);
  await page.getByLabel('Password', { exact: true }).fill(PASSWORD);
  await page.keyboard.press('Enter');
  await expansion().waitFor();
  await expect.poll(() => expansion().isChecked()).toBe(true);
});

test('administrators move the user into a company, and delete the account for good: the program follows', async () => {
  const admin = await new Client(service.pagesUrl).signIn(ADMIN, PASSWORD);
  const { id } = await new Client(service.pagesUrl).signIn(EMAIL, PASSWORD);
  const { data: company } = await admin.post('/secured/admin/companies', {
    name: 'Northwind',
    industry: 'Trade',
    address: 'Harbour 1',
    phoneNumber: '+49301234567',
    email: 'office@example.org',
    website_url: 'example.org',
    description: 'Ships things',
    company_admin_user_id: admin.id,
  });
  await expect.poll(() => liveUpdates().getAttribute('aria-label')).toBe('Live updates: Connected');
  await expect.poll(triggers).toBeGreaterThan(0);
  await admin.post(`/secured/admin/users/${id}/company`, { companyId: company.id });
  await page.getByRole('link', { name: 'Company', exact: true }).waitFor({ timeout: 5000 });

  await admin.delete(`/secured/admin/users/${id}?force=true`);
  await page.getByRole('heading', { name: 'Login' }).waitFor({ timeout: 10_000 });
  await expect.poll(triggers).toBe(0);
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain(EMAIL);
});
