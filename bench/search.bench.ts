// Quick access with a library of 10,000: from each key to the rows that belong to it, in the whole program.
import { setTimeout } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { waitUntil } from '#shared/waitUntil.ts';
import { startDisplay } from '../e2e/harness/display.ts';
import { createAccount, signInElsewhere, switchExpansionOn } from '../e2e/harness/newcomer.ts';
import { startProgram } from '../e2e/harness/program.ts';
import { openRealKeys } from '../e2e/harness/realKeys.ts';
import { atMost, type Bench, noted, percentile } from './figure.ts';

const EMAIL = 'ada@example.org';
const SNIPPETS = 10_000;
/** Each letter, in place of the one before, finds other snippets. */
const TYPED = 'bcdefabcdefa';

/** Milliseconds from the next key in the search field to the first frame with other rows. */
const rowsChange = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const first = () => document.querySelector('[role="option"]')?.textContent;
        const before = first();
        addEventListener(
          'keydown',
          ({ timeStamp }) => {
            const look = () => {
              if (first() !== before) resolve(performance.now() - timeStamp);
              else requestAnimationFrame(look);
            };
            look();
          },
          { once: true, capture: true },
        );
      }),
  );

export const bench: Bench = async () => {
  const display = await startDisplay();
  const program = await startProgram({ display, env: { ZQ_TEST_MODE: '' } });
  const dashboard = await program.page('dashboard');
  await createAccount(dashboard, EMAIL, 'Ada Lovelace');
  await switchExpansionOn(dashboard);
  const ada = await signInElsewhere(program, EMAIL);
  const letters = [...'abcdef'];
  const content = Array.from({ length: SNIPPETS }, (_, at) => {
    return `;${letters[at % 6]}x${at},Dear customer ${at}`;
  }).join('\n');
  await ada.post('/secured/resources-import/commit', { content });
  const isKnown = () =>
    dashboard.evaluate(
      async (size) =>
        Number((await window.tandrivel!.api.invoke('readMatcherDiagnostics')).indexSize) >= size,
      SNIPPETS,
    );
  if (!(await waitUntil(isKnown, 100, 40_000))) throw new Error('The program does not learn the snippets');

  const press = openRealKeys(display);
  const page = await program.page('quick-access');
  press('alt+c');
  await waitUntil(() => page.evaluate(() => document.hasFocus()), 30, 10_000);
  await setTimeout(500);
  const times: number[] = [];
  for (const key of TYPED) {
    press('ctrl+a');
    await setTimeout(50);
    const changed = rowsChange(page);
    await setTimeout(50);
    press(key);
    const time = await Promise.race([changed, setTimeout(2000, null)]);
    if (time !== null) times.push(time);
    await setTimeout(100);
  }
  await program.stop();
  await display.stop();
  return [
    atMost('quick access over 10,000 snippets: from a key to its rows', percentile(times, 0.5), 'ms', 50),
    noted('the same, slowest', Math.max(...times), 'ms'),
  ];
};
