/** By itself, since it takes longer than all that runs beside it. */
import { afterAll, beforeAll, test } from 'vitest';
import { type Display, startDisplay } from '../harness/display.ts';
import { MANY_SNIPPETS, typeTriggers } from '../harness/manyTriggers.ts';
import { type MatcherProcess, startMatcher } from '../harness/matcher.ts';
import { openEditor, type Target } from '../harness/targets.ts';

let display: Display;
let matcher: MatcherProcess;
let editor: Target;

beforeAll(async () => {
  display = await startDisplay();
  editor = await openEditor(display);
  matcher = await startMatcher(display);
});
afterAll(async () => {
  await Promise.all([matcher.stop(), editor.stop()]);
  await display.stop();
});

test('200 triggers typed back to back in an editor, at 120 words a minute, all fire', async () => {
  await typeTriggers(display, matcher, editor, MANY_SNIPPETS, 120);
}, 180_000);
