/** The windows that a snippet may ask for, in a browser: by keyboard alone, and what they hand over. */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import type { Client } from '#service/testing/client.ts';
import { answerPage, type Dashboard, notifyPage, startDashboard } from './harness/dashboard.ts';

let dashboard: Dashboard;
let ada: Client;
let page: Page;

beforeAll(async () => {
  dashboard = await startDashboard();
  ada = await dashboard.service.signUp('ada');
});
afterAll(() => dashboard?.stop());
afterEach(() => page?.close());

const open = async (window: string, answers: Record<string, unknown> = {}) => {
  page = await dashboard.open(ada, '', { window, answers: { getCursorDisplay: { id: 7 }, ...answers } });
  await page.locator('header').waitFor();
  return page;
};

interface Sent {
  name: string;
  // What was handed over; a wrong shape fails the test.
  // biome-ignore lint/suspicious/noExplicitAny: see above
  payload: any;
}
const sent = (name: string): Promise<Sent['payload'][]> =>
  page.evaluate(
    (wanted) =>
      (window as unknown as { messages: Sent[] }).messages
        .filter((message) => message.name === wanted)
        .map(({ payload }) => payload),
    name,
  );

const row = (id: number, key: string, name: string, value: string) => ({
  id,
  key,
  prefix: ';',
  name,
  value,
  type: 'text',
});

/** As an input method does when Enter only takes over what it proposes. */
const endComposition = () =>
  page.evaluate(() =>
    document.activeElement?.dispatchEvent(
      new KeyboardEvent('keydown', { key: 'Enter', keyCode: 229, bubbles: true, cancelable: true }),
    ),
  );

test('the picker gives the snippet that is meant, once, and asks for its fields', async () => {
  await open('picker');
  const request = {
    __session: 2,
    oldClipboard: 'mine',
    captureSeq: 4,
    expansionPunctuation: ';',
    resources: [
      row(1, 'sig', 'Formal', '<p>Regards</p>'),
      row(2, 'sig', 'Short', '<p>Bye</p>'),
      row(3, 'sig', 'Named', '<p>Bye [#name#]</p>'),
    ],
  };
  await notifyPage(page, 'PickerWindowRequest', request);
  const rows = page.getByRole('option');
  await expect.poll(() => rows.count()).toBe(3);

  await page.keyboard.type('short');
  expect(await rows.count()).toBe(0);
  await page.keyboard.press('Control+a');
  await page.keyboard.type('Short');
  await notifyPage(page, 'PickerWindowRequest', request);
  expect(await rows.count()).toBe(1);
  await endComposition();
  expect(await sent('pasteResolvedResource')).toEqual([]);
  await answerPage(page, { getCachedResource: request.resources[1] });
  await page.keyboard.press('Enter');
  await expect.poll(() => sent('pasteResolvedResource')).toHaveLength(1);
  const [payload] = await sent('pasteResolvedResource');
  expect(payload).toMatchObject({
    resource: { id: 2, value: '<p>Bye</p>' },
    fromMultipleResourcesWindow: true,
    oldClipboard: 'mine',
    captureSeq: 4,
  });
  expect(payload.expansionPunctuation).toBeUndefined();

  await notifyPage(page, 'pickerWindowReset', true);
  await expect.poll(() => rows.count()).toBe(0);
  await notifyPage(page, 'PickerWindowRequest', { ...request, __session: 3 });
  await expect.poll(() => rows.count()).toBe(3);
  await page.keyboard.press('ArrowUp');
  for (const _ of [1, 2, 3, 4]) await page.keyboard.press('ArrowDown');
  await answerPage(page, { getCachedResource: request.resources[2] });
  await page.keyboard.press('Enter');
  await expect.poll(() => sent('openReplacementWindow')).toHaveLength(1);
  expect(await sent('hidePickerWindow')).toHaveLength(1);
  expect((await sent('openReplacementWindow'))[0]).toMatchObject({
    foundDynamicVariables: ['[#name#]'],
    resource: { id: 3, resourceKeyIdentifier: 'sig' },
    fromMultipleResourcesWindow: true,
    captureSeq: 4,
    preferredDisplayId: 7,
  });
});

test('quick access works with the service away, and shows what a snippet holds', async () => {
  const goodbye = row(5, 'bye', 'Goodbye', '<p>So <b>long</b></p>');
  await open('quick-access', { searchCachedResources: [goodbye], getCachedResource: goodbye });
  await page.route('**/api/v1/**', (route) => route.abort());
  await page.reload();
  await page.getByRole('option', { name: 'Goodbye' }).waitFor();
  await page.keyboard.press('ArrowRight');
  await expect.poll(() => page.locator('.preview').innerText()).toContain('So long');
  await page.keyboard.press('Escape');
  expect(await sent('hideQuickAccessWindow')).toHaveLength(1);
  // Nobody needs to hear that the service is away.
  expect(await page.getByRole('alert').count()).toBe(0);
  await page.keyboard.type('bye');
  await page.keyboard.press('Enter');
  await expect.poll(() => sent('pasteResolvedResource')).toHaveLength(1);
  expect((await sent('pasteResolvedResource'))[0]).toMatchObject({ resource: { id: 5 }, quickAccess: true });
});

const option = (label: string) => ({ label, html: `<p>${label}</p>` });
const letter = {
  __session: 1,
  foundDynamicVariables: [],
  tandrivelFillValues: { today: 'Monday' },
  oldClipboard: 'mine',
  expansionPunctuation: '.',
  resource: {
    id: 9,
    key: 'letter',
    type: 'text',
    value:
      '<p>Dear [#title#] [#name#],</p><p></p><p><span data-placeholder="today">x</span> [#first name#] [#2#] [#1#] <span data-placeholder="clipboard-contents">c</span></p>',
    variableChoices: [{ name: 'title', options: [option('Ms.'), option('Dr.')] }],
  },
};

test('a form is filled in with the keyboard, and its text keeps its formatting', async () => {
  await open('replacements');
  await notifyPage(page, 'ReplacementWindowRequest', letter);
  const field = (name: string) => page.getByLabel(`[#${name}#]`);
  await expect.poll(() => field('1').evaluate((element) => element === document.activeElement)).toBe(true);
  await page.keyboard.type('one');
  await page.keyboard.press('Tab');
  await page.keyboard.type('<two>');
  await page.keyboard.press('Enter');
  await page.getByText('Choose an option').waitFor();
  expect(await sent('pasteResolvedResource')).toEqual([]);

  // Enter has led to what is missing.
  await expect
    .poll(() => page.getByRole('combobox').evaluate((element) => element === document.activeElement))
    .toBe(true);
  await page.keyboard.press('ArrowDown');
  await page.getByRole('listbox').waitFor();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await page.getByRole('listbox').waitFor({ state: 'hidden' });
  await page.keyboard.press('Tab');
  await page.keyboard.type('Zoë');
  await endComposition();
  await page.keyboard.press('Shift+Enter');
  expect(await sent('pasteResolvedResource')).toEqual([]);
  // Back at the choice: Enter inserts there too, once something is chosen.
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Enter');
  await expect.poll(() => sent('pasteResolvedResource')).toHaveLength(1);
  expect((await sent('pasteResolvedResource'))[0]).toMatchObject({
    resource: {
      id: 9,
      value:
        '<p>Dear Dr. Zoë,</p><p><br></p><p>Monday [#first name#] &lt;two&gt; one <span data-placeholder="clipboard-contents">c</span></p>',
    },
    fromReplacementsWindow: true,
    expansionPunctuation: '.',
    oldClipboard: 'mine',
  });
  await page.keyboard.press('Escape');
  expect(await sent('dismissReplacementWindow')).toHaveLength(1);
});
