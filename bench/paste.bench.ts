import { startDisplay } from '../e2e/harness/display.ts';
import { startExpander } from '../e2e/harness/expander.ts';
import { openBrowserPage } from '../e2e/harness/targets.ts';
import { atMost, type Bench, noted, percentile } from './figure.ts';

const ROUNDS = 60;
const TRIGGER = ';sig';
const SNIPPET = 'Best regards, Ada. '.repeat(11).slice(0, 200);

/** From the trigger's last key to the last character in a text area, beside the least that any program must do. */
export const bench: Bench = async () => {
  const display = await startDisplay();
  const [expander, other, browser] = await Promise.all([
    startExpander(display),
    startExpander(display),
    openBrowserPage(display),
  ]);
  const { page, textarea } = browser;

  /** Types the trigger, replaces it by `paste`, and answers the milliseconds until the text stands there. */
  const measure = async (paste: () => Promise<{ startedAt: number }>) => {
    await page.$eval(
      '#area',
      (area: HTMLTextAreaElement, [trigger, snippet]) => {
        area.value = trigger!;
        area.oninput = () => {
          if (area.value === snippet) area.dataset.at = String(performance.timeOrigin + performance.now());
        };
        delete area.dataset.at;
      },
      [TRIGGER, SNIPPET],
    );
    const { startedAt } = await paste();
    const arrived = await page.waitForFunction(
      () => document.querySelector<HTMLTextAreaElement>('#area')?.dataset.at,
    );
    return Number(await arrived.jsonValue()) - startedAt;
  };

  await textarea.focus();
  const minimum: number[] = [];
  const expansion: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    await expander.copy({ text: SNIPPET });
    minimum.push(await measure(() => expander.minimum(TRIGGER.length)));
    // What the user has copied belongs to another application, which must be asked for it first.
    await other.copy({ text: 'copied', html: '<b>copied</b>', rtf: '{\\rtf1 copied}' });
    expansion.push(await measure(() => expander.expand(SNIPPET, { typed: TRIGGER.length })));
  }

  await Promise.all([expander, other, browser].map((it) => it.stop()));
  await display.stop();

  const [least, ours] = [percentile(minimum, 0.5), percentile(expansion, 0.5)];
  return [
    noted('bare minimum: same keys, text on the clipboard already', least, 'ms'),
    noted('expansion of 200 characters, median', ours, 'ms'),
    noted('expansion of 200 characters, 95 of 100', percentile(expansion, 0.95), 'ms'),
    atMost('expansion against the minimum', ours / least, 'times', 1.3),
  ];
};
