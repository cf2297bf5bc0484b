/** Every screen in a language with longer words: nothing is cut off, and nothing stays in English. */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { type Dashboard, startDashboard } from '../harness/dashboard.ts';
import { buildForeignPages, findTextFaults, listenForWords } from '../harness/madeUpLanguage.ts';
import { leavePicture } from '../harness/picture.ts';
import { removeFolder } from '../harness/removeFolder.ts';
import { SCREENS, show, signUpAda } from '../harness/screens.ts';

const viewport = { width: 900, height: 640 };
/** Names, keys, the libraries' own controls, and what only screen readers get in English. */
const KNOWN = new RegExp(
  [
    /Tandrivel (?:Raradi|Suggest|Zazazo)|DU Ruvavo|Ctrl|Shift|Super|English/,
    /^(?:Open|Close|Clear|Sort|Remove sorting from.*|Sort .* order|Select all rows|Rows per page:|Go to .* page)$/,
    /^\d+–\d+ of \d+$/,
    // The country of a phone number.
    /^US$/,
    /^Hotkey .*|^Toggle|.*theme.* selected$/,
    /[A-Z][a-z]{2} \d+(?:st|nd|rd|th), \d{4} .*[AP]M|\d\d:\d\d [AP]M/,
  ]
    .map(({ source }) => source)
    .join('|'),
);
let pages: string;
let dashboard: Dashboard;
let words = new Set<string>();
let signedIn: Page;
let signedOut: Page;
beforeAll(async () => {
  pages = await buildForeignPages();
  dashboard = await startDashboard({}, pages);
  signedIn = await dashboard.open(await signUpAda(dashboard), '/', { viewport });
  words = listenForWords(signedIn);
  await signedIn.reload();
  signedOut = await dashboard.open(null, '/', { viewport });
  for (const page of [signedIn, signedOut]) await page.getByRole('heading', { level: 1 }).waitFor();
});
afterAll(async () => {
  await dashboard?.stop();
  removeFolder(pages);
});

// A list of packages has only names.
test.each(SCREENS.filter(({ name }) => name !== 'notices'))('$name', async (screen) => {
  const page = screen.signedOut ? signedOut : signedIn;
  // Whatever is open must not stand before the next screen, also when this one fails.
  onTestFinished(() => page.keyboard.press('Escape').then(() => page.keyboard.press('Escape')));
  await show(page, screen);
  const width = await page.evaluate(() => document.documentElement.scrollWidth);
  await leavePicture(page, `${screen.name}-longer`);
  // What people wrote is known once the service's answer has been read.
  await expect.poll(() => findTextFaults(page, KNOWN, words)).toEqual({ untranslated: [], cut: [] });
  expect(width).toBe(viewport.width);
});
