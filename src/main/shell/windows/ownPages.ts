/** Where the program's own pages live. No window but the Google sign-in ever shows another. */
import { sep } from 'node:path';
import { pathToFileURL } from 'node:url';
import { builtFile } from '#main/shell/programFolder.ts';

/** `npm run dev` serves the pages while they are edited. */
export const developmentServer = process.env.ZQ_PAGES_SERVER;

const root = developmentServer ?? pathToFileURL(builtFile('pages') + sep).href;

export const pageAddress = (page: string): string => new URL(`${page}/index.html`, root).href;

export const isOwnPage = (address: string, pages = root): boolean => {
  try {
    const url = new URL(address);
    const own = new URL(pages);
    return url.protocol === own.protocol && url.host === own.host && url.pathname.startsWith(own.pathname);
  } catch {
    return false;
  }
};
