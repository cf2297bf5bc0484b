/** Every step of the tutorial in a small window, in a language with longer words; the main process is a stand-in. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { readyKeyboard } from '#renderer/foundation/testing/readyKeyboard.ts';
import type { Client } from '#service/testing/client.ts';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { type Dashboard, notifyPage, startDashboard } from './harness/dashboard.ts';
import { buildForeignPages, findTextFaults, listenForWords } from './harness/madeUpLanguage.ts';
import { leavePicture } from './harness/picture.ts';
import { removeFolder } from './harness/removeFolder.ts';
import { seriousFaults } from './harness/seriousFaults.ts';

/** Names, keys, what is typed and becomes of it, and the steps' names without their numbers. */
const KNOWN =
  /Tandrivel (?:Raradi|Suggest|Zazazo)|DU Ruvavo|^(?:English|Tab|Esc|↑↓|Alt\+C|;.*|hel*o?|snippets-export\.csv)$|Thanks for reaching.*|^Hotkey .*|.*⟧$/;

const READINESS = { ...readyKeyboard, literal: ';' };

let pages: string;
let dashboard: Dashboard;
let bob: Client;
let page: Page;
let words: Set<string>;

const answers = {
  getSystemTheme: 'dark',
  getSecondaryWindowsStatus: { initialized: true, initializing: false, backgroundReady: true },
  readExpansionReadiness: READINESS,
  getAllCachedResources: [],
  checkCanTypeChar: true,
  readPrefixToTeach: ';',
};
const open = async (more: Parameters<Dashboard['open']>[2] = {}) => {
  const viewport = { width: 900, height: 640 };
  const opened = await dashboard.open(bob, '/', { newcomer: true, viewport, ...more });
  words = listenForWords(opened);
  await opened.reload();
  await opened.getByRole('dialog').getByRole('heading').waitFor();
  return opened;
};
const expectSound = async (what: string) => {
  await page.mouse.move(0, 0);
  await pause(300);
  await leavePicture(page, `tutorial ${what}`);
  const isSound = async () => {
    const { untranslated, cut } = await findTextFaults(page, KNOWN, words);
    return untranslated.length + cut.length === 0;
  };
  // What people wrote is known once the service's answer has been read.
  await waitUntil(isSound, 100, 5000);
  const { untranslated, cut } = await findTextFaults(page, KNOWN, words);
  expect.soft({ what, untranslated, cut, serious: await seriousFaults(page) }).toEqual({
    what,
    untranslated: [],
    cut: [],
    serious: [],
  });
};

const buttonsOnTopOfEachOther = (foot: Element) => {
  const buttons = [...foot.querySelectorAll('button')];
  const covers = (one: DOMRect, other: DOMRect) =>
    one.left < other.right - 1 &&
    other.left < one.right - 1 &&
    one.top < other.bottom - 1 &&
    other.top < one.bottom - 1;
  return buttons
    .filter((one) =>
      buttons.some(
        (other) => other !== one && covers(one.getBoundingClientRect(), other.getBoundingClientRect()),
      ),
    )
    .map((button) => button.textContent);
};

beforeAll(async () => {
  pages = await buildForeignPages();
  dashboard = await startDashboard(
    { outside: { speech: { address: 'http://127.0.0.1:9/v1', model: 'any' } } },
    pages,
  );
  bob = await dashboard.service.signUp('bob');
  // Without a snippet of their own they learn a word of the catalogue.
  await bob.patch(`/secured/users/${bob.id}`, { hotkey: 'F8' });
});
afterAll(async () => {
  await dashboard?.stop();
  removeFolder(pages);
});

test('from the welcome to the last of the further steps', async () => {
  page = await open({ answers });
  const foot = page.locator('footer button');
  await expectSound('welcome');
  await page.getByRole('dialog').locator('.main-btn-primary').click();
  await page.getByRole('textbox').waitFor();
  await expectSound('exercise');
  await foot.last().click();
  await expectSound('film before a skip');
  await foot.nth(1).click();
  await page.locator('footer [aria-pressed]').waitFor();
  await expectSound('dictation');
  expect(await page.locator('footer').last().evaluate(buttonsOnTopOfEachOther)).toEqual([]);
  await foot.last().click();
  await page.getByRole('combobox').fill(';he');
  await expectSound('suggestions');
  await foot.last().click();
  await expectSound('real application');
  await notifyPage(page, 'DemoFiredEvent', { bare: false, literal: ';hello', pasted: true });
  await expectSound('expanded there');
  await foot.nth(1).click();
  const steps = page.getByRole('navigation').last().getByRole('button');
  // Without a mail server nobody can be referred.
  for (let at = 0; at < 9; at += 1) {
    await expectSound(`further step ${at + 1}`);
    if (at < 8) await steps.nth(at + 1).click();
  }
  await foot.last().click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
});

test.each([
  ['macOS', 'darwin', { queryAccessibilityTrust: false }],
  ['Wayland', 'linux', { getInputAccessStatus: { supported: true, ok: false, needed: true } }],
])('%s without the permission: nobody is kept there', async (name, platform, state) => {
  page = await open({ platform, answers: { ...answers, ...state } });
  await page.locator('footer .main-btn-primary').waitFor();
  await expectSound(name);
  await page.locator('footer button').first().click();
  await page.getByRole('dialog').locator('.main-btn-primary').click();
  await page.getByRole('textbox').waitFor();
  await expectSound(`${name}, exercise`);
});
