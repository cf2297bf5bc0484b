/** Every screen and window in one theme: nothing that keeps people out, and room enough in a small window. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Client } from '#service/testing/client.ts';
import type { NoticeName } from '#shared/messages.ts';
import type { Theme } from '#shared/records.ts';
import { type Dashboard, notifyPage, startDashboard } from './dashboard.ts';
import { SCREENS, show, signUpAda } from './screens.ts';
import { seriousFaults } from './seriousFaults.ts';

const snippet = (id: number, key: string, value: string, more = {}) => ({
  ...{ id, key, prefix: ';', name: 'A name', value, type: 'text', teamId: null, ...more },
});
const suggestion = { id: 1, literal: ';sig', name: 'Signature', preview: 'Best regards', matchKind: 'key' };
const choice = { name: 'by', options: [{ label: 'Post', html: '<p>post</p>' }] };

/** The other windows, each with the notice that fills it. */
const WINDOWS: [folder: string, notice: NoticeName, payload: unknown][] = [
  ['quick-access', 'QuickAccessSignals', 'focus'],
  ['preview', 'PreviewRequest', { resourceKeyIdentifier: 'h' }],
  [
    'picker',
    'PickerWindowRequest',
    { resources: [snippet(1, 'a', 'x'), snippet(2, 'a', 'y')], __session: 1 },
  ],
  [
    'replacements',
    'ReplacementWindowRequest',
    {
      foundDynamicVariables: [],
      resource: snippet(3, 'b', '<p>[#who#] [#by#]</p>', { variableChoices: [choice] }),
      __session: 1,
    },
  ],
  [
    'ai-command',
    'AICommandWindowData',
    {
      ...{ accelerator: 'Ctrl+F7', selectedText: 'teh', selectedHtml: '', selectedRtf: '' },
      ...{ loading: false, fromAIEnhance: true, timestamp: 1 },
    },
  ],
  [
    'suggestions',
    'SuggestionCardModel',
    {
      ...{ word: 'sig', items: [suggestion], selectedIndex: 0, fresh: false },
      ...{ saveOffer: null, recall: null, arrows: true },
    },
  ],
];

export const checkScreens = (theme: Theme): void => {
  const viewport = { width: 900, height: 700 };
  let dashboard: Dashboard;
  let ada: Client;
  let signedIn: Page;
  let signedOut: Page;
  beforeAll(async () => {
    dashboard = await startDashboard();
    ada = await signUpAda(dashboard);
    signedIn = await dashboard.open(ada, '/', { theme, viewport });
    signedOut = await dashboard.open(null, '/', { theme, viewport });
    for (const page of [signedIn, signedOut]) await page.getByRole('heading', { level: 1 }).waitFor();
  });
  afterAll(() => dashboard?.stop());

  test.each(SCREENS)('$name', async (screen) => {
    const { name, prepare } = screen;
    const page = screen.signedOut ? signedOut : signedIn;
    await show(page, screen);
    const faults = await seriousFaults(page);
    const width = await page.evaluate(() => document.documentElement.scrollWidth);
    if (process.env.SCREENS_TO) {
      await page.screenshot({ path: `${process.env.SCREENS_TO}/${name}-${theme}.png` });
    }
    // Whatever is open must not stand before the next screen.
    if (prepare) await page.keyboard.press('Escape');
    expect(faults).toEqual([]);
    expect(width).toBe(viewport.width);
  });

  test.each(WINDOWS)('the window %s', async (window, notice, payload) => {
    const page = await dashboard.open(ada, '/', { theme, viewport, window });
    const root = page.locator('[id$=WindowRoot]');
    // It hears nothing before it is drawn; the suggestions are drawn only once they have heard.
    await expect.poll(() => root.evaluate((element) => element.childElementCount)).toBeGreaterThan(0);
    await page.waitForTimeout(300);
    await notifyPage(page, notice, payload);
    await expect.poll(() => root.innerText()).not.toBe('');
    const faults = await seriousFaults(page);
    await page.context().close();
    expect(faults).toEqual([]);
  });
};
