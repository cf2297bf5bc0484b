// From the trigger's last key to the last character, in the whole program and beside the least that any must do.
import { setTimeout } from 'node:timers/promises';
import { snippet } from '#service/testing/client.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import type { WindowBridge } from '#shared/windowBridge.ts';
import { startDisplay } from '../e2e/harness/display.ts';
import { type Expander, startExpander } from '../e2e/harness/expander.ts';
import { openGtkTextView } from '../e2e/harness/gtkTextView.ts';
import { createAccount, signInElsewhere, switchExpansionOn } from '../e2e/harness/newcomer.ts';
import { startProgram } from '../e2e/harness/program.ts';
import { openRealKeys } from '../e2e/harness/realKeys.ts';
import { openBrowserPage } from '../e2e/harness/targets.ts';
import { atMost, type Bench, noted, percentile } from './figure.ts';

declare const tandrivel: WindowBridge;

const EMAIL = 'ada@example.org';
const ROUNDS = 10;
/** The program's own time between two expansions: the user's clipboard is back. */
const PAUSE_MS = 900;
const SNIPPET = 'Best regards, Ada. '.repeat(11).slice(0, 200);

interface Field {
  focus(): Promise<unknown>;
  /** The wall clock's milliseconds at which the whole snippet stands there; the field is empty afterwards. */
  arrival(): Promise<number>;
}

export const bench: Bench = async () => {
  const display = await startDisplay();
  const [least, other, browser, gtk] = await Promise.all([
    startExpander(display),
    startExpander(display),
    openBrowserPage(display),
    openGtkTextView(display, SNIPPET.length),
  ]);
  const program = await startProgram({ display, env: { ZQ_TEST_MODE: '' } });
  const dashboard = await program.page('dashboard');
  await createAccount(dashboard, EMAIL, 'Ada Lovelace');
  await switchExpansionOn(dashboard);
  const account = await signInElsewhere(program, EMAIL);
  const saved = await account.post('/secured/resources', snippet('sig', { type: 'code', value: SNIPPET }));
  if (saved.status >= 300) throw new Error(`The service refused the snippet: ${saved.status}`);
  const { data: library } = await account.get('/secured/resources?pageSize=100');
  const isKnown = () =>
    dashboard.evaluate(
      async (size) => Number((await tandrivel.api.invoke('readMatcherDiagnostics')).indexSize) >= size,
      (library as unknown[]).length,
    );
  if (!(await waitUntil(isKnown, 50, 20_000))) throw new Error('The program does not learn the snippet');
  const press = openRealKeys(display);

  const form: Field = {
    focus: browser.textarea.focus,
    async arrival() {
      const at = await browser.page.evaluate(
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
      return at;
    },
  };

  const type = async (keys: string) => {
    for (const key of keys) {
      press(key);
      await setTimeout(30);
    }
  };
  /** What the user has copied belongs to another application, which must be asked for it first. */
  const copyElsewhere = (copier: Expander, text: string) =>
    copier.copy({ text, html: copier === other ? '<b>copied</b>' : '' });

  const measure = async (field: Field) => {
    await field.focus();
    const minimum: number[] = [];
    const expansion: number[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      await copyElsewhere(least, SNIPPET);
      await type(';sih');
      const minimal = field.arrival();
      await setTimeout(50);
      const { startedAt } = await least.minimum(4);
      minimum.push((await minimal) - startedAt);

      await copyElsewhere(other, 'copied');
      await type(';si');
      const expanded = field.arrival();
      await setTimeout(50);
      const pressedAt = performance.timeOrigin + performance.now();
      press('g');
      expansion.push((await expanded) - pressedAt);
      await setTimeout(PAUSE_MS);
    }
    return { minimum, expansion };
  };
  const results = [
    ['a browser form', 1.2, await measure(form)] as const,
    ['a GTK text view', 1.5, await measure(gtk)] as const,
  ];

  await program.stop();
  await Promise.all([least, other, browser, gtk].map((it) => it.stop()));
  await display.stop();

  return results.flatMap(([where, goal, { minimum, expansion }]) => {
    const [lowest, ours] = [percentile(minimum, 0.5), percentile(expansion, 0.5)];
    return [
      noted(`${where}, bare minimum: same keys, text on the clipboard already`, lowest, 'ms'),
      noted(`${where}, from the trigger's last key to the last character, median`, ours, 'ms'),
      noted(`${where}, slowest`, Math.max(...expansion), 'ms'),
      atMost(`${where}, against the minimum`, ours / lowest, 'times', goal),
    ];
  });
};
