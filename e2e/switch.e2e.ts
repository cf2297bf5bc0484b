/** The header's switch as it meets each system's own walls; the main process only records what it is told. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Client } from '#service/testing/client.ts';
import { type Dashboard, startDashboard } from './harness/dashboard.ts';

const windows = { initialized: true, initializing: false, backgroundReady: true };

let dashboard: Dashboard;
let ada: Client;

const open = (platform: string, answers: object = {}) =>
  dashboard.open(ada, '/', {
    platform,
    answers: { getSystemTheme: 'dark', getSecondaryWindowsStatus: windows, ...answers },
  });
const expansion = (page: Page) => page.getByRole('switch', { name: 'Activate Tandrivel Raradi' });
const told = (page: Page, name: string) =>
  page.evaluate(
    (wanted) =>
      (window as unknown as { messages: { name: string; payload: unknown }[] }).messages
        .filter((message) => message.name === wanted)
        .map(({ payload }) => payload),
    name,
  );

beforeAll(async () => {
  dashboard = await startDashboard();
  ada = await dashboard.service.signUp('ada');
  await ada.patch(`/secured/users/${ada.id}`, { resourcesTutorial: true });
});
afterAll(() => dashboard.stop());

test('Linux: a press of the space bar is enough', async () => {
  const page = await open('linux');
  await expansion(page).focus();
  await page.keyboard.press('Space');
  await expect.poll(() => expansion(page).isChecked()).toBe(true);
  await expect.poll(() => told(page, 'applyWatchToggle')).toMatchObject([{ state: true }]);
});

test('macOS without the permission: the guide leads to the settings, and expansion stays off', async () => {
  const page = await open('darwin', { queryAccessibilityTrust: false });
  await page.getByRole('button', { name: 'Open Accessibility Settings' }).click();
  await expect.poll(() => told(page, 'openAccessibilityMenu')).toHaveLength(1);
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  await page.getByText(/stay off for now/).waitFor();
  expect(await expansion(page).isChecked()).toBe(false);
  await expansion(page).click();
  await page.getByRole('heading', { name: 'Accessibility is the one step left' }).waitFor();
  expect(await told(page, 'applyWatchToggle')).toEqual([]);
});

test('Windows: it says once which programs are out of reach', async () => {
  const page = await open('win32', { checkSelfElevated: false });
  await expansion(page).click();
  await page.getByText(/same privilege level/).waitFor();
  await page.reload();
  await expect.poll(() => expansion(page).isChecked()).toBe(true);
  expect(await page.getByText(/same privilege level/).count()).toBe(0);
});
