// My Snippets with a library of 10,000: what the user waits for, from the key to the picture.
import type { Page } from 'playwright-core';
import { createSnippet } from '#service/snippets/saveSnippet.ts';
import { snippetFields } from '#service/snippets/snippetFields.ts';
import { startDashboard } from '../e2e/harness/dashboard.ts';
import { atMost, type Bench, percentile } from './figure.ts';

const SNIPPETS = 10_000;
const RUNS = 10;
const SCROLLED_FRAMES = 120;

/** Milliseconds from the user's act to the first frame that shows the row at the top of the list. */
const untilFirstRow = (page: Page, selector: string, value: string, first: string) =>
  page.evaluate(
    async ([selector, value, first]) => {
      const field = document.querySelector<HTMLInputElement>(selector!)!;
      const write = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!;
      const started = performance.now();
      write.call(field, value);
      field.dispatchEvent(new InputEvent('input', { bubbles: true }));
      const shown = () => document.querySelector('.snippet .name')?.textContent;
      while (shown() !== first) await new Promise(requestAnimationFrame);
      return performance.now() - started;
    },
    [selector, value, first],
  );

/** The time between two frames while the list runs past, ten rows a frame. */
const scroll = (page: Page) =>
  page.evaluate(async (frames) => {
    const list = document.querySelector('[role="rowgroup"]')!;
    const times: number[] = [];
    let last = await new Promise(requestAnimationFrame);
    for (let frame = 0; frame < frames; frame += 1) {
      list.scrollTop += 520;
      const now = await new Promise(requestAnimationFrame);
      times.push(now - last);
      last = now;
    }
    return times;
  }, SCROLLED_FRAMES);

export const bench: Bench = async () => {
  const dashboard = await startDashboard();
  const { service } = dashboard.service;
  const ada = await dashboard.service.signUp('ada');
  service.db.transaction(() => {
    for (let count = 1; count <= SNIPPETS; count += 1) {
      const value = `<p>Dear <strong>customer ${count}</strong>, ${'thank you for writing to us. '.repeat(10)}</p>`;
      const row = { name: `Answer ${count}`, key: `a${count}`, prefix: ';', type: 'text', value };
      createSnippet(service, ada.id, snippetFields.parse(row));
    }
  });

  // As on every day but the first: this computer already has the library.
  const { serverTime } = (await ada.get('/secured/resources/sync')).data;
  const page = await dashboard.open(ada, '/manage-resources', {
    answers: { getResourceCacheSyncTime: serverTime },
  });
  const newest = page.getByRole('gridcell', { name: `Answer ${SNIPPETS}`, exact: true });
  const opened: number[] = [];
  for (let run = 0; run < RUNS; run += 1) {
    await page.reload();
    await newest.waitFor();
    opened.push(await page.evaluate(() => performance.now()));
  }
  const searched: number[] = [];
  for (let run = 0; run < RUNS; run += 1) {
    searched.push(await untilFirstRow(page, '[type="search"]', `answer 77${run}`, `Answer 77${run}9`));
  }
  await untilFirstRow(page, '[type="search"]', '', `Answer ${SNIPPETS}`);
  const frames = await scroll(page);
  await dashboard.stop();
  return [
    atMost('library of 10,000: the page, from nothing to its rows', percentile(opened, 0.5), 'ms', 600),
    atMost(
      'library of 10,000: a letter in the search field, to its rows',
      percentile(searched, 0.5),
      'ms',
      100,
    ),
    atMost('library of 10,000: a frame while scrolling ten rows a frame', percentile(frames, 0.5), 'ms', 17),
  ];
};
