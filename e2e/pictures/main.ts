/**
 * npm run pictures -- DIR [words of names] [--languages=de,ru] [--sizes=640x480,900x640] [--light]: every screen and
 * window as a picture, four of them on a sheet, and what is plainly wrong in them as lines.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import type { Page } from 'playwright-core';
import { pause } from '#shared/pause.ts';
import { answerPage, notifyPage, startDashboard } from '../harness/dashboard.ts';
import { openFilled, WINDOWS } from '../harness/otherWindows.ts';
import { SCREENS, show, signUpAda } from '../harness/screens.ts';
import { findLayoutFaults } from './findLayoutFaults.ts';
import { drawSheets } from './sheets.ts';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    languages: { type: 'string', default: 'de,ru,en' },
    sizes: { type: 'string', default: '640x480,900x640,1280x800' },
    light: { type: 'boolean', default: false },
  },
});
const [to, ...words] = positionals;
if (!to) throw new Error('Name the folder that the pictures go to.');
const folder = resolve(to);
const theme = values.light ? 'light' : 'dark';
const languages = values.languages.split(',');
const sizes = values.sizes.split(',').map((size) => {
  const [width = 0, height = 0] = size.split('x').map(Number);
  return { width, height };
});
/** In which the screens are made ready; the tests do it in about the same. */
const viewport = { width: 900, height: 640 };

const tableOf = (language: string): unknown =>
  JSON.parse(readFileSync(join(import.meta.dirname, `../../src/shared/locales/${language}.json`), 'utf8'));

/** A page stays as it is when its language changes, so a screen is made ready once, by its English names. */
const speak = async (page: Page, language: string) => {
  await answerPage(page, { readLanguageTexts: tableOf(language) });
  await notifyPage(page, 'broadcastLocaleChange', language);
  await page.waitForFunction((code) => document.documentElement.lang === code, language);
};

const pictures = new Map<string, string[]>();
const faults: string[] = [];
const take = async (page: Page, name: string) => {
  for (const language of languages) {
    await speak(page, language);
    for (const size of sizes) {
      await page.setViewportSize(size);
      // Menus, charts and tables follow a moment later.
      await pause(350);
      const kind = `${language}-${size.width}x${size.height}`;
      const path = join(folder, kind, `${name}.png`);
      await page.screenshot({ path });
      pictures.set(kind, [...(pictures.get(kind) ?? []), path]);
      for (const fault of await findLayoutFaults(page)) faults.push(`${name}, ${kind}: ${fault}`);
    }
  }
  await page.setViewportSize(viewport);
  await speak(page, 'en');
};

const isWanted = (name: string) => words.length === 0 || words.some((word) => name.includes(word));
const names = [...SCREENS.map(({ name }) => name), ...WINDOWS.map((window) => window.folder)];
if (!names.some(isWanted)) {
  console.error(`No screen or window is named so. There are: ${names.join(', ')}.`);
  process.exit(2);
}

mkdirSync(folder, { recursive: true });
const dashboard = await startDashboard({}, undefined, { scrollbars: true });
try {
  const ada = await signUpAda(dashboard);
  for (const account of [null, ada]) {
    const page = await dashboard.open(account, '/', { theme, viewport });
    await page.getByRole('heading', { level: 1 }).waitFor();
    for (const screen of SCREENS.filter(({ name }) => isWanted(name))) {
      if (!screen.signedOut !== !!account) continue;
      try {
        await show(page, screen);
        await take(page, screen.name);
      } catch (error) {
        faults.push(`${screen.name} did not open: ${error}`);
      }
      if (screen.prepare) await page.keyboard.press('Escape');
    }
    await page.context().close();
  }
  for (const window of WINDOWS) {
    // The popup gets its texts from the other windows.
    if (window.folder === 'suggestions' || !isWanted(window.folder)) continue;
    const page = await openFilled(dashboard, ada, window, { theme, viewport });
    await take(page, `window ${window.folder}`);
    await page.context().close();
  }
  await drawSheets(dashboard.browser, folder, pictures);
} finally {
  await dashboard.stop();
}
writeFileSync(join(folder, 'faults.txt'), faults.map((fault) => `${fault}\n`).join(''));
console.log(faults.join('\n') || 'Nothing is cut, and nothing scrolls sideways.');
console.log(`The pictures are in ${folder}`);
