import type { Page } from 'playwright-core';

/** What needs no eye to be seen: texts that are cut, and whatever scrolls sideways. */
export const findLayoutFaults = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    const found = new Set<string>();
    if (document.documentElement.scrollWidth > window.innerWidth) found.add('the page scrolls sideways');
    const main = document.querySelector('main');
    if (
      main &&
      document.documentElement.scrollHeight > window.innerHeight &&
      !document.querySelector('[role=dialog]')
    )
      found.add('the page scrolls beside its content');
    const tell = (element: Element) =>
      `<${element.tagName.toLowerCase()}> "${(element.textContent ?? '').trim().slice(0, 60)}"`;
    for (const element of document.querySelectorAll<HTMLElement>('body *')) {
      if (element.scrollWidth <= element.clientWidth + 1 || element.clientWidth < 3) continue;
      if (!element.checkVisibility({ visibilityProperty: true })) continue;
      const { overflowX } = getComputedStyle(element);
      // Cells and titled texts tell the whole text in a tooltip.
      if (element.closest('[title], [role=gridcell], label, [aria-hidden=true]')) continue;
      if (overflowX === 'auto' || overflowX === 'scroll') found.add(`scrolls sideways: ${tell(element)}`);
      else if (overflowX !== 'visible' && [...element.childNodes].some((node) => node.nodeValue?.trim()))
        found.add(`cut: ${tell(element)}`);
    }
    return [...found];
  });
