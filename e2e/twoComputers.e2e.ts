/** One account on two computers: what is changed on one of them is never taken back by the other's old copy. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Client, snippet } from '#service/testing/client.ts';
import { pressButton, startMailServer } from '#service/testing/mailServer.ts';
import { type Dashboard, startDashboard } from './harness/dashboard.ts';
import { leavePicture } from './harness/picture.ts';

let box: Awaited<ReturnType<typeof startMailServer>>;
let dashboard: Dashboard;
let ada: Client;
let one: Page;
let other: Page;

beforeAll(async () => {
  box = await startMailServer();
  dashboard = await startDashboard({ outside: { mail: { ...box.settings, sendKey: 'open sesame' } } });
  const { service } = dashboard;
  ada = await service.signUp('ada');
  await pressButton((await box.next(ada.email)).link);
  await ada.patch(`/secured/users/${ada.id}`, {
    resourcesTutorial: true,
    tutorialDone: true,
    emailSubscribe: true,
  });
  service.service.db.update('accounts', ada.id, { roles: JSON.stringify(['ROLE_USER', 'ROLE_ADMIN']) });
  const company = { name: 'Globex', industry: 'Ships', address: 'Old Street', phoneNumber: '+49401234567' };
  const more = { email: 'office@globex.example', website_url: 'globex.example', description: 'Freight' };
  await ada.post('/secured/admin/companies', { ...company, ...more, company_admin_user_id: ada.id });
  one = await dashboard.open(ada, '/triggers');
  // With a sign-in of its own.
  other = await dashboard.open(await service.signIn(ada.email), '/triggers');
});
afterAll(async () => {
  await dashboard?.stop();
  await box?.stop();
});

const goTo = (path: string) =>
  Promise.all([one, other].map((page) => page.evaluate((to) => window.location.assign(`#${to}`), path)));
const account = async () => (await ada.get(`/secured/users/${ada.id}`)).data;
const dialog = (page: Page) => page.getByRole('dialog').last();
const press = (page: Page, name: string) => dialog(page).getByRole('button', { name, exact: true }).click();
const sayYes = (page: Page) => page.getByRole('button', { name: 'Yes', exact: true }).click();
const leave = (page: Page) => page.keyboard.press('Escape');

/** While the first one has no network. */
const unheard = async (change: () => Promise<unknown>) => {
  await one.context().setOffline(true);
  await change();
  await one.context().setOffline(false);
};

test('switches keep what the other computer has switched, also when one of them was away', async () => {
  await goTo('/triggers');
  await other.getByRole('switch', { name: 'Toggle AI Enhance' }).click();
  await expect.poll(async () => (await account()).triggersState.aiEnhanceTrigger).toBe(false);
  await one.getByRole('radio', { name: 'After space' }).click();
  await expect.poll(async () => (await account()).triggersState.inlineExpansionStyle).toBe('delimiter');
  expect((await account()).triggersState.aiEnhanceTrigger).toBe(false);

  await one.context().setOffline(true);
  await one.getByRole('switch', { name: 'Tandrivel Zazazo' }).click();
  await other.getByRole('switch', { name: /^Tandrivel Suggest/ }).click();
  await expect.poll(async () => (await account()).triggersState.suggestFlags).toEqual({ suggestions: false });
  await one.context().setOffline(false);
  await one.reload();
  await expect
    .poll(async () => (await account()).triggersState.suggestFlags)
    .toEqual({ suggestions: false, recall: false });
}, 60_000);

test('a folder gets what both put there, and the change of a name leaves a snippet in it', async () => {
  const { id } = (await ada.post('/secured/resource-folders', { name: 'Shared' })).data;
  for (const key of ['one', 'two', 'three']) await ada.post('/secured/resources', snippet(key));
  const held = async () =>
    (await ada.get(`/secured/resources?folderId=${id}`)).data
      .map(({ key }: { key: string }) => key)
      .toSorted();
  await goTo('/manage-resources');
  for (const page of [one, other]) {
    await page.getByRole('button', { name: 'Folders', exact: true }).click();
    await page.getByRole('button', { name: 'Edit: Shared' }).click();
    await page.getByText('This folder has no snippets, yet.').waitFor();
  }
  await one.getByRole('button', { name: 'Add to the folder: Snippet one' }).click();
  await expect.poll(held).toEqual(['one']);
  await other.getByRole('button', { name: 'Add to the folder: Snippet two' }).click();
  await expect.poll(held).toEqual(['one', 'two']);
  await one.keyboard.press('Escape');

  await one.getByText('Snippet three').click();
  await one.getByRole('textbox', { name: /^Name/ }).fill('Third');
  await unheard(async () => {
    await other.getByRole('button', { name: 'Add to the folder: Snippet three' }).click();
    await expect.poll(held).toEqual(['one', 'three', 'two']);
  });
  await press(one, 'Save');
  await one.getByText('Third').first().waitFor();
  expect(await held()).toEqual(['one', 'three', 'two']);
  await leave(other);
}, 60_000);

test('details of a company keep what the other computer has written', async () => {
  await goTo('/company/details');
  await one.getByLabel('Company description').fill('Freight and more');
  await other.getByLabel('Company address').fill('New Street');
  const stored = async () => (await ada.get(`/secured/admin/companies/${(await account()).companyId}`)).data;
  await unheard(async () => {
    await other.getByRole('button', { name: 'Save Company Details' }).click();
    await expect.poll(async () => (await stored()).address).toBe('New Street');
  });
  await one.getByRole('button', { name: 'Save Company Details' }).click();
  await one.getByText('Your company details have been updated.').waitFor();
  await expect.poll(async () => (await stored()).description).toBe('Freight and more');
  expect((await stored()).address).toBe('New Street');
}, 60_000);

test('an AI command keeps the newer prompt, and two commands never get one key', async () => {
  const { id } = (await ada.post('/secured/ai/commands', { name: 'Short', command: 'Shorten' })).data;
  const stored = async () => (await ada.get(`/secured/ai/commands/${id}`)).data;
  await goTo('/ai-commands');
  for (const page of [one, other]) await page.getByRole('button', { name: /^Edit/ }).click();
  await dialog(one).getByLabel('Name').fill('Shorter');
  await dialog(other).getByLabel('Command (Prompt)').fill('Shorten it well');
  await unheard(async () => {
    await press(other, 'Save');
    await expect.poll(async () => (await stored()).command).toBe('Shorten it well');
  });
  await press(one, 'Save');
  await expect.poll(stored).toMatchObject({ name: 'Shorter', command: 'Shorten it well' });

  for (const page of [one, other]) {
    await dialog(page).waitFor({ state: 'detached' });
    await page.getByRole('button', { name: /^Edit/ }).click();
    await dialog(page)
      .getByLabel('Command (Prompt)')
      .fill(page === one ? 'Mine' : 'Theirs');
  }
  await press(other, 'Save');
  await dialog(other).waitFor({ state: 'detached' });
  await press(one, 'Save');
  await dialog(one).getByRole('alert').getByText('Theirs', { exact: true }).waitFor();
  // The form says it all, and no message lies above it.
  const message = one.getByText('This was changed somewhere else in the meantime.');
  await message.waitFor({ state: 'detached', timeout: 1500 });
  await leavePicture(one, 'newer-command');
  expect(await dialog(one).getByLabel('Command (Prompt)').inputValue()).toBe('Mine');
  await press(one, 'Save');
  await expect.poll(async () => (await stored()).command).toBe('Mine');
  await dialog(one).waitFor({ state: 'detached' });

  for (const page of [one, other]) {
    await page.getByRole('button', { name: 'Create Command' }).click();
    const form = dialog(page);
    await form.getByLabel('Name').fill('New');
    await form.getByLabel('Command (Prompt)').fill('Do it');
    await form.getByRole('combobox', { name: /choose a key/ }).fill('Q');
    await page.keyboard.press('Tab');
  }
  await press(one, 'Create');
  await dialog(one).waitFor({ state: 'detached' });
  await press(other, 'Create');
  await other.getByText('Another of your commands has this key already.').waitFor();
  await leavePicture(other, 'taken-key');
  await leave(other);
  await press(other, 'Discard');
}, 90_000);

test('what was made although its answer got lost is made once, and keeps what the other computer wrote', async () => {
  /** The service has it by then. */
  const cutOff = async (path: string) => {
    await one.route(`**${path}`, async (route) => {
      if (route.request().method() === 'POST') await route.fetch();
      await route.abort();
    });
    await press(one, 'Create');
    await one.getByRole('alert').first().waitFor();
    await one.unroute(`**${path}`);
  };
  const found = async (path: string) => (await ada.get(path)).data;

  await goTo('/manage-resources');
  await one.getByRole('button', { name: 'Create Snippet' }).click();
  await dialog(one)
    .getByRole('textbox', { name: /^Abbreviation/ })
    .fill('cut');
  await dialog(one).getByRole('textbox', { name: /^Name/ }).fill('Cut off');
  await one.keyboard.press('Enter');
  await one.keyboard.type('mine');
  await cutOff('/secured/resources');
  const [{ id }] = await found('/secured/resources?q=Cut off');
  await ada.put(`/secured/resources/${id}`, { value: '<p>theirs</p>' });
  await ada.delete(`/secured/resources/${id}`);
  await dialog(one).getByRole('textbox', { name: /^Name/ }).fill('Cut off no more');
  await press(one, 'Create');
  await dialog(one).waitFor({ state: 'detached' });
  expect(await found('/secured/resources?q=Cut off')).toMatchObject([
    { id, name: 'Cut off no more', value: '<p>theirs</p>' },
  ]);

  await goTo('/ai-commands');
  await one.getByRole('button', { name: 'Create Command' }).click();
  await dialog(one).getByLabel('Name').fill('Cut');
  await dialog(one).getByLabel('Command (Prompt)').fill('Cut it');
  await cutOff('/secured/ai/commands');
  await dialog(one).getByLabel('Command (Prompt)').fill('Cut it short');
  await press(one, 'Create');
  await dialog(one).waitFor({ state: 'detached' });
  expect(await found('/secured/ai/commands?q=Cut')).toMatchObject([{ name: 'Cut', command: 'Cut it short' }]);
}, 60_000);

test('the snippet and the preview hotkey never become the same', async () => {
  await goTo('/triggers');
  await one.getByRole('button', { name: 'Change Execute Snippet' }).click();
  await other.getByRole('button', { name: 'Change Preview Snippet' }).click();
  for (const page of [one, other]) await dialog(page).getByRole('radio', { name: /F7/ }).click();
  await unheard(() => press(other, 'Save').then(() => dialog(other).waitFor({ state: 'detached' })));
  await press(one, 'Save');
  await expect.poll(async () => (await account()).previewHotkey).toBe('CommandOrControl+F7');
  await leavePicture(one, 'same-hotkey');
  expect((await account()).hotkey).toBe('CommandOrControl+F8');
  await leave(one);
}, 60_000);

test('a mail and an example that were changed meanwhile are neither sent nor accepted unread', async () => {
  await ada.post('/secured/emails', { name: 'News', value: '<p>Old news</p>' });
  await goTo('/admin-dashboard?tab=6');
  for (const page of [one, other]) await page.getByRole('button', { name: 'Review: News' }).click();
  await dialog(other).locator('.ProseMirror').fill('Fresh news');
  await unheard(() => press(other, 'Edit').then(() => dialog(other).waitFor({ state: 'detached' })));
  await dialog(one).getByLabel('Secret key').fill('open sesame');
  await press(one, 'Send Email');
  await sayYes(one);
  await one.getByText('This was changed somewhere else in the meantime.').waitFor();
  expect(box.mails).toEqual([]);

  const example = { name: 'Thanks', type: 'text', value: '<p>Thanks</p>', tag: ['mail'], categoryId: 1 };
  const { id } = (await ada.post('/secured/resource-examples', example)).data;
  await goTo('/admin-dashboard?tab=4');
  await one.getByRole('listitem', { name: 'Thanks' }).getByRole('button', { name: 'Review' }).click();
  await dialog(one).locator('.ProseMirror').waitFor();
  await unheard(() => ada.patch(`/secured/resource-examples/${id}`, { value: '<p>Buy this</p>' }));
  await press(one, 'Approve');
  await sayYes(one);
  await dialog(one).getByRole('alert').getByText('Buy this').waitFor();
  await leavePicture(one, 'newer-example');
  expect(
    (await ada.get('/secured/resource-examples?page=1&q=Thanks')).data.filter(
      (row: { id: number }) => row.id === id,
    ),
  ).toEqual([]);
  await press(one, 'Approve');
  await sayYes(one);
  const accepted = async () =>
    (await ada.get('/secured/resource-examples?page=1&q=Thanks')).data.find(
      (row: { id: number }) => row.id === id,
    )?.value;
  await expect.poll(accepted).toContain('Thanks');
}, 90_000);

test('an old "Edit Company" leaves the new administrator', async () => {
  const bob = await dashboard.service.signUp('bob');
  const { companyId } = await account();
  await goTo('/admin-dashboard?tab=7');
  await one.getByRole('button', { name: 'Edit Company: Globex' }).click();
  await dialog(one).getByLabel('Company industry').fill('Boats');
  await unheard(() => ada.put(`/secured/admin/companies/${companyId}`, { company_admin_user_id: bob.id }));
  await press(one, 'Edit Company');
  const stored = async () => (await ada.get(`/secured/admin/companies/${companyId}`)).data;
  await expect.poll(stored).toMatchObject({ industry: 'Boats', company_admin_user_id: bob.id });
}, 60_000);
