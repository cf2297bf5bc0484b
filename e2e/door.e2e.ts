import { afterAll, beforeAll, expect, test } from 'vitest';
import { waitUntil } from '#shared/waitUntil.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { type Expander, startExpander } from './harness/expander.ts';
import { startPaster } from './harness/paster.ts';
import { openBrowserPage, openEditor, openTerminal, type Target } from './harness/targets.ts';

let display: Display;
let paster: Awaited<ReturnType<typeof startPaster>>;
/** The application in which the user copies. */
let other: Expander;
let targets: Record<'editor' | 'terminal' | 'textarea', Target>;

beforeAll(async () => {
  display = await startDisplay();
  const [editor, terminal, page] = await Promise.all([
    openEditor(display),
    openTerminal(display),
    openBrowserPage(display),
  ]);
  [paster, other] = await Promise.all([startPaster(display), startExpander(display)]);
  targets = { editor, terminal, textarea: page.textarea };
});
afterAll(async () => {
  await Promise.all([paster, other, ...Object.values(targets)].map((it) => it.stop()));
  await display.stop();
});

const textIn = async (target: Target, expected: string) => {
  await waitUntil(async () => (await target.text()) === expected, 50, 3000);
  return target.text();
};
const PASTED = { pasted: true };

test.each(['editor', 'terminal', 'textarea'] as const)(
  'a window of ours pastes into the %s from which it was opened',
  async (name) => {
    const copied = { text: 'copied', html: '<b>copied</b>' };
    await other.copy(copied);
    for (const text of ['first', 'second']) {
      await targets[name].focus();
      expect(await paster.show()).toBe(true);
      // No user is as quick as this test: the first text may still be on its way into the application.
      const pasted = await paster.paste({ pieces: [{ text }], fromWindow: true, whenBusy: 'wait' });
      expect(pasted).toEqual(PASTED);
      expect(await textIn(targets[name], text)).toBe(text);
    }
    await waitUntil(async () => (await other.read()).html === copied.html, 50, 2000);
    expect(await other.read()).toMatchObject(copied);
  },
);

test('who changes windows between two pieces finds nothing in the other one, and the copy is there', async () => {
  await other.copy({ text: 'copied' });
  await targets.editor.focus();
  await targets.terminal.focus();
  const pasting = paster.paste({ pieces: [{ text: 'one' }, { key: 'tab' }, { text: 'two' }] });
  await waitUntil(async () => (await targets.terminal.text()) === 'one', 10, 3000);
  await targets.editor.bringToFront();
  expect(await pasting).toMatchObject({ pasted: false, reason: 'refused' });
  expect([await targets.editor.text(), (await other.read()).text]).toEqual(['', 'copied']);
});

test('a second paste is dropped while the first is on its way, or waits for its end', async () => {
  await targets.terminal.focus();
  const [one, dropped, two] = await Promise.all([
    paster.paste({ pieces: [{ text: 'one' }, { key: 'tab' }] }),
    paster.paste({ pieces: [{ text: 'dropped' }] }),
    paster.paste({ pieces: [{ text: 'two' }], whenBusy: 'wait' }),
  ]);
  expect([one, dropped, two]).toEqual([PASTED, { pasted: false, reason: 'busy' }, PASTED]);
  expect(await textIn(targets.terminal, 'one\ttwo')).toBe('one\ttwo');
});
