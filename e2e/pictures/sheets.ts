import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Browser } from 'playwright-core';

const ON_A_SHEET = 4;

/** For eyes: as many at once as can still be read. */
export const drawSheets = async (
  browser: Browser,
  folder: string,
  pictures: ReadonlyMap<string, readonly string[]>,
): Promise<void> => {
  const page = await browser.newPage();
  // Pictures of files show only in a page that is one.
  await page.goto(pathToFileURL(folder).href);
  for (const [kind, paths] of pictures) {
    for (let first = 0; first < paths.length; first += ON_A_SHEET) {
      const images = paths
        .slice(first, first + ON_A_SHEET)
        .map((path) => `<img src="${pathToFileURL(path)}">`)
        .join('');
      await page.setContent(
        `<body style="margin:0;width:max-content;display:grid;grid-template-columns:auto auto;gap:8px;background:#f0f">${images}`,
      );
      await page.waitForFunction(() => [...document.images].every(({ complete }) => complete));
      const number = String(first / ON_A_SHEET + 1).padStart(2, '0');
      await page.locator('body').screenshot({ path: join(folder, `${kind}-${number}.png`) });
    }
  }
  await page.close();
};
