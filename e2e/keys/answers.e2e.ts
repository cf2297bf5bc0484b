/** What the user types on while an AI command that pastes by itself is at work. */
import { afterAll, expect, test } from 'vitest';
import { startModelEndpoint } from '#service/testing/modelEndpoint.ts';
import { pause } from '#shared/pause.ts';
import { CORRECTION_KEYS, saveCorrection } from '../harness/aiCommand.ts';
import { startHotkeyDesk, THROTTLE_MS, textIn } from '../harness/hotkeyDesk.ts';
import { outsideEnv } from '../harness/outsideEnv.ts';
import { openRealKeys } from '../harness/realKeys.ts';
import { typeText } from '../harness/typist.ts';

/** For a moment as long as it takes to type that. */
const MODEL_MS = 500;
const model = await startModelEndpoint((text) => ({ content: text.toUpperCase(), delayMs: MODEL_MS }));
const desk = await startHotkeyDesk({ env: outsideEnv(model.outside), prepare: saveCorrection });
const { display, targets, press } = desk;
afterAll(async () => {
  await desk.stop();
  await model.stop();
});

test('it all stands behind the answer, from the first letter to the last', async () => {
  const keys = openRealKeys(display);
  const chord = CORRECTION_KEYS.split('+');
  const typed = ' and so on and on';
  for (const [round, ms] of [80, 100, 150, 200, 300, 500].entries()) {
    const target = targets[round % 2 ? 'editor' : 'textarea'];
    await target.focus();
    await typeText(display, 'hello', 300);
    await press('ctrl+a');
    await pause(THROTTLE_MS);
    keys.down(...chord);
    // What comes before the program has read the marked text takes its place, as it does without the program.
    await pause(150);
    keys.up(...chord.toReversed());
    await pause(ms);
    for (const letter of typed) {
      keys(letter === ' ' ? 'space' : letter);
      await pause(40);
    }
    // The editor is asked by a key.
    await pause(2000);
    expect([ms, await textIn(target, `HELLO${typed}`)]).toEqual([ms, `HELLO${typed}`]);
  }
}, 90_000);
