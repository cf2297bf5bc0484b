import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Display, startDisplay } from './harness/display.ts';
import { type Expander, startExpander } from './harness/expander.ts';
import {
  type BrowserPage,
  openBrowserPage,
  openEditor,
  openTerminal,
  type Target,
} from './harness/targets.ts';

let display: Display;
let expander: Expander;
let page: BrowserPage;
let targets: Record<'editor' | 'terminal' | 'textarea', Target>;

beforeAll(async () => {
  display = await startDisplay();
  [expander, page] = await Promise.all([startExpander(display), openBrowserPage(display)]);
  const [editor, terminal] = await Promise.all([openEditor(display), openTerminal(display)]);
  targets = { editor, terminal, textarea: page.textarea };
});
afterAll(async () => {
  await Promise.all([expander.stop(), page.stop(), targets.editor.stop(), targets.terminal.stop()]);
  await display.stop();
});

test.each(['editor', 'terminal', 'textarea'] as const)('%s', async (name) => {
  const target = targets[name];
  await target.focus();
  await display.tool('xdotool', 'key', 'semicolon', 's', 'i', 'g');
  const { result } = await expander.expand('Hello there', { typed: 4 });
  expect(result).toEqual({ pasted: true });
  await new Promise((r) => setTimeout(r, 300));
  expect(await target.text()).toBe('Hello there');
});
