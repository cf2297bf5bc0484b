// From the hotkey to the last character of its snippet, and from the wish for a window to the keyboard in its field.
import { setTimeout } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { startDisplay } from '../e2e/harness/display.ts';
import { startExpander } from '../e2e/harness/expander.ts';
import { becomeHotkeyUser } from '../e2e/harness/hotkeyUser.ts';
import { startProgram } from '../e2e/harness/program.ts';
import { openRealKeys } from '../e2e/harness/realKeys.ts';
import { openBrowserPage } from '../e2e/harness/targets.ts';
import { typeText } from '../e2e/harness/typist.ts';
import { atMost, type Bench, noted, percentile } from './figure.ts';

const ROUNDS = 8;
const WINDOW_ROUNDS = 6;
const SNIPPET = 'Best regards, Ada. '.repeat(11).slice(0, 200);
/** Until the copy has settled. */
const SET_WAIT_MS = 20;
/** Between two presses of the hotkey. */
const PAUSE_MS = 1100;

/** A round that fails says so; it must not keep the others from being measured. */
const within = async (time: Promise<number>): Promise<number> =>
  Promise.race([time, setTimeout(5000, Number.POSITIVE_INFINITY)]);

const now = () => performance.timeOrigin + performance.now();

const arrival = (page: Page) =>
  page.evaluate(
    (length) =>
      new Promise<number>((resolve) => {
        const area = document.querySelector<HTMLTextAreaElement>('#area')!;
        area.oninput = () => {
          if (area.value.length !== length) return;
          resolve(performance.timeOrigin + performance.now());
          area.value = '';
        };
      }),
    SNIPPET.length,
  );

/** Resolves when the window is there, the search field has the keyboard and the page has painted. */
const fieldReady = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const end = window.tandrivel!.api.receive('QuickAccessSignals', (signal) => {
          if (signal !== 'focus') return;
          end();
          requestAnimationFrame(() => {
            const hasKeyboard = document.hasFocus() && document.activeElement?.matches('input');
            resolve(hasKeyboard ? performance.timeOrigin + performance.now() : Number.POSITIVE_INFINITY);
          });
        });
      }),
  );

/** How long the service took for its latest answer. */
const serviceTime = (page: Page) =>
  page.evaluate(() => {
    const answers = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
    const latest = answers.findLast(({ name }) => name.includes('execute-resource'));
    return latest ? latest.responseEnd - latest.startTime : 0;
  });

export const bench: Bench = async () => {
  const display = await startDisplay();
  const [least, browser] = await Promise.all([startExpander(display), openBrowserPage(display)]);
  const program = await startProgram({ display, env: { ZQ_TEST_MODE: '' } });
  const dashboard = await program.page('dashboard');
  await becomeHotkeyUser(dashboard, [['sig', SNIPPET]], {
    hotkey: 'CommandOrControl+Shift+E',
    previewHotkey: 'CommandOrControl+Shift+Y',
  });
  const press = openRealKeys(display);

  await browser.textarea.focus();
  const minimum: number[] = [];
  const expansion: number[] = [];
  const service: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    await least.copy({ text: `copied ${round}` });
    await typeText(display, 'sig', 300);
    const minimal = arrival(browser.page);
    await setTimeout(50);
    const { startedAt } = await least.hotkeyMinimum(SNIPPET);
    minimum.push((await within(minimal)) - startedAt);

    await typeText(display, 'sig', 300);
    const expanded = arrival(browser.page);
    await setTimeout(PAUSE_MS);
    const pressedAt = now();
    press('ctrl+shift+e');
    expansion.push((await within(expanded)) - pressedAt);
    service.push(await serviceTime(dashboard));
    await setTimeout(100);
  }

  const quickAccess = await program.page('quick-access');
  const windows: number[] = [];
  for (let round = 0; round < WINDOW_ROUNDS; round += 1) {
    const ready = fieldReady(quickAccess);
    await setTimeout(100);
    const askedAt = await dashboard.evaluate(() => {
      window.tandrivel!.api.send('toggleQuickAccessWindow', { state: true });
      return performance.timeOrigin + performance.now();
    });
    windows.push((await within(ready)) - askedAt);
    await setTimeout(300);
    press('escape');
    await setTimeout(400);
  }

  await program.stop();
  await Promise.all([least, browser].map((it) => it.stop()));
  await display.stop();

  const [lowest, ours, answer] = [minimum, expansion, service].map((values) => percentile(values, 0.5)) as [
    number,
    number,
    number,
  ];
  return [
    noted('bare minimum: select the word, copy, read, paste', lowest, 'ms'),
    noted('from the hotkey to the last of 200 characters, median', ours, 'ms'),
    noted('of which the service needs for its answer', answer, 'ms'),
    atMost('the program itself, against the minimum', (ours - answer - SET_WAIT_MS) / lowest, 'times', 1.3),
    atMost('quick access, from the wish to the keyboard in its field', percentile(windows, 0.5), 'ms', 100),
  ];
};
