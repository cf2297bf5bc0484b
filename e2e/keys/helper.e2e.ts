import { afterAll, beforeAll, expect, test } from 'vitest';
import { percentile } from '../../bench/figure.ts';
import { type Display, startDisplay } from '../harness/display.ts';
import { type SpeechHelper, startSpeechHelper } from '../harness/speechHelper.ts';
import { openBrowserPage, openEditor, openTerminal, type Target } from '../harness/targets.ts';

let display: Display;
let speech: SpeechHelper;

beforeAll(async () => {
  display = await startDisplay();
  speech = await startSpeechHelper(display);
});
afterAll(async () => {
  speech.helper.stop();
  await display.stop();
});

const HOLDS = 170;
const APPLICATIONS: [string, () => Promise<Target>][] = [
  ['a terminal', () => openTerminal(display)],
  ['an editor', () => openEditor(display)],
  ['a browser', async () => ({ ...(await openBrowserPage(display)).textarea })],
];

test.each(APPLICATIONS)('the chord that is held to speak is told at once in %s', async (_, open) => {
  const target = await open();
  await target.focus();
  const late = await speech.hold(HOLDS);
  expect(await target.text()).toBe('');
  await target.stop();
  // The slowest few show how busy the machine is; `npm run bench answers` holds them.
  expect(percentile(late, 0.5)).toBeLessThan(10);
});
