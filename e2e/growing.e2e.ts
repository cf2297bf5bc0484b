/** A library grows: from a file, in folders, out of the trash and from examples, all without a mouse. */
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Client, snippet } from '#service/testing/client.ts';
import { type Dashboard, startDashboard } from './harness/dashboard.ts';
import { removeFolder } from './harness/removeFolder.ts';

let dashboard: Dashboard;
let ada: Client;
let page: Page;
const folder = mkdtempSync(join(tmpdir(), 'import-'));

beforeAll(async () => {
  dashboard = await startDashboard();
  ada = await dashboard.service.signUp('ada');
  page = await dashboard.open(ada, '/manage-resources');
});
afterAll(async () => {
  removeFolder(folder);
  await dashboard?.stop();
});

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' });
/** The question is gone when this returns: it would take the next Escape for itself. */
const sayYes = async (of = page) => {
  const yes = of.getByRole('button', { name: 'Yes', exact: true });
  await yes.press('Enter');
  await yes.waitFor({ state: 'detached' });
};
/** What had the keyboard may just have gone with its row; then the dialog takes it back, and hears Escape again. */
const leaveDialog = async (of = page) => {
  await of.waitForFunction(() => document.activeElement?.closest('[role=dialog]'));
  await of.keyboard.press('Escape');
  await of.getByRole('dialog').waitFor({ state: 'detached' });
};
const rows = async (query = '') => (await ada.get(`/secured/resources${query}`)).data;

test('a file in an old encoding comes in: what it shows first is what there is afterwards', async () => {
  const lines = [
    ';gru,"Schöne Grüße,\n  Ann",Gruß',
    ';two words,x',
    ':date:,%Y-%m-%d %|',
    ';gru,again',
    ...Array.from({ length: 50 }, (_, index) => `;n${index},Text ${index}`),
  ];
  const file = join(folder, 'mine.CSV');
  writeFileSync(file, lines.join('\r\n'), 'latin1');

  await button('Import Snippets').press('Enter');
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    button('Choose a file').press('Enter'),
  ]);
  await chooser.setFiles(file);
  await page.getByText('Snippets found in mine.CSV: 53').waitFor();
  await page.getByText('The trigger has a space in it (1)').waitFor();
  await page.getByText('Repeated inside your file: 1').waitFor();
  await page.getByRole('checkbox', { name: ';n0', exact: true }).press('Space');
  await button('Import Snippets (51)').press('Enter');
  await page.getByText('Imported: 51.').waitFor();
  await button('Done').press('Enter');

  await page.getByRole('gridcell', { name: ';n49' }).waitFor();
  expect(await rows('-count')).toBe(53);
  expect((await rows('?q=gru')).map(({ value }: { value: string }) => value)).toEqual([
    'Schöne Grüße,\n  Ann',
  ]);
  expect(await rows('?q=n0')).toEqual([]);
});

test('a snippet moves between folders, and a full folder says so and shows what it holds', async () => {
  const newFolder = async (name: string) =>
    (await ada.post('/secured/resource-folders', { name })).data.id as number;
  const full = await newFolder('Full');
  await newFolder('Other');
  const extra = Array.from({ length: 150 }, (_, index) => snippet(`f${index}`));
  for (const row of extra) await ada.post('/secured/resources', row);
  const all: { id: number; name: string }[] = await rows('?orderBy=name&orderDirection=desc');
  await ada.put(`/secured/bulk-resources-to-folder/${full}`, all.slice(0, 200));

  await button('Folders').press('Enter');
  await page.getByText('2 out of 50 folders').waitFor();
  await button('Edit: Full').press('Enter');
  await page.getByText('200 out of 200 snippets').waitFor();
  const left = all[200]!;
  await button(`Add to the folder: ${left.name}`).press('Enter');
  await page.getByText('A folder holds at most 200 snippets.').waitFor();
  await page.getByText('200 out of 200 snippets').waitFor();
  await button(`Add to the folder: ${left.name}`).waitFor();

  await button('Back to Folders').press('Enter');
  await button('Edit: Other').press('Enter');
  await page.getByText('0 out of 200 snippets').waitFor();
  await page.getByPlaceholder('Search snippets by name or abbreviation').fill(all[0]!.name);
  await button(`Add to the folder: ${all[0]!.name}`).press('Enter');
  await page.getByText('1 out of 200 snippets').waitFor();
  expect(await rows(`?folderId=${full}`)).toHaveLength(199);
  await leaveDialog();
});

test('a library that was narrowed to a folder is whole again once the folder is deleted', async () => {
  // The library's folders were made elsewhere.
  await button('Refresh the list').press('Enter');
  await page.getByRole('combobox', { name: 'Search by folder name' }).fill('Other');
  await page.getByRole('option', { name: 'Other' }).click();
  const library = page.getByRole('grid', { name: 'My Snippets' });
  await expect.poll(() => library.getAttribute('aria-rowcount')).toBe('2');
  await button('Folders').press('Enter');
  await button('Delete: Other').press('Enter');
  await sayYes();
  await button('Delete: Other').waitFor({ state: 'detached' });
  await leaveDialog();
  await expect.poll(async () => Number(await library.getAttribute('aria-rowcount'))).toBeGreaterThan(200);
});

test('a deleted snippet comes back, and the rest goes for good', async () => {
  const [first, second] = (await rows('?q=n1')) as { id: number; name: string }[];
  for (const { id } of [first!, second!]) await ada.delete(`/secured/resources/${id}`);
  const before = await rows('-count');
  await button('Trash').press('Enter');
  await page.getByText('2 of 500 Deleted Resources').waitFor();
  await button(`Restore: ${first!.name}`).press('Enter');
  await sayYes();
  await page.getByText('1 of 500 Deleted Resources').waitFor();
  await button('Clear Trash').press('Enter');
  await sayYes();
  await page.getByText('0 of 500 Deleted Resources').waitFor();
  expect(await rows('-count')).toBe(before + 1);
  expect(await rows('?destroy_time=true')).toEqual([]);
  await leaveDialog();
});

test('an abbreviation and Enter make an example one’s own', async () => {
  await page.getByRole('link', { name: 'Snippet Examples' }).press('Enter');
  await button(/Customer Support/).press('Enter');
  await page.getByRole('listitem', { name: 'Refund confirmed' }).press('Enter');
  await page.getByRole('textbox', { name: 'Abbreviation' }).pressSequentially('refund');
  await page.keyboard.press('Enter');
  await page.getByText('This snippet has been added to My Snippets.').waitFor();
  expect(await rows('?q=refund')).toMatchObject([
    { prefix: ';', key: 'refund', value: expect.stringContaining('[#amount#]') },
  ]);
});

test('an emptied library leads to what was deleted', async () => {
  const bob = await dashboard.service.signUp('bob');
  for (const { id } of (await bob.get('/secured/resources')).data)
    await bob.delete(`/secured/resources/${id}`);
  const own = await dashboard.open(bob, '/manage-resources');
  await own.getByRole('button', { name: 'Restore deleted snippets (2)' }).press('Enter');
  await own.getByRole('button', { name: 'Restore: Greeting' }).press('Enter');
  await sayYes(own);
  await own.getByText('1 of 500 Deleted Resources').waitFor();
  await leaveDialog(own);
  await own.getByRole('gridcell', { name: 'Greeting', exact: true }).waitFor();
});
