import { join } from 'node:path';
import type { Page } from 'playwright-core';

/** Of a state that a test has brought about: who wants to see it names a folder with SCREENS_TO. */
export const leavePicture = async (page: Page, name: string): Promise<void> => {
  const folder = process.env.SCREENS_TO;
  if (folder) await page.screenshot({ path: join(folder, `${name}.png`) });
};
