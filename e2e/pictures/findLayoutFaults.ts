import type { Page } from 'playwright-core';

/** What needs no eye to be seen: texts that are cut, and whatever scrolls sideways. */
export const findLayoutFaults = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    const found = new Set<string>();
    if (document.documentElement.scrollWidth > window.innerWidth) found.add('the page scrolls sideways');
    const main = document.querySelector('main');
    const scrolls = (element: Element | null) => !!element && element.scrollHeight > element.clientHeight;
    if (scrolls(document.documentElement) && scrolls(main)) found.add('two scrollbars side by side');
    const tell = (element: Element) =>
      `<${element.tagName.toLowerCase()}> "${(element.textContent ?? '').trim().slice(0, 60)}"`;
    for (const element of document.querySelectorAll<HTMLElement>('body *')) {
      if (element.scrollWidth <= element.clientWidth + 1 || element.clientWidth < 3) continue;
      if (!element.checkVisibility({ visibilityProperty: true })) continue;
      const { overflowX } = getComputedStyle(element);
      // What names a row stays in sight there.
      if (element.closest('.MuiDataGrid-main') && location.hash.startsWith('#/admin-dashboard')) continue;
      // Cells and titled texts tell the whole text in a tooltip.
      if (element.closest('[title], [role=gridcell], [aria-hidden=true]')) continue;
      if (overflowX === 'auto' || overflowX === 'scroll') found.add(`scrolls sideways: ${tell(element)}`);
      else if (overflowX !== 'visible' && [...element.childNodes].some((node) => node.nodeValue?.trim()))
        found.add(`cut: ${tell(element)}`);
    }
    return [...found];
  });
