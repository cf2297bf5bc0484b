/** What a new user does first, in the dashboard's own forms. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { Client } from '#service/testing/client.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import type { WindowBridge } from '#shared/windowBridge.ts';
import type { Display } from './display.ts';
import type { Program } from './program.ts';

export const PASSWORD = 'Correct-horse-7';
/** A busy computer needs some seconds for a new window. */
const BUSY_MS = 20_000;

declare const tandrivel: WindowBridge;

/** The first question of all; a run for tests has nothing to ask. */
export const refuseAnalytics = async (page: Page): Promise<void> => {
  if (await page.evaluate(() => tandrivel.telemetryMutedForTests)) return;
  const question = page.getByRole('dialog', { name: 'Help us improve' });
  await question.getByText('No thanks').click();
  await question.waitFor({ state: 'hidden' });
};

/** Leaves them where the tutorial greets them. */
export const signUp = async (page: Page, email: string, fullName: string): Promise<void> => {
  await page.getByRole('button', { name: 'Create Account' }).click();
  await page.getByLabel('Email').fill(email);
  await page.getByLabel('Password', { exact: true }).fill(PASSWORD);
  await page.getByLabel('Confirm Password').fill(PASSWORD);
  await page.getByLabel('Full Name').fill(fullName);
  const create = page.getByRole('button', { name: 'Create Account' });
  await create.click();
  // A busy service takes its time.
  await create.waitFor({ state: 'detached' });
  await refuseAnalytics(page);
};

export const skipTutorial = async (page: Page): Promise<void> => {
  const skip = page.getByRole('button', { name: 'Skip Tutorial' });
  await skip.click();
  await skip.waitFor({ state: 'detached' });
  // The walk through the navigation would come at the next start.
  await page.evaluate(() => localStorage.setItem(`zqAppTourDone:${localStorage.getItem('id')}`, '1'));
};

export const createAccount = async (...newcomer: Parameters<typeof signUp>): Promise<void> => {
  await signUp(...newcomer);
  await skipTutorial(newcomer[0]);
};

/** For an account that is there already. */
export const signIn = async (page: Page, email: string): Promise<void> => {
  await page.getByRole('button', { name: 'I already have an account' }).click();
  // The program would ask why expansion is off, in the moment in which it is switched on.
  await page.evaluate(() => sessionStorage.setItem('zqOffLaunchChecked', '1'));
  await page.getByLabel('Email').fill(email);
  await page.getByLabel('Password', { exact: true }).fill(PASSWORD);
  await page.keyboard.press('Enter');
};

/** The same account on another computer. */
export const signInElsewhere = (program: Pick<Program, 'userDataDir'>, email: string): Promise<Client> => {
  const { pagesUrl } = JSON.parse(readFileSync(join(program.userDataDir, 'service', 'service.json'), 'utf8'));
  return new Client(pagesUrl).signIn(email, PASSWORD);
};

const expansionSwitch = (page: Page) => page.getByRole('switch', { name: 'Activate Tandrivel Raradi' });

/** How far the windows beside the dashboard are. */
export const windowsStatus = (page: Page) =>
  page.evaluate(() => tandrivel.api.invoke('getSecondaryWindowsStatus'));

/** Also after a restart. The hotkeys are bound once the windows are there that they open. */
export const waitForExpansion = async (page: Page): Promise<void> => {
  const isOn = async () =>
    (await expansionSwitch(page).isChecked()) && (await windowsStatus(page)).initialized;
  if (!(await waitUntil(isOn, 20, BUSY_MS))) throw new Error('Expansion stays off');
};

export const switchExpansionOn = async (page: Page): Promise<void> => {
  await expansionSwitch(page).click();
  await waitForExpansion(page);
};

/** Leaves the form open, with the keyboard in the text. */
export const fillSnippetForm = async (
  page: Page,
  trigger: string,
  name: string,
  text: string,
): Promise<void> => {
  await page.getByRole('button', { name: 'Create Snippet' }).click();
  const form = page.getByRole('dialog');
  await form.getByRole('textbox', { name: 'Abbreviation' }).fill(trigger);
  await form.getByRole('textbox', { name: 'Name' }).fill(name);
  await page.keyboard.press('Enter');
  await page.keyboard.type(text);
};

/** Returns when the form has closed. */
export const saveSnippet = async (page: Page): Promise<void> => {
  await page.keyboard.press('Control+Enter');
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
};

export const writeSnippet = async (...[page, ...snippet]: Parameters<typeof fillSnippetForm>) => {
  await fillSnippetForm(page, ...snippet);
  await saveSnippet(page);
};

/** By the window's X button. The program says once that it runs on. */
export const closeDashboard = async (display: Display, page: Page): Promise<void> => {
  const named = async () =>
    (await display.tool('xdotool', 'search', '--onlyvisible', '--name', '^Tandrivel Raradi$').catch(() => ''))
      .split('\n')
      .filter(Boolean);
  await page.bringToFront();
  const dashboard = (await named()).at(-1)!;
  const isOpen = async () => (await named()).includes(dashboard);
  const question = async () => (await named()).find((id) => id !== dashboard);
  // On a busy computer another window may take the front, and the keys, between any two steps.
  const hasClosed = async () => {
    const target = (await question()) ?? dashboard;
    await display.tool('xdotool', 'windowactivate', target).catch(() => '');
    const front = await display.tool('xdotool', 'getactivewindow').catch(() => '');
    if (front.trim() === target)
      await display.tool('xdotool', 'key', target === dashboard ? 'alt+F4' : 'Return');
    const answered = async () => !(await isOpen()) || (target === dashboard && !!(await question()));
    await waitUntil(answered, 50, 2000);
    return !(await isOpen());
  };
  if (await waitUntil(hasClosed, 50, BUSY_MS)) return;
  const front = await display.tool('xdotool', 'getactivewindow', 'getwindowname').catch(() => 'nothing');
  throw new Error(`The dashboard stays open: ${dashboard} of ${await named()}, in front ${front.trim()}`);
};
