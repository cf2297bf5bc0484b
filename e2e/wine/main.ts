/**
 * npm run windows: the program's Windows side under Wine, with a Notepad and real keys. The figures are how often each
 * is done: npm run windows -- --triggers=40 --busy=120 does only these. Without any, everything is done ten times.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { availableParallelism } from 'node:os';
import { parseArgs } from 'node:util';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { startDisplay } from '../harness/display.ts';
import { openRealKeys } from '../harness/realKeys.ts';
import { runStartScript } from './startScript.ts';
import { AI_KEYS, ANSWER, HOTKEY, SIGNATURE } from './texts.ts';
import { hasWine, NEEDS, startWindowsProgram } from './wine.ts';

const TIMES = 10;
const WITHIN_MS = 5000;
/** One that came later would stand in the next line. */
const BUSY_WITHIN_MS = 20_000;
/** Some 100 words a minute. */
const KEY_EVERY_MS = 120;
const HOLD_MS = 350;
const SETTLES_MS = 300;
const HANGS_MS = 3000;

const KEEP_OUT = [
  'ExcludeClipboardContentFromMonitorProcessing',
  'CanIncludeInClipboardHistory',
  'CanUploadToCloudClipboard',
];

const names = [
  'start',
  'triggers',
  'hotkeys',
  'quick',
  'ai',
  'held',
  'windows',
  'hung',
  'lines',
  'busy',
] as const;
type Series = (typeof names)[number];

const { values } = parseArgs({
  options: Object.fromEntries(names.map((name) => [name, { type: 'string' as const }])),
});
const wanted = names.filter((name) => values[name] !== undefined);
const series = (wanted.length > 0 ? wanted : names).map(
  (name) => [name, Number(values[name] ?? (name === 'start' ? 1 : TIMES))] as const,
);

if (!hasWine()) {
  console.error(NEEDS);
  process.exit(1);
}

const display = await startDisplay();
const program = await startWindowsProgram(display);
const { order } = program;
const keys = openRealKeys(display);

const KEYS: Record<string, string> = { ' ': 'space' };
const type = async (text: string, everyMs = KEY_EVERY_MS) => {
  for (const char of text) {
    keys(KEYS[char] ?? char);
    await pause(everyMs);
  }
};

/** A window that goes may leave the display's keyboard to nobody, while Wine believes that the Notepad has it. */
const notepad = (await display.tool('xdotool', 'search', '--name', 'Notepad')).trim().split('\n').at(-1)!;
const begin = async () => {
  await display.tool('xdotool', 'windowactivate', '--sync', notepad);
  await order('clear');
};

/** Null when the Notepad holds exactly that, else what it holds. */
const fieldHolds = async (expected: string, withinMs = WITHIN_MS): Promise<string | null> => {
  let text = '';
  const isThere = async () => {
    text = await order('text');
    return text === expected;
  };
  return (await waitUntil(isThere, 20, withinMs)) ? null : text;
};

const typeLine = async () => {
  await begin();
  await type('dear ;sig and so on');
  return fieldHolds(`dear ${SIGNATURE} and so on`, BUSY_WITHIN_MS);
};

/** They end with this process, however it ends. */
const BUSY = 'for (const parent = process.ppid; process.ppid === parent; );';
const keepBusy = (): ChildProcess[] =>
  Array.from({ length: availableParallelism() }, () => spawn(process.execPath, ['-e', BUSY]));

/** Each does it once and answers what was wrong. */
const DO: Record<Series, () => Promise<string | null>> = {
  start: () => runStartScript(display),
  async triggers() {
    await begin();
    await type(';sig');
    const wrong = await fieldHolds(SIGNATURE);
    const missing = (await order('clipboardFormats', KEEP_OUT)).length < KEEP_OUT.length;
    return wrong ?? (missing ? 'the snippet would stay in the clipboard history' : null);
  },
  async hotkeys() {
    await begin();
    await type('my sig');
    keys(HOTKEY.toLowerCase());
    return fieldHolds(`my ${SIGNATURE}`);
  },
  async quick() {
    await begin();
    await order('quickAccess');
    return fieldHolds(SIGNATURE);
  },
  async ai() {
    await begin();
    await type('some text');
    keys('shift+home');
    keys(AI_KEYS.toLowerCase());
    return fieldHolds(ANSWER('some text'));
  },
  async held() {
    const before = { ...(await order('told')) };
    const isTold = (kind: 'ptt-down' | 'ptt-up') => async () => (await order('told'))[kind] > before[kind];
    keys.down('ctrl', 'super');
    const down = await waitUntil(isTold('ptt-down'), 5, 1000);
    await pause(HOLD_MS);
    keys.up('super', 'ctrl');
    const up = await waitUntil(isTold('ptt-up'), 5, 1000);
    return down && up ? null : `down ${down}, up ${up}`;
  },
  async windows() {
    await begin();
    await type(';two');
    // What is typed while Wine changes windows is lost on its way from the display.
    const isInFront = async () => (await order('inFront')) === 'MultipleResourcesWindow';
    await waitUntil(isInFront, 20, WITHIN_MS);
    await pause(SETTLES_MS);
    await type('abc');
    const hasText = async () => (await order('windowText', 'MultipleResourcesWindow')) === 'abc';
    const isRight = await waitUntil(hasText, 20, WITHIN_MS);
    const found = `${await order('inFront')}: ${await order('windowText', 'MultipleResourcesWindow')}`;
    await order('hide', 'MultipleResourcesWindow');
    return isRight ? null : `in front ${found}, in Notepad ${await order('text')}`;
  },
  async hung() {
    await begin();
    const found = order('hang', HANGS_MS);
    await pause(SETTLES_MS);
    await type('abc', 50);
    const text = await found;
    return text === 'abc' ? null : text;
  },
  lines: typeLine,
  busy: typeLine,
};

const allowed = { busy: 1 / 120 } as Partial<Record<Series, number>>;
let failed = false;
try {
  await order('copy', 'what the user had copied');
  for (const [name, times] of series) {
    await order('activate', name === 'hotkeys' ? 'hotkey' : 'inline');
    const load = name === 'busy' ? keepBusy() : [];
    const wrong: string[] = [];
    const started = performance.now();
    for (let time = 0; time < times; time += 1) {
      const found = await DO[name]();
      if (found !== null) wrong.push(found);
      // The same hotkey counts once a second, and a second paste too soon is taken for a mistake.
      await pause(['hotkeys', 'quick', 'ai'].includes(name) ? 1100 : 100);
    }
    for (const child of load) child.kill();
    const isGood = wrong.length <= Math.ceil(times * (allowed[name] ?? 0));
    failed ||= !isGood;
    const seconds = ((performance.now() - started) / 1000).toFixed(0);
    console.log(
      `${isGood ? 'good' : 'BAD '} ${name.padEnd(9)} ${times - wrong.length} of ${times} in ${seconds} s`,
    );
    for (const text of wrong) console.log(`       ${JSON.stringify(text)}`);
  }
  await pause(1500);
  const copied = await order('clipboard');
  if (copied !== 'what the user had copied') {
    failed = true;
    console.log(`BAD  the clipboard holds ${JSON.stringify(copied)}`);
  }
} finally {
  await program.stop();
  await display.stop();
}
if (failed) console.log(`Its log: ${program.logFile}`);
process.exit(failed ? 1 : 0);
