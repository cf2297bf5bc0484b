// What comes from outside: how soon an AI answer or a spoken sentence stands in the text, and the microphone is open.
import { setTimeout } from 'node:timers/promises';
import { startModelEndpoint } from '#service/testing/modelEndpoint.ts';
import { startSpeechEndpoint } from '#service/testing/speechEndpoint.ts';
import { CORRECTION_KEYS, saveCorrection } from '../e2e/harness/aiCommand.ts';
import { startDisplay } from '../e2e/harness/display.ts';
import { createMicrophone } from '../e2e/harness/microphone.ts';
import { createAccount, signInElsewhere, switchExpansionOn } from '../e2e/harness/newcomer.ts';
import { outsideEnv } from '../e2e/harness/outsideEnv.ts';
import { startProgram } from '../e2e/harness/program.ts';
import { openRealKeys } from '../e2e/harness/realKeys.ts';
import { startSpeechHelper } from '../e2e/harness/speechHelper.ts';
import { type BrowserPage, openBrowserPage } from '../e2e/harness/targets.ts';
import { atMost, type Bench, percentile } from './figure.ts';

const EMAIL = 'ada@example.org';
const ROUNDS = 4;
const HOLDS = 100;
const HOLD_MS = 700;
/** The program's own waits before it pastes: for the window to go, and for the keys to be up. */
const AI_WAITS_MS = 370;
const SPEECH_WAITS_MS = 255;
const BEYOND_WAITS_MS = 50;
const BYTES_A_MS = 48;
const WAV_HEADER = 44;

/** The wall clock's milliseconds at which the field holds the text. */
const arrival = ({ page }: BrowserPage, text: string) =>
  page.evaluate(
    (wanted) =>
      new Promise<number>((resolve) => {
        const area = document.querySelector<HTMLTextAreaElement>('#area')!;
        area.oninput = () => area.value === wanted && resolve(Date.now());
      }),
    text,
  );
const within = (time: Promise<number>) => Promise.race([time, setTimeout(8000, Number.POSITIVE_INFINITY)]);

export const bench: Bench = async () => {
  const display = await startDisplay();
  const speechKey = await startSpeechHelper(display);
  const told = await speechKey.hold(HOLDS);
  speechKey.helper.stop();

  const microphone = createMicrophone();
  microphone.says('fox');
  let answeredAt = 0;
  let recordedMs = 0;
  const answer = (text: string) => {
    answeredAt = Date.now();
    return text;
  };
  const model = await startModelEndpoint((marked) => answer(marked.replace('teh', 'the')));
  let spoken = '';
  const recogniser = await startSpeechEndpoint(({ wav }) => {
    recordedMs = (wav.length - WAV_HEADER) / BYTES_A_MS;
    return answer(spoken);
  });
  const browser = await openBrowserPage(display);
  const program = await startProgram({
    display,
    args: microphone.args,
    env: { ZQ_TEST_MODE: '', ...outsideEnv(model.outside, recogniser.outside) },
  });
  const dashboard = await program.page('dashboard');
  await createAccount(dashboard, EMAIL, 'Ada Lovelace');
  await dashboard.getByRole('button', { name: 'Create Snippet' }).waitFor();
  await saveCorrection(await signInElsewhere(program, EMAIL));
  await dashboard.reload();
  await switchExpansionOn(dashboard);
  await program.page('dictation');
  // Nobody speaks in the very second of the start.
  await setTimeout(3000);

  const corrected: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    await browser.textarea.focus();
    await display.tool('xdotool', 'type', `teh parts ${round}`);
    const there = arrival(browser, `the parts ${round}`);
    await display.tool('xdotool', 'key', '--delay', '30', 'ctrl+a', CORRECTION_KEYS);
    corrected.push((await within(there)) - answeredAt);
    await setTimeout(1000);
  }

  const keys = openRealKeys(display);
  const dictated: number[] = [];
  const opened: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    await browser.textarea.focus();
    spoken = `Sentence ${round}.`;
    const there = arrival(browser, spoken);
    const began = performance.now();
    keys.down('ctrl', 'super');
    await setTimeout(HOLD_MS);
    keys.up('ctrl', 'super');
    const heldMs = performance.now() - began;
    dictated.push((await within(there)) - answeredAt);
    opened.push(heldMs - recordedMs);
    await setTimeout(1000);
  }

  await program.stop();
  await Promise.all([browser, model, recogniser].map((it) => it.stop()));
  await display.stop();
  microphone.remove();
  return [
    atMost(
      'AI answer until it replaces the marked text, median',
      percentile(corrected, 0.5),
      'ms',
      AI_WAITS_MS + BEYOND_WAITS_MS,
    ),
    atMost(
      'recognised sentence until it stands in the text, median',
      percentile(dictated, 0.5),
      'ms',
      SPEECH_WAITS_MS + BEYOND_WAITS_MS,
    ),
    atMost('key to speak until the microphone records, slowest', Math.max(...opened), 'ms', 100),
    atMost('key to speak told to the program, 99 of 100', percentile(told, 0.99), 'ms', 10),
  ];
};
