/** What the user types on while an AI command that pastes by itself is at work. */
import { afterAll, expect, test } from 'vitest';
import { startModelEndpoint } from '#service/testing/modelEndpoint.ts';
import { pause } from '#shared/pause.ts';
import { CORRECTION_KEYS, saveCorrection } from '../harness/aiCommand.ts';
import { startHotkeyDesk, THROTTLE_MS, textIn } from '../harness/hotkeyDesk.ts';
import { outsideEnv } from '../harness/outsideEnv.ts';
import { openRealKeys } from '../harness/realKeys.ts';
import type { Target } from '../harness/targets.ts';
import { typeText } from '../harness/typist.ts';

/** For a moment as long as it takes to type that. */
const MODEL_MS = 500;
const inCapitals = (text: string) => ({ content: text.toUpperCase(), delayMs: MODEL_MS });
const model = await startModelEndpoint(inCapitals);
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

/** The command is at work on a marked "hello" then. */
const askAbout = async (target: Target) => {
  await target.focus();
  await typeText(display, 'hello', 300);
  await press('ctrl+a');
  await pause(THROTTLE_MS);
  const { length } = model.requests;
  await press(CORRECTION_KEYS);
  await expect.poll(() => model.requests.length).toBe(length + 1);
};

test('an answer waits for the letter under an accent', async () => {
  const keys = openRealKeys(display);
  await display.tool('setxkbmap', 'us', '-variant', 'intl');
  try {
    await askAbout(targets.textarea);
    keys("'");
    await pause(2 * MODEL_MS);
    keys('e');
    expect(await textIn(targets.textarea, 'HELLOé')).toBe('HELLOé');
  } finally {
    await display.tool('setxkbmap', 'us');
  }
}, 30_000);

test.each([
  ['fails', { content: ' ' }, ' and so on', '', ''],
  ['is cancelled while somebody types', { content: 'late', delayMs: 5000 }, ' and so', ' on', ''],
  ['brings half an answer', { content: 'HE', finishReason: 'length' }, ' and\nso', '', '\non'],
])(
  'it stands behind the marked text when the command %s',
  async (_what, answer, typed, after, later) => {
    const keys = openRealKeys(display);
    const letters = async (text: string) => {
      for (const letter of text) {
        keys(letter === ' ' ? 'space' : letter === '\n' ? 'enter' : letter);
        await pause(50);
      }
    };
    model.answer = () => answer;
    for (const target of [targets.editor, targets.textarea]) {
      await askAbout(target);
      await letters(typed);
      // The answer is there by now, and Enter is still meant for the text.
      if (later) await pause(MODEL_MS);
      await letters(later);
      keys('escape');
      await letters(after);
      await pause(1500);
      const expected = `hello${typed}${later}${after}`;
      expect(await textIn(target, expected)).toBe(expected);
    }
    model.answer = inCapitals;
  },
  60_000,
);
