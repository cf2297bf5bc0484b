import type { WebContents } from 'electron';
import { openExternally } from './openExternally.ts';
import { isOwnPage } from './ownPages.ts';

/** Keeps a window on the program's own pages: a remote page would find the bridge waiting for it. */
export const guardNavigation = (page: Pick<WebContents, 'on' | 'setWindowOpenHandler'>): void => {
  page.setWindowOpenHandler(({ url }) => {
    void openExternally(url);
    return { action: 'deny' };
  });
  const keep = (event: { preventDefault(): void }, url: string) => {
    if (isOwnPage(url)) return;
    event.preventDefault();
    void openExternally(url);
  };
  page.on('will-navigate', keep);
  page.on('will-redirect', keep);
};
