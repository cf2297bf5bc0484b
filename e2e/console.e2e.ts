/** The administrators' console in the built pages, with a real service behind it. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Client } from '#service/testing/client.ts';
import { type Dashboard, startDashboard } from './harness/dashboard.ts';
import { leavePicture } from './harness/picture.ts';
import { seriousFaults } from './harness/seriousFaults.ts';

let dashboard: Dashboard;
let admin: Client;

const picture = (page: Page, name: string) => leavePicture(page, `console-${name}`);

beforeAll(async () => {
  dashboard = await startDashboard();
  const { service } = dashboard;
  admin = await service.signUp('ada');
  const { db } = service.service;
  db.update('accounts', admin.id, { roles: JSON.stringify(['ROLE_USER', 'ROLE_ADMIN']) });
  db.transaction(() => {
    for (let n = 0; n < 60; n += 1) {
      db.insert('accounts', {
        email: `user.${n}@northwind.example`,
        full_name: n % 3 ? `User Number ${n}` : '',
        created_at: new Date(1_700_000_000_000 + n * 1e7).toISOString(),
        roles: '["ROLE_USER"]',
        settings: '{}',
        triggers_state: '{}',
        updated_at: '2026-01-01T00:00:00.000Z',
        is_active: n % 4 ? 1 : 0,
        last_seen_platform: ['windows', 'linux-wayland', 'mac', 'wayland-xwayland'][n % 4]!,
        last_seen_app_version: '1.2.9',
        last_seen_keyboard_layout: '00000409',
      });
    }
  });
});
afterAll(() => dashboard.stop());

/** The stream of events opens a moment after the screen. */
const listening = async (...people: Client[]) => {
  const { events } = dashboard.service.service;
  for (const { id } of people) await expect.poll(() => events.isHeardBy(Number(id))).toBe(true);
};

test('an administrator finds a user by half an address, and suspends and restores the account', async () => {
  const page = await dashboard.open(admin, '/admin-dashboard?tab=1', {
    viewport: { width: 1440, height: 900 },
  });
  await page.getByText('Total users: 61').waitFor();
  await picture(page, 'users');
  await page.getByRole('searchbox').fill('user.42');
  await page.getByText('Results: 1', { exact: true }).waitFor();
  await page.getByRole('button', { name: 'Delete: user.42@northwind.example' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await page.getByText('Results: 0', { exact: true }).waitFor();
  await page.getByRole('tab', { name: 'Deleted Users' }).click();
  await page.getByRole('button', { name: 'Restore: user.42@northwind.example' }).click();
  await picture(page, 'restoring');
  await page.getByRole('button', { name: 'Yes' }).click();
  await page.getByRole('gridcell', { name: 'user.42@northwind.example' }).waitFor({ state: 'detached' });
  // Going back opens the tool of before.
  await page.goBack();
  await page.getByText('Total users: 61').waitFor();
  await page.context().close();
});

test('in a narrow window the title opens the choice, and what names a row stays beside the others', async () => {
  const page = await dashboard.open(admin, '/admin-dashboard?tab=1', {
    viewport: { width: 900, height: 640 },
    theme: 'light',
  });
  const address = page.locator('.MuiDataGrid-cell[data-field=email]').first();
  // The table may still be drawing its rows anew; a click waits for the last of them.
  await address.click();
  const before = await address.boundingBox();
  const version = page.locator('.MuiDataGrid-cell[data-field=lastSeenAppVersion]').first();
  for (let n = 0; n < 10; n += 1) await page.keyboard.press('ArrowRight');
  await picture(page, 'scrolled');
  expect(await address.boundingBox()).toEqual(before);
  for (let n = 0; n < 3; n += 1) await page.keyboard.press('ArrowLeft');
  const cell = await page.locator('.MuiDataGrid-cell:focus').boundingBox();
  expect(cell!.x).toBeGreaterThanOrEqual(before!.x + before!.width - 1);
  await version.waitFor();
  await picture(page, 'narrow');
  await page.getByRole('button', { name: 'Users Management' }).click();
  await picture(page, 'choice');
  await page.getByRole('tab', { name: 'Email Logs' }).click();
  await page.getByRole('heading', { name: 'Email Logs', level: 1 }).waitFor();
  await page.context().close();
});

test('hotkeys are offered, global switches turned, and maintenance is announced to an open program', async () => {
  const user = await dashboard.service.signUp('ben');
  const theirs = await dashboard.open(user, '/manage-resources');
  const page = await dashboard.open(admin, '/admin-dashboard?tab=8', {
    viewport: { width: 1440, height: 900 },
  });
  await page.getByRole('button', { name: 'Create Trigger', exact: true }).click();
  const form = page.getByRole('dialog');
  await form.getByLabel('Name').fill('My key');
  await form.getByRole('button', { name: 'Create Trigger', exact: true }).click();
  await page.getByText('Hotkey is required').waitFor();
  await picture(page, 'new-trigger');
  await form.getByLabel('Hotkey', { exact: true }).fill('CommandOrControl+F12');
  await form.getByRole('button', { name: 'Create Trigger', exact: true }).click();
  await page.getByRole('gridcell', { name: 'My key', exact: true }).waitFor();
  await picture(page, 'triggers');
  await page.getByRole('button', { name: 'Delete: My key' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await page.getByRole('gridcell', { name: 'My key', exact: true }).waitFor({ state: 'detached' });

  await page.getByRole('tab', { name: 'App Settings' }).click();
  await page.getByRole('switch', { name: 'PostHog Enabled' }).click();
  await page.getByText('PostHog analytics disabled successfully.').waitFor();
  await picture(page, 'settings');

  await page.getByRole('tab', { name: 'Maintenance Windows' }).click();
  await page.getByLabel('Optional message').fill('New disks');
  await page.getByRole('button', { name: 'Schedule & notify users' }).click();
  await theirs.getByText('New disks').waitFor();
  await page.getByRole('button', { name: 'Mark done' }).waitFor();
  await picture(page, 'maintenance');
  await page.getByRole('button', { name: 'Force clear for everyone' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await page.getByText('Cancelled 1 scheduled').waitFor();
  await theirs.getByText('New disks').waitFor({ state: 'detached' });
  await page.getByRole('tab', { name: 'Company Credits' }).click();
  await page.getByPlaceholder('Company ID').waitFor();
  await picture(page, 'credits');
  for (const opened of [page, theirs]) await opened.context().close();
});

test('an administrator sees why nothing expands, changes one setting and leaves the rest to the user', async () => {
  const user = await dashboard.service.signUp('cleo');
  const page = await dashboard.open(admin, `/admin-dashboard/users/${user.id}`, {
    viewport: { width: 1440, height: 900 },
  });
  await page.getByText(`#${user.id}`).waitFor();
  await picture(page, 'user');
  // Meanwhile the user changes their mind.
  await user.patch(`/secured/users/${user.id}`, {
    playSound: false,
    triggersState: { aiEnhanceTrigger: false },
  });
  await page.getByRole('combobox', { name: 'Activation Mode' }).click();
  await page.getByRole('option', { name: 'Hotkey' }).click();
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('User edited successfully.').waitFor();
  const { data } = await user.get(`/secured/users/${user.id}`);
  expect(data).toMatchObject({
    playSound: false,
    triggersState: { aiEnhanceTrigger: false, activationMode: 'hotkey' },
  });
  for (const tab of ['Statistics', 'Snippets', 'AI Errors']) {
    await page.getByRole('tab', { name: tab, exact: true }).click();
    await page.waitForTimeout(500);
    await picture(page, `user-${tab}`);
  }
  await page.context().close();
});

test('what is typed into an account outlasts a look at another tab and a new company; who gets the support role hears of tickets', async () => {
  const user = await dashboard.service.signUp('kim');
  const boss = await dashboard.service.signUp('lea');
  await admin.post('/secured/admin/companies', { name: 'Eastwind', company_admin_user_id: boss.id });
  const theirs = await dashboard.open(user, '/manage-resources');
  await theirs.getByRole('button', { name: 'Create Snippet' }).waitFor();
  const page = await dashboard.open(admin, `/admin-dashboard/users/${user.id}`, {
    viewport: { width: 1440, height: 900 },
    timezoneId: 'America/Los_Angeles',
  });
  await page.getByLabel('AI Ban Until').fill('2099-05-31');
  await page.getByRole('switch', { name: 'Hears of new support tickets' }).click();
  await page.getByRole('tab', { name: 'Statistics' }).click();
  await page.getByText('No statistics available').waitFor();
  await page.getByRole('tab', { name: 'User Details' }).click();
  await page.getByRole('button', { name: 'Assign to company' }).click();
  await page.getByRole('option', { name: /Eastwind/ }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Assign to company' }).click();
  await page.getByText(/Eastwind \(#/).waitFor();
  await picture(page, 'user-unsaved');
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('User edited successfully.').waitFor();
  expect((await admin.get(`/secured/admin/users/${user.id}`)).data).toMatchObject({
    openaiBanUntil: '2099-06-01T06:59:59.999Z',
    roles: ['ROLE_USER', 'ROLE_CUSTOMER_SUPPORT'],
  });
  expect(await page.getByLabel('AI Ban Until').inputValue()).toBe('2099-05-31');

  await theirs.getByRole('link', { name: 'Company', exact: true }).waitFor();
  await listening(user);
  await boss.post('/secured/tickets', { title: 'No paste', message: '', type: 'issue' });
  await theirs.getByText('New support ticket: No paste').waitFor();
  for (const opened of [page, theirs]) await opened.context().close();
});

test('who leaves an account with unsaved changes is asked, whichever way they go', async () => {
  const user = await dashboard.service.signUp('noa');
  const page = await dashboard.open(admin, `/admin-dashboard/users/${user.id}`);
  const name = page.getByLabel('Full Name');
  const question = page.getByRole('dialog', { name: 'Unsaved changes' });
  await name.fill('Noa One');
  await page.getByRole('link', { name: 'My Snippets' }).click();
  await question.waitFor();
  await picture(page, 'user-leaving');
  await page.keyboard.press('Escape');
  await question.waitFor({ state: 'hidden' });
  expect(await name.inputValue()).toBe('Noa One');

  await page.getByRole('button', { name: 'Back to Users List' }).click();
  await question.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Total users:').waitFor();
  const storedName = async () => (await admin.get(`/secured/admin/users/${user.id}`)).data.fullName;
  expect(await storedName()).toBe('Noa One');

  await page.evaluate((id) => window.location.assign(`#/admin-dashboard/users/${id}`), user.id);
  await name.fill('Noa Two');
  await page.getByRole('link', { name: 'My Snippets' }).click();
  await question.getByRole('button', { name: 'Discard' }).click();
  await page.getByRole('button', { name: 'Create Snippet' }).waitFor();
  expect(await storedName()).toBe('Noa One');
  await page.context().close();
});

test('a company is made with its administrator, changed, and takes in another user', async () => {
  const boss = await dashboard.service.signUp('dana');
  const page = await dashboard.open(admin, '/admin-dashboard?tab=7', {
    viewport: { width: 1440, height: 900 },
  });
  await page.getByRole('button', { name: 'Create Company' }).click();
  const form = page.getByRole('dialog');
  const fields = {
    'Company name': 'Northwind',
    'Company industry': 'Trade',
    'Company address': 'Harbour 1',
    'Company email': 'office@northwind.example',
    'Company website URL': 'northwind.example',
    'Company description': 'Ships things',
  };
  for (const [name, value] of Object.entries(fields)) await form.getByLabel(name).fill(value);
  await form.getByRole('textbox', { name: 'Company Phone Number' }).pressSequentially('+49301234567');
  await form.getByRole('combobox', { name: 'Select Company Admin User' }).fill('dana');
  await page.getByRole('option', { name: boss.email }).click();
  await picture(page, 'new-company');
  await form.getByRole('button', { name: 'Add Company' }).click();
  await page.getByRole('gridcell', { name: 'Northwind', exact: true }).waitFor();
  await page.getByRole('button', { name: 'Edit Company: Northwind' }).click();
  await expect
    .poll(() => form.getByRole('combobox', { name: 'Select Company Admin User' }).inputValue())
    .toContain(boss.email);
  await form.getByLabel('Company industry').fill('Shipping');
  await form.getByRole('button', { name: 'Edit Company', exact: true }).click();
  await page.getByRole('gridcell', { name: 'Shipping' }).waitFor();
  await picture(page, 'companies');

  const member = await dashboard.service.signUp('emil');
  await page.evaluate((id) => window.location.assign(`#/admin-dashboard/users/${id}`), member.id);
  await page.getByRole('button', { name: 'Assign to company' }).click();
  await page.getByRole('option', { name: /Northwind/ }).click();
  await picture(page, 'assign');
  await page.getByRole('dialog').getByRole('button', { name: 'Assign to company' }).click();
  await page.getByText(/Northwind \(#/).waitFor();
  await page.context().close();
});

const SCREENS: [path: string, shows: string, press?: string][] = [
  ['?tab=1', '@northwind.example'],
  ['?tab=1', 'Add User', 'Create User'],
  ['?tab=5', 'Creation Date'],
  ['?tab=7', 'Industry'],
  ['?tab=7', 'Add Company', 'Create Company'],
  ['?tab=8', 'CommandOrControl+F8'],
  ['?tab=12', 'Speech Credits'],
  ['?tab=15', 'Whisper Enabled'],
  ['?tab=18', 'Recent windows'],
  ['/users/ME', 'Back to Users List'],
  ['/users/ME', 'personal snippets', 'Snippets'],
];

test.each(['dark', 'light'] as const)('nothing keeps people out, in the %s theme', async (theme) => {
  const page = await dashboard.open(admin, '/admin-dashboard', {
    viewport: { width: 900, height: 640 },
    theme,
  });
  const faults: string[] = [];
  for (const [path, shows, press] of SCREENS) {
    const to = `#/admin-dashboard${path.replace('ME', String(admin.id))}`;
    await page.evaluate((address) => window.location.assign(address), to);
    if (press) await page.getByRole(path.includes('users') ? 'tab' : 'button', { name: press }).click();
    await page.getByText(shows).first().waitFor();
    await page.mouse.move(0, 0);
    faults.push(...(await seriousFaults(page)).map((fault) => `${path} ${press ?? ''}: ${fault}`));
    await picture(page, `${path.replace(/\W/g, '')}${press ?? ''}-${theme}`);
    if (press) await page.keyboard.press('Escape');
  }
  await page.context().close();
  expect(faults).toEqual([]);
});

test.each([
  ['suspended', ''],
  ['deleted for good', '?force=true'],
])('who is %s is led out of the open program, and nobody else is', async (_, query) => {
  const [fay, gus] = [
    await dashboard.service.signUp(`fay${query.length}`),
    await dashboard.service.signUp(`gus${query.length}`),
  ];
  const theirs = await dashboard.open(fay, '/manage-resources');
  const other = await dashboard.open(gus, '/manage-resources');
  for (const page of [theirs, other]) await page.getByRole('button', { name: 'Create Snippet' }).waitFor();
  await listening(fay, gus);
  await admin.delete(`/secured/admin/users/${fay.id}${query}`);
  // The harness signs in anew at each load of the page, so the way ends there.
  await theirs.getByRole('button', { name: 'Create Snippet' }).waitFor({ state: 'detached', timeout: 5000 });
  await other.getByRole('button', { name: 'Create Snippet' }).waitFor();
  for (const page of [theirs, other]) await page.context().close();
});

test('who comes into a company, or gets one to run, sees it in the open program; nobody else does', async () => {
  const people = [];
  for (const name of ['hal', 'ida', 'jon']) people.push(await dashboard.service.signUp(name));
  const [hal, ida] = people as [Client, Client];
  const pages: Page[] = [];
  for (const person of people) {
    const page = await dashboard.open(person, '/manage-resources');
    await page.getByRole('button', { name: 'Create Snippet' }).waitFor();
    pages.push(page);
  }
  const company = (page: Page) => page.getByRole('link', { name: 'Company', exact: true });
  await listening(...people);
  const { id } = (
    await admin.post('/secured/admin/companies', {
      name: 'Southwind',
      company_admin_user_id: hal.id,
      industry: 'Trade',
      address: 'Harbour 2',
      phoneNumber: '+49301234567',
      email: 'office@southwind.example',
      website_url: 'southwind.example',
      description: 'Ships things',
    })
  ).data;
  await company(pages[0]!).waitFor({ timeout: 5000 });
  expect(await company(pages[1]!).count()).toBe(0);
  await admin.post(`/secured/admin/users/${ida.id}/company`, { companyId: id });
  await company(pages[1]!).waitFor({ timeout: 5000 });
  await picture(pages[1]!, 'joined');
  expect(await company(pages[2]!).count()).toBe(0);
  for (const page of pages) await page.context().close();
});
