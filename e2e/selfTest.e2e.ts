/** The keyboard self-test on the ten layouts that most people have; `npm run sweep` walks them all. */
import { expect, test } from 'vitest';
import type { WindowBridge } from '#shared/windowBridge.ts';
import { startDisplay } from './harness/display.ts';
import { createAccount } from './harness/newcomer.ts';
import { startProgram } from './harness/program.ts';
import { sweepKeyboards } from './harness/sweep.ts';

declare const tandrivel: WindowBridge;

const LAYOUTS = ['us', 'in', 'latam', 'br', 'ru', 'fr', 'de', 'tr', 'ara', 'jp'];

test(
  'the demo expands on each layout, by its trigger and by the hotkey, and the layout is the old one afterwards',
  async () => {
    const { report, layoutAfter, log } = await sweepKeyboards({ layouts: LAYOUTS });
    const failed = report.layouts.flatMap(({ id, status, skipped, checks }) =>
      status === 'fail' || status === 'skip' ? [{ id, skipped, checks }] : [],
    );
    expect(failed, log.slice(-3000)).toEqual([]);
    expect(report.layouts).toHaveLength(LAYOUTS.length);
    expect(layoutAfter).toBe('us');
  },
  LAYOUTS.length * 60_000,
);

test('whoever breaks it off has their own layout and library back', async () => {
  const display = await startDisplay();
  await display.tool('setxkbmap', '-layout', 'us,ru', '-variant', ',phonetic');
  const layout = () => display.tool('setxkbmap', '-query');
  const before = await layout();
  const program = await startProgram({ display, env: { ZQ_SWEEP_LAYOUTS: 'gb,de' } });
  const page = await program.page('dashboard');
  const library = () => page.evaluate(() => tandrivel.api.invoke('getAllCachedResources'));
  await createAccount(page, 'ada@example.org', 'Ada Lovelace');
  await expect.poll(library).toHaveLength(2);
  const had = await library();

  await page.evaluate(() => window.location.assign('#/keyboard-test'));
  const begin = page.getByRole('button', { name: 'Test all layouts' });
  await begin.click();
  await expect.poll(library, { timeout: 20_000 }).toHaveLength(3);
  expect(await layout()).not.toBe(before);
  await page.reload();
  await begin.waitFor();
  await expect.poll(layout).toBe(before);
  expect(await library()).toEqual(had);
  await program.stop();
  await display.stop();
}, 120_000);
