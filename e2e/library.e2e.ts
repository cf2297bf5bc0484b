/** My Snippets in a browser: found, changed and deleted without a mouse, and by two computers at once. */
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { createSnippet } from '#service/snippets/saveSnippet.ts';
import { snippetFields } from '#service/snippets/snippetFields.ts';
import type { Client } from '#service/testing/client.ts';
import { type Dashboard, startDashboard } from './harness/dashboard.ts';

const SNIPPETS = 3000;

let dashboard: Dashboard;
let ada: Client;
let page: Page;

beforeAll(async () => {
  dashboard = await startDashboard();
  ada = await dashboard.service.signUp('ada');
  const { service } = dashboard.service;
  service.db.transaction(() => {
    for (let count = 1; count <= SNIPPETS; count += 1) {
      const row = {
        name: `Answer ${count}`,
        key: `a${count}`,
        prefix: ';',
        type: 'text',
        value: `<p>${count}</p>`,
      };
      createSnippet(service, ada.id, snippetFields.parse(row));
    }
  });
  page = await dashboard.open(ada, '/manage-resources');
  await page.getByRole('grid').waitFor();
});
afterAll(() => dashboard?.stop());

const form = (of = page) => of.getByRole('dialog');
const text = (of = page) => form(of).locator('.ProseMirror');
const named = (name: string, of = page) => of.getByRole('gridcell', { name, exact: true });

test('the keyboard alone finds, creates, changes and deletes', async () => {
  const { keyboard } = page;
  await page.getByRole('grid').focus();
  await keyboard.press('End');
  // The account's first snippet.
  await named('Greeting').waitFor();
  expect(await page.getByRole('row').count()).toBeLessThan(60);

  await keyboard.press('Control+n');
  await text().waitFor();
  await keyboard.type(';;bye');
  await keyboard.press('Tab');
  await keyboard.type('Farewell');
  await keyboard.press('Enter');
  await keyboard.type('See you');
  await keyboard.press('Control+Enter');
  await named('Farewell').waitFor();

  await keyboard.press('Control+f');
  await keyboard.type('farew');
  await expect.poll(() => page.getByRole('grid').getAttribute('aria-rowcount')).toBe('2');
  await page.getByRole('grid').focus();
  await keyboard.press('Enter');
  await text().waitFor();
  expect(await text().innerText()).toBe('See you');
  // Whoever opens a snippet wants to change its text.
  await keyboard.type('PS ');
  expect(await text().innerText()).toBe('PS See you');
  await form().getByRole('textbox', { name: 'Name' }).focus();
  await keyboard.press('End');
  await keyboard.type(' to all');
  await keyboard.press('Control+s');
  await named('Farewell to all').waitFor();
  expect((await ada.get('/secured/resources?q=bye')).data).toMatchObject([
    { prefix: ';;', key: 'bye', name: 'Farewell to all', value: expect.stringContaining('See you') },
  ]);

  await page.getByRole('grid').focus();
  await keyboard.press('Delete');
  await page.getByRole('button', { name: 'Yes' }).press('Enter');
  await page.getByRole('heading', { name: 'No snippets available.' }).waitFor();
  await page.getByRole('searchbox').fill('');
  await page.getByRole('grid').waitFor();
});

test('with a slow service Enter opens what was searched for, not a row from before', async () => {
  await page.route('**/secured/resources?**', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 700));
    await route.continue();
  });
  await page.keyboard.press('Control+f');
  await page.keyboard.type('Answer 1234');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await text().waitFor();
  expect(await form().getByRole('textbox', { name: 'Name' }).inputValue()).toBe('Answer 1234');
  await page.keyboard.press('Escape');
  await page.unroute('**/secured/resources?**');
  await page.getByRole('searchbox').fill('');
});

test('Tab leads to a row that is in sight, however long the list', async () => {
  const grid = page.getByRole('grid');
  const size = page.viewportSize()!;
  await page.setViewportSize({ width: 800, height: 500 });
  await page.getByRole('searchbox').fill('Answer 77');
  await named('Answer 777').waitFor();
  do await page.keyboard.press('Tab');
  while (!(await grid.evaluate((element) => element === document.activeElement)));
  const row = grid.locator('[aria-selected="true"]');
  await vi.waitFor(async () => {
    const { y, height } = (await row.boundingBox({ timeout: 1000 }))!;
    // The tools above the list stay, and cover what scrolls below them.
    const tools = (await page.getByRole('searchbox').boundingBox())!;
    expect(y).toBeGreaterThan(tools.y + tools.height);
    expect(Math.floor(y + height)).toBeLessThanOrEqual(500);
  });
  await page.setViewportSize(size);
  await page.getByRole('searchbox').fill('');
});

test('the list stays where a quick key has led, and where it was before a form', async () => {
  const grid = page.getByRole('grid');
  const place = () =>
    grid.evaluate(async (element) => {
      for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame);
      return element.closest('main')!.scrollTop;
    });
  await page.getByRole('searchbox').focus();
  await grid.evaluate((element) => {
    element.focus();
    element.dispatchEvent(new KeyboardEvent('keydown', { key: 'End', bubbles: true }));
  });
  expect(await place()).toBeGreaterThan(10_000);

  await page.keyboard.press('Home');
  await grid.evaluate((element) => {
    element.closest('main')!.scrollTop = 5000;
  });
  await page.keyboard.press('Control+n');
  await text().waitFor();
  await page.keyboard.press('Escape');
  await form().waitFor({ state: 'hidden' });
  expect(await place()).toBe(5000);
  await page.keyboard.press('Home');
});

test('a row has the keyboard and is in sight again, whatever came above it meanwhile, or went with its bin', async () => {
  const grid = page.getByRole('grid');
  const marked = grid.locator('[aria-selected="true"] .name');
  await named('Answer 2995').click();
  await text().waitFor();
  await page.keyboard.type('No');
  const row = { type: 'text', value: '<p>x</p>' };
  for (let count = 1; count <= 30; count += 1)
    await ada.post('/secured/resources', { ...row, name: `New ${count}`, key: `new${count}` });
  await page.getByText('New 30').waitFor();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Discard' }).click();
  await form().waitFor({ state: 'hidden' });
  await expect.poll(() => marked.allInnerTexts()).toEqual(['Answer 2995']);

  await named('Answer 2995').hover();
  await page.getByRole('button', { name: 'Delete: Answer 2995' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await page.getByText('Answer 2995').waitFor({ state: 'detached' });
  await page.keyboard.press('ArrowDown');
  expect(await marked.innerText()).toBe('Answer 2993');
  await page.keyboard.press('Home');
});

test('what is saved on another computer shows by itself', async () => {
  const row = { name: 'From elsewhere', key: 'elsewhere', type: 'text', value: '<p>x</p>' };
  const { id } = (await ada.post('/secured/resources', row)).data;
  await named('From elsewhere').waitFor();
  await ada.delete(`/secured/resources/${id}`);
  await named('From elsewhere').waitFor({ state: 'detached' });
});

test('two computers edit one snippet: the second is told, and loses nothing', async () => {
  const other = await dashboard.open(ada, '/manage-resources');
  for (const computer of [page, other]) {
    await computer.getByRole('searchbox').fill('a777');
    await named('Answer 777', computer).click();
    await text(computer).waitFor();
  }
  const write = async (computer: Page, words: string) => {
    await text(computer).click();
    await computer.keyboard.press('Control+a');
    await computer.keyboard.type(words);
    await computer.keyboard.press('Control+Enter');
  };
  await write(page, 'first');
  await form().waitFor({ state: 'hidden' });
  await write(other, 'second');
  // Their text beside one's own, which is still there to be saved.
  await form(other).getByRole('alert').getByText('first').waitFor();
  // The list has nothing to refresh.
  expect(await other.getByText(/refresh the snippet list/).count()).toBe(0);
  expect(await text(other).last().innerText()).toBe('second');
  const value = async () => (await ada.get('/secured/resources?q=a777')).data[0].value;
  expect(await value()).toContain('first');

  await other.keyboard.press('Control+Enter');
  await form(other).waitFor({ state: 'hidden' });
  expect(await value()).toContain('second');
});

test('a snippet that is deleted on another computer while it is edited comes back with the save', async () => {
  await page.getByRole('searchbox').fill('a555');
  await named('Answer 555').click();
  await text().click();
  const [{ id }] = (await ada.get('/secured/resources?q=a555')).data;
  await ada.delete(`/secured/resources/${id}`);
  await page.keyboard.type(' kept');
  await page.keyboard.press('Control+Enter');
  await form().waitFor({ state: 'hidden' });
  const found = (await ada.get('/secured/resources?q=a555')).data;
  expect(found).toMatchObject([{ id, value: expect.stringContaining('kept') }]);
});

test('what has been typed is not thrown away by a slip of the finger', async () => {
  await page.getByRole('button', { name: 'Create Snippet' }).click();
  await text().click();
  await page.keyboard.type('A long letter');
  await page.keyboard.press('Control+Enter');
  await form().getByText('Snippet Name required').waitFor();
  await expect.poll(() => page.evaluate(() => document.activeElement?.ariaInvalid)).toBe('true');
  await page.keyboard.press('Escape');
  await page.getByRole('heading', { name: 'You have unsaved changes' }).waitFor();
  await page.keyboard.press('Escape');
  expect(await text().innerText()).toBe('A long letter');
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Discard' }).click();
  await form().waitFor({ state: 'hidden' });
});

const fill = async (key: string, name: string) => {
  await page.getByRole('button', { name: 'Create Snippet' }).click();
  await form().getByRole('textbox', { name: 'Abbreviation' }).fill(key);
  await text().fill(`The text of ${name}`);
  await form().getByRole('textbox', { name: 'Name' }).fill(name);
};

test('a folder that was only typed is made with the snippet', async () => {
  await fill('filed', 'In a folder');
  await form().getByLabel('Snippet Folder (Optional)').fill('Letters');
  await form().getByRole('button', { name: 'Create' }).click();
  await form().waitFor({ state: 'hidden' });
  expect((await ada.get('/secured/resources?q=filed')).data).toMatchObject([{ folder_name: 'Letters' }]);
});

test('whoever has named a folder, or no field after all, goes on from there by keyboard', async () => {
  await fill('onward', 'By keyboard');
  const folder = form().getByLabel('Snippet Folder (Optional)');
  const hasKeyboard = (field: Locator) =>
    expect.poll(() => field.evaluate((element) => element === document.activeElement)).toBe(true);
  await folder.fill('Invoices');
  // Who moves on is already writing somewhere else.
  await page.keyboard.press('Tab');
  const newFolder = form().getByLabel('Add New Folder');
  await newFolder.waitFor();
  await hasKeyboard(text());
  await newFolder.press('Enter');
  await hasKeyboard(folder);
  expect(await folder.inputValue()).toBe('Invoices');
  const name = form().getByRole('button', { name: 'Add Replacement' });
  await name.click();
  await page.keyboard.press('Escape');
  await hasKeyboard(name);
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Discard' }).click();
});

test('the next form stays open when a slow service has at last saved the one before', async () => {
  const answer = Promise.withResolvers<void>();
  await page.route('**/secured/resources', async (route) => {
    await answer.promise;
    await route.continue();
  });
  await fill('slow', 'Saved late');
  await page.keyboard.press('Control+Enter');
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Discard' }).click();
  await form().waitFor({ state: 'hidden' });
  await fill('next', 'The next one');
  answer.resolve();
  await page.getByText('Snippet added successfully.').waitFor();
  expect(await form().getByRole('textbox', { name: 'Name' }).inputValue()).toBe('The next one');
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Discard' }).click();
});

test('a save that failed is tried again by the same key', async () => {
  await page.route('**/secured/resources', (route) => route.abort(), { times: 1 });
  await fill('again', 'Saved at last');
  const create = form().getByRole('button', { name: 'Create' });
  await create.focus();
  await page.keyboard.press('Enter');
  await page.getByRole('alert').first().waitFor();
  await form().locator('[aria-disabled="false"]', { hasText: 'Create' }).waitFor();
  await page.keyboard.press('Enter');
  await form().waitFor({ state: 'hidden' });
});

test('the keys of the page work while the keyboard is nowhere, and not under a form', async () => {
  await page.evaluate(() => (document.activeElement as HTMLElement | null)?.blur());
  await page.keyboard.press('Control+n');
  const name = form().getByRole('textbox', { name: 'Name' });
  await name.fill('Not thrown away');
  await page.keyboard.press('Control+n');
  await page.keyboard.press('Control+f');
  expect(await name.inputValue()).toBe('Not thrown away');
  expect(await name.evaluate((element) => element === document.activeElement)).toBe(true);
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Discard' }).click();
  await form().waitFor({ state: 'hidden' });
});

test('Escape leaves a form after a click beside its fields, and one whose snippet never comes', async () => {
  const row = page.getByRole('grid').getByRole('row').nth(1);
  await row.click();
  await form().getByRole('textbox', { name: 'Name' }).waitFor();
  await page.mouse.click(4, 400);
  await page.keyboard.press('Escape');
  await form().waitFor({ state: 'hidden' });

  const oneSnippet = /secured\/resources\/\d+$/;
  await page.route(oneSnippet, () => {});
  await row.click();
  await form().getByRole('progressbar').waitFor();
  await page.keyboard.press('Escape');
  await form().waitFor({ state: 'hidden' });
  await page.unroute(oneSnippet);
});

test('an export leaves the keyboard on its button', async () => {
  const button = page.getByRole('button', { name: 'Export Snippets' });
  await button.focus();
  const download = page.waitForEvent('download');
  await page.keyboard.press('Enter');
  await download;
  expect(await button.evaluate((element) => element === document.activeElement)).toBe(true);
});

test('the list stays when the service goes away', async () => {
  await page.getByRole('searchbox').fill('a77');
  await named('Answer 77').waitFor();
  await page.context().setOffline(true);
  await page.getByRole('button', { name: 'Refresh the list' }).click();
  await page.getByRole('alert').first().waitFor();
  await named('Answer 77').waitFor();
  await page.context().setOffline(false);
  await page.getByRole('searchbox').fill('a78');
  await named('Answer 78').waitFor();
});
