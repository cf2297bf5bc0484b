/** What comes from outside: mails, Google's page, and the notices around the screens. */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningService, startService } from '#service/startService.ts';
import { Client } from '#service/testing/client.ts';
import { startGoogleServer } from '#service/testing/googleServer.ts';
import { startMailServer } from '#service/testing/mailServer.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { PASSWORD, refuseAnalytics, skipTutorial } from './harness/newcomer.ts';
import { type Program, startProgram } from './harness/program.ts';
import { removeFolder } from './harness/removeFolder.ts';

const folder = mkdtempSync(join(tmpdir(), 'around-'));
let display: Display;
let google: Awaited<ReturnType<typeof startGoogleServer>>;
let box: Awaited<ReturnType<typeof startMailServer>>;
let service: RunningService;
let program: Program;
let page: Page;

beforeAll(async () => {
  [display, google, box] = await Promise.all([startDisplay(), startGoogleServer(), startMailServer()]);
  service = await startService({
    dataDir: join(folder, 'service'),
    pageSecret: 'kept',
    outside: { google: google.settings, mail: box.settings },
    log: () => {},
  });
  program = await startProgram({
    display,
    userDataDir: join(folder, 'program'),
    env: { ZQ_API_SERVER: service.pagesUrl, ZQ_TEST_MODE: '' },
  });
  page = await program.page('dashboard');
});
afterAll(async () => {
  await program?.stop();
  await service?.stop();
  await Promise.all([google?.stop(), box?.stop(), display?.stop()]);
  removeFolder(folder);
});

const look = (name: string) =>
  process.env.SCREENSHOTS
    ? page.screenshot({ path: join(process.env.SCREENSHOTS, `${name}.png`) })
    : undefined;

const consentPage = async (): Promise<Page> => {
  const find = () =>
    page
      .context()
      .pages()
      .find((other) => other.url().includes('/consent'));
  await expect.poll(find, { timeout: 20_000 }).toBeTruthy();
  return find()!;
};

test('a forgotten password is replaced through a mail', async () => {
  const bob = new Client(service.pagesUrl);
  const account = { email: 'bob@example.org', password: PASSWORD, confirmPassword: PASSWORD };
  await bob.post('/users', { ...account, fullName: 'Bob Example', acceptedPrivacyPolicy: true });
  expect((await box.next(account.email)).subject).toBe('Confirm your e-mail address');

  await page.getByRole('button', { name: 'I already have an account' }).click();
  await page.getByRole('button', { name: 'Forgot password?' }).click();
  // The sign-in has a field for the e-mail, too: wait until its screen is gone.
  await page.getByRole('button', { name: 'Reset Password' }).waitFor();
  await page.getByLabel('Email').fill(account.email);
  await page.keyboard.press('Enter');
  await page.getByText('have been emailed').waitFor();
  const { link } = await box.next(account.email);
  const password = 'Another-horse-8';
  const body = new URLSearchParams({ password, confirmPassword: password });
  expect((await fetch(link, { method: 'POST', body })).status).toBe(200);
  await bob.signIn(account.email, password);
  await page.getByRole('button', { name: 'Back to Login' }).click();
});

test('whoever agrees on Google’s page is signed in, and asked one question at a time', async () => {
  const enter = page.getByRole('button', { name: 'Sign in with Google' });
  await enter.waitFor();
  await look('login');
  google.agree({ sub: '2', email: 'eve@example.org' }, 'stolen');
  google.agree({ sub: '1', email: 'ada@example.org', name: 'Ada Lovelace' }, 'agreed');

  await enter.click();
  const foreign = `${google.settings.redirect}?code=stolen&state=of-another-question`;
  const misled = await consentPage();
  await misled.evaluate((to) => window.location.assign(to), foreign);
  await page.waitForTimeout(1000);
  expect(await enter.count()).toBe(0);
  await misled.close();
  await enter.waitFor();

  await enter.click();
  const consent = await consentPage();
  // That page is somebody else's: it finds no way into the program.
  expect(await consent.evaluate(() => 'tandrivel' in window)).toBe(false);
  await consent.getByRole('link', { name: 'Allow' }).click();
  await page.getByRole('dialog', { name: 'Help us improve' }).waitFor();
  await look('consent');

  // As at the next start: now the program would also remind that expansion is off. The page before must not do so.
  await page.addInitScript(() => sessionStorage.clear());
  await page.reload();
  await page.getByRole('dialog', { name: 'Help us improve' }).waitFor();
  await page.waitForTimeout(3000);
  expect(await page.locator('[role=dialog]').count()).toBe(1);
  await refuseAnalytics(page);
  // Whoever is new learns first what expansion is, however long the reminder has waited.
  await page.getByRole('button', { name: 'Skip Tutorial' }).waitFor();
  expect(await page.getByRole('dialog', { name: 'Tandrivel Raradi is OFF' }).count()).toBe(0);
  await skipTutorial(page);
  await page.getByRole('dialog', { name: 'Tandrivel Raradi is OFF' }).getByText('Not now').click();
  await page.getByRole('navigation').waitFor();
  await look('dashboard');
});
