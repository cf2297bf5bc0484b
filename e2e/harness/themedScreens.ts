/** Every screen and window in one theme: nothing that keeps people out, and room enough in a small window. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Client } from '#service/testing/client.ts';
import type { Theme } from '#shared/records.ts';
import { type Dashboard, startDashboard } from './dashboard.ts';
import { openFilled, WINDOWS } from './otherWindows.ts';
import { leavePicture } from './picture.ts';
import { SCREENS, show, signUpAda } from './screens.ts';
import { seriousFaults } from './seriousFaults.ts';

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
    await leavePicture(page, `${name}-${theme}`);
    // Whatever is open must not stand before the next screen.
    if (prepare) await page.keyboard.press('Escape');
    expect(faults).toEqual([]);
    expect(width).toBe(viewport.width);
  });

  test.each(WINDOWS)('the window $folder', async (window) => {
    const page = await openFilled(dashboard, ada, window, { theme, viewport });
    const faults = await seriousFaults(page);
    await page.context().close();
    expect(faults).toEqual([]);
  });
};
