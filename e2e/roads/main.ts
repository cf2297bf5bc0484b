/**
 * Types on behind each text that a hotkey, a window or an AI command brings, in many applications and sooner or later,
 * and says where a letter was lost or fell elsewhere. npm run roads -- [--roads hotkey,form] [--applications gedit]
 * [--gaps 0,40] [--rounds 1] [--busy], which keeps every core at work meanwhile.
 */
import { parseArgs } from 'node:util';
import { startModelEndpoint } from '#service/testing/modelEndpoint.ts';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { CORRECTION_KEYS, saveCorrection } from '../harness/aiCommand.ts';
import { HOTKEY, QUICK, startHotkeyDesk, TEXTS, THROTTLE_MS, textIn } from '../harness/hotkeyDesk.ts';
import { installedTargets } from '../harness/installedTargets.ts';
import { outsideEnv } from '../harness/outsideEnv.ts';
import { openRealKeys } from '../harness/realKeys.ts';
import type { Target } from '../harness/targets.ts';
import { keepCoresBusy } from '../soak/keepCoresBusy.ts';
import { webEditors } from './webEditors.ts';

const { values } = parseArgs({
  options: {
    roads: { type: 'string', default: '' },
    applications: { type: 'string', default: '' },
    gaps: { type: 'string', default: '0,20,40,60,100,150,200,300,400' },
    rounds: { type: 'string', default: '2' },
    busy: { type: 'boolean', default: false },
  },
});
const KEY_MS = 30;
const CHORD_MS = 150;
const TYPED_ON = ' and so on';
const MODEL_MS = 600;
const OPENS_WITHIN_MS = 10_000;
const ARRIVES_WITHIN_MS = 8000;
/** An editor is asked by a key, which would count as typed on. */
const SETTLES_MS = 400;

const model = await startModelEndpoint((text) => ({ content: text.toUpperCase(), delayMs: MODEL_MS }));
const desk = await startHotkeyDesk({ env: outsideEnv(model.outside), prepare: saveCorrection });
const { display, dashboard, inFront } = desk;

const picked = (wanted: string, names: string[]) => {
  const some = wanted.split(',').filter(Boolean);
  const unknown = some.find((name) => !names.includes(name));
  if (unknown) throw new Error(`There is no "${unknown}", only ${names.join(', ')}.`);
  return some.length > 0 ? some : names;
};
const { page } = desk.browser;
const others: Record<string, () => Promise<Target | null>> = Object.fromEntries([
  ...Object.entries(installedTargets).map(([name, open]) => [name, () => open(display)]),
  ...Object.entries(webEditors).map(([name, open]) => [name, () => open(display, page)]),
]);
const applications: Record<string, Target> = {
  mousepad: desk.targets.editor,
  chromium: desk.targets.textarea,
};
const names = picked(values.applications, [...Object.keys(applications), ...Object.keys(others)]);
const opened: Target[] = [];
for (const name of names) {
  const target = await others[name]?.();
  if (target) opened.push(target);
  if (target) applications[name] = target;
  if (!applications[name]) console.log(`${name} is left out: it is not installed`);
}

const keys = openRealKeys(display);
const type = async (text: string) => {
  for (const letter of text) {
    keys(letter === ' ' ? 'space' : letter);
    await pause(KEY_MS);
  }
};
const call = async (typed: string, hotkey: string) => {
  await type(typed);
  await pause(THROTTLE_MS);
  keys(hotkey);
};
/** As a hand does it: some applications look when Alt comes up, and others at what is typed until then. */
const hold = async (chord: string) => {
  const held = chord.split('+');
  keys.down(...held);
  await pause(CHORD_MS);
  keys.up(...held.toReversed());
};
const throughWindow = async (typed: string, hotkey: string, inWindow: string) => {
  const before = await inFront();
  await type(typed);
  await pause(THROTTLE_MS);
  await hold(hotkey);
  if (!(await waitUntil(async () => (await inFront()) !== before, 50, OPENS_WITHIN_MS)))
    throw new Error('The window does not open');
  await pause(SETTLES_MS);
  await type(inWindow);
  await pause(SETTLES_MS);
  keys('enter');
};
interface Road {
  text: string;
  go(): Promise<void>;
  /** Applications where it leads elsewhere. */
  not?: readonly string[];
}
const roads: Record<string, Road> = {
  hotkey: { text: `x ${TEXTS.sig}`, go: () => call('x sig', HOTKEY) },
  // Each line would stand in a cell of its own.
  steps: { text: `x ${TEXTS.steps}`, go: () => call('x steps', HOTKEY), not: ['calc'] },
  quick: { text: `x ${TEXTS.addr}`, go: () => throughWindow('x ', QUICK, 'addr') },
  picker: { text: 'x Second answer', go: () => throughWindow('x two', HOTKEY, 'econd') },
  form: { text: 'x Dear bob,', go: () => throughWindow('x dear', HOTKEY, 'bob') },
  ai: {
    text: 'X ONE',
    // Nothing can be marked there by keys.
    not: ['xterm'],
    async go() {
      await type('x one');
      keys('ctrl+a');
      await pause(THROTTLE_MS);
      // What is typed before the program has read the marked text takes its place.
      await hold(CORRECTION_KEYS);
    },
  },
};

const countPastes = () =>
  dashboard.evaluate(() => {
    const heard = { all: 0 };
    Object.assign(window, { heard });
    const count = () => {
      heard.all += 1;
    };
    const { api } = window.tandrivel!;
    api.receive('PasteCompletedNotice', count);
    api.receive('TriggerAbortNotice', count);
    api.receive('DebugLine', count);
  });
const pastes = () => dashboard.evaluate(() => (window as unknown as { heard: { all: number } }).heard.all);

const tryOnce = async (road: string, target: Target, gap: number): Promise<string | null> => {
  const { text, go } = roads[road]!;
  const expected = text + TYPED_ON;
  await target.focus();
  const before = await pastes();
  await go();
  await pause(gap);
  await type(TYPED_ON);
  await waitUntil(async () => (await pastes()) > before, 50, ARRIVES_WITHIN_MS);
  await pause(SETTLES_MS);
  const arrived = (await textIn(target, expected)).trimEnd();
  return arrived === expected ? null : arrived;
};

let wrong = 0;
const stopHogs = values.busy ? keepCoresBusy() : () => {};
try {
  await countPastes();
  for (let round = 1; round <= Number(values.rounds); round += 1) {
    for (const road of picked(values.roads, Object.keys(roads))) {
      for (const name of names.filter((it) => it in applications && !roads[road]!.not?.includes(it))) {
        const gaps = values.gaps.split(',').map(Number);
        let right = 0;
        for (const gap of gaps) {
          const arrived = await tryOnce(road, applications[name]!, gap);
          if (arrived === null) right += 1;
          else console.log(`  after ${gap} ms: ${JSON.stringify(arrived)}`);
        }
        wrong += gaps.length - right;
        console.log(`${road} in ${name}: ${right} of ${gaps.length}`);
      }
    }
  }
} finally {
  stopHogs();
  await Promise.all(opened.map((it) => it.stop()));
  await desk.stop();
  await model.stop();
}
process.exit(wrong > 0 ? 1 : 0);
