/** What administrators read about usage, errors and people who leave, in the built pages. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Client } from '#service/testing/client.ts';
import { type Dashboard, startDashboard } from './harness/dashboard.ts';
import { leavePicture } from './harness/picture.ts';
import { seriousFaults } from './harness/seriousFaults.ts';

const DAY_MS = 86_400_000;

let dashboard: Dashboard;
let admin: Client;
let ann: Client;

beforeAll(async () => {
  dashboard = await startDashboard();
  const { service } = dashboard;
  [admin, ann] = [await signUp('ada'), await signUp('ann')];
  const { db } = service.service;
  db.update('accounts', admin.id, { roles: '["ROLE_USER","ROLE_ADMIN"]' });
  const ago = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString();
  db.transaction(() => {
    for (let day = 0; day < 3650; day += 1) {
      if (day % 3)
        db.insert('downloads', { created_at: ago(day), platform: 'mac', source: 'hero', version: '1.0' });
    }
    for (let n = 0; n < 12; n += 1) {
      const times = { created_at: ago(n / 24), updated_at: ago(n / 24) };
      db.insert('ai_errors', { user_id: ann.id, message: 'No answer', code: 'OUTSIDE_FAILED', ...times });
      db.insert('ai_usage', {
        user_id: ann.id,
        feature_type: 'whisper',
        status: 'completed',
        billing_owner: 'user',
        remaining_credits_at_time: 9,
        duration_seconds: 61,
        ...times,
      });
      db.insert('uninstall_feedback', { feedback_text: 'No', rating: 2, created_at: ago(n) });
    }
  });
  await ann.post('/error-messages', { value: { message: 'Something failed' } });
});
afterAll(() => dashboard.stop());

/** Someone whom the program has nothing to ask or to show. */
const signUp = async (name: string) => {
  const client = await dashboard.service.signUp(name);
  const settled = { telemetryConsent: 'denied', resourcesTutorial: true, tutorialDone: true };
  await client.patch(`/secured/users/${client.id}`, settled);
  return client;
};

const open = async (account: Client, path: string, theme: 'dark' | 'light' = 'dark') => {
  const page = await dashboard.open(account, path, { viewport: { width: 900, height: 640 }, theme });
  await page.getByRole('heading', { level: 1 }).first().waitFor();
  return page;
};

const picture = (page: Page, name: string) => leavePicture(page, `reports-${name}`);

const TOOLS: [tab: number, name: string, shows: string, press?: string][] = [
  [0, 'who dictates', 'Live WebSocket', "Who's online"],
  [2, 'downloads', '1–25 of'],
  [2, 'downloads by day', 'By language', 'By day'],
  [2, 'charts', 'By platform', 'Charts'],
  [9, 'error messages', 'Something failed'],
  [10, 'AI errors', 'OUTSIDE_FAILED'],
  [11, 'executions', 'Executions Error'],
  [13, 'versions', 'App production env'],
  [16, 'AI usage', '1m 1s'],
  [17, 'churn', 'No rows'],
  [19, 'feedback', '★★☆☆☆'],
  [20, 'funnel', 'of 2 users'],
];

test.each(['dark', 'light'] as const)('nothing keeps people out, in the %s theme', async (theme) => {
  const page = await open(admin, '/admin-dashboard?tab=0', theme);
  const faults: string[] = [];
  for (const [tab, name, shows, press] of TOOLS) {
    await page.evaluate((to) => window.location.assign(`#/admin-dashboard?tab=${to}`), tab);
    if (press) await page.getByRole('radio', { name: press }).click();
    await page.getByText(shows).first().waitFor();
    faults.push(...(await seriousFaults(page)).map((fault) => `${name}: ${fault}`));
    await picture(page, `${name}-${theme}`);
  }
  await page.context().close();
  expect(faults).toEqual([]);
});

test('an example is corrected and accepted, and then everybody has it; a declined one says why', async () => {
  const suggest = (name: string) =>
    ann.post('/secured/resource-examples', {
      name,
      type: 'text',
      value: '<p>Thank you!</p>',
      tag: ['mail'],
      categoryId: 4,
    });
  await suggest('Thansk');
  await suggest('Buy this');
  const page = await open(admin, '/admin-dashboard?tab=4');
  const card = (name: string) => page.getByRole('listitem', { name });
  const answer = (button: string) => async () => {
    await page.getByRole('button', { name: button, exact: true }).click();
    await page.getByRole('button', { name: 'Yes' }).click();
  };
  await card('Thansk').getByRole('button', { name: 'Review' }).click();
  await page.getByRole('textbox', { name: 'Name' }).fill('Thanks to all');
  await picture(page, 'review');
  await answer('Approve')();
  await card('Thansk').waitFor({ state: 'detached' });
  await card('Buy this').getByRole('button', { name: 'Review' }).click();
  await page.getByRole('button', { name: 'Open Decline Block' }).click();
  await page.getByRole('textbox', { name: 'Reason' }).fill('Advertising');
  await answer('Decline')();
  await card('Buy this').waitFor({ state: 'detached' });
  await page.context().close();

  const bob = await open(await signUp('bob'), '/resource-center/4');
  await bob.getByRole('listitem', { name: 'Thanks to all' }).waitFor();
  await bob.context().close();
  const author = await open(ann, '/resource-center?tabNumber=2');
  await author.getByRole('button', { name: 'Declined', exact: true }).click();
  await author.getByRole('listitem', { name: 'Buy this' }).click();
  await author.getByText('Reason: Advertising').waitFor();
  await author.context().close();
});

test('usage narrows to one person and to days, and errors are cleared by the handful', async () => {
  const page = await open(admin, '/admin-dashboard?tab=16');
  const rows = (count: number) => page.getByText(new RegExp(`of ${count}$`)).waitFor();
  await rows(12);
  const person = page.getByRole('combobox', { name: 'User' });
  await person.fill('ada@');
  await page.getByRole('option', { name: 'ann@example.org' }).waitFor({ state: 'detached' });
  await page.getByRole('option', { name: 'ada@example.org' }).click();
  await rows(0);
  await person.click();
  await page.getByRole('option', { name: 'All Users' }).click();
  await rows(12);
  await page.getByLabel('End Date').fill('2020-01-01');
  await rows(0);
  await page.getByRole('combobox', { name: 'Time window' }).click();
  await page.getByRole('option', { name: 'All time' }).click();
  await rows(12);

  for (const message of ['Timed out', 'Not found', 'Access denied'])
    await ann.post('/error-messages', { value: { message } });
  await page.evaluate(() => window.location.assign('#/admin-dashboard?tab=9'));
  await page.getByText('Access denied').waitFor();
  const ticks = page.getByRole('checkbox', { name: 'Select row' });
  await ticks.first().click();
  await ticks.nth(1).click();
  await page.getByRole('button', { name: 'Clear selected (2)' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await page.getByText('Access denied').waitFor({ state: 'detached' });
  await page.getByText('Timed out').waitFor();
  await page.context().close();
});

test('who dictates is seen within two seconds, and nobody is asked once the tool is left', async () => {
  const page = await open(admin, '/admin-dashboard?tab=0');
  const count = page.getByText(/^\d+$/);
  await expect.poll(() => count.textContent()).toBe('0');
  const lines = await Promise.all(
    ['cara', 'dan', 'eve'].map(async (name) => {
      const { accessToken } = await dashboard.service.signUp(name);
      return new WebSocket(`${dashboard.service.url.replace('http', 'ws')}/whisper`, ['bearer', accessToken]);
    }),
  );
  await expect.poll(() => count.textContent(), { timeout: 4000 }).toBe('3');
  for (const line of lines) line.close();
  await expect.poll(() => count.textContent(), { timeout: 4000 }).toBe('0');

  let asked = 0;
  page.on('request', (request) => {
    if (request.url().includes('whisper-connections')) asked += 1;
  });
  await page.evaluate(() => window.location.assign('#/admin-dashboard?tab=13'));
  await page.getByLabel('App production env').waitFor();
  asked = 0;
  await page.waitForTimeout(4500);
  expect(asked).toBe(0);
  await page.context().close();
});

test('ten years of days scroll without being drawn all at once', async () => {
  const page = await open(admin, '/admin-dashboard?tab=2');
  await page.getByRole('radio', { name: 'Lifetime' }).click();
  await page.getByRole('radio', { name: 'By day' }).click();
  const table = page.getByRole('region', { name: 'By day' });
  await table.waitFor();
  expect(await table.locator('tbody tr').count()).toBeLessThan(100);
  await table.evaluate((box) => {
    box.scrollTop = box.scrollHeight;
  });
  await expect.poll(() => table.locator('tbody th').last().isVisible()).toBe(true);
  const oldest = new Date(Date.now() - 3649 * DAY_MS);
  const label = [oldest.getDate(), oldest.getMonth() + 1].map((part) => String(part).padStart(2, '0'));
  expect(await table.locator('tbody th').last().textContent()).toContain(label.join('.'));
  await page.context().close();
});
