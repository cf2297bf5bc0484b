/**
 * Dictates again and again while the line breaks, the service restarts, tokens run out, the microphone is pulled out
 * and windows change, and counts what went wrong: node scripts/run.mjs e2e/soak/dictations.ts [count]
 */
import { mkdtemp } from 'node:fs/promises';
import { Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startService } from '#service/startService.ts';
import { startSpeechEndpoint } from '#service/testing/speechEndpoint.ts';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { startDisplay } from '../harness/display.ts';
import { createMicrophone } from '../harness/microphone.ts';
import { createAccount, switchExpansionOn } from '../harness/newcomer.ts';
import { startProgram } from '../harness/program.ts';
import { openRealKeys } from '../harness/realKeys.ts';
import { removeFolder } from '../harness/removeFolder.ts';
import { openTerminal } from '../harness/targets.ts';

const COUNT = Number(process.argv[2] ?? 50);
const CHORD = ['ctrl', 'super'];
const COPIED = 'what the user had copied';

const display = await startDisplay();
const microphone = createMicrophone();
microphone.says('fox');

/** Each recording gets a text of its own, so that a lost, doubled or strayed one shows. */
const heard: { text: string; seconds: number; at: number }[] = [];
const recogniser = await startSpeechEndpoint(async ({ wav }) => {
  const text = `word${heard.length + 1} `;
  await pause(150);
  heard.push({ text, seconds: (wav.length - 44) / 48_000, at: Date.now() });
  return text;
});

const dataDir = await mkdtemp(join(tmpdir(), 'dictations-'));
const start = (port?: number) =>
  startService({
    dataDir,
    port,
    outside: recogniser.outside,
    charges: true,
    accessTokenSeconds: 30,
    pageSecret: 'kept',
    log: () => {},
  });
let service = await start();
const { port, pagesUrl } = service;

const [here, elsewhere] = [await openTerminal(display), await openTerminal(display)];
const program = await startProgram({ display, args: microphone.args, env: { ZQ_API_SERVER: pagesUrl } });
let isOver = false;
void program.ended.then(
  (code) => !isOver && console.log(`the program ended with ${code}:\n${program.log()}`),
);
const dashboard = await program.page('dashboard');
await createAccount(dashboard, 'grace@example.org', 'Grace Hopper');
await switchExpansionOn(dashboard);
const overlay = await program.page('dictation');
await overlay.evaluate(() => {
  const devices = navigator.mediaDevices;
  const open = devices.getUserMedia.bind(devices);
  const streams: MediaStream[] = [];
  Object.assign(window, { streams });
  devices.getUserMedia = async (constraints) => {
    const stream = await open(constraints);
    streams.push(stream);
    return stream;
  };
});
const keys = openRealKeys(display);
// Nobody speaks in the very second of the start.
await pause(3000);

const cutLines = () => {
  // The service runs in this process: its ends of all connections are among its handles.
  const handles = (process as unknown as { _getActiveHandles(): unknown[] })._getActiveHandles();
  for (const handle of handles) if (handle instanceof Socket && handle.localPort === port) handle.destroy();
};
const restart = async () => {
  await service.stop();
  await pause(300);
  service = await start(port);
};
const unplug = () =>
  overlay.evaluate(() => {
    const { streams } = window as unknown as { streams: MediaStream[] };
    for (const track of streams.flatMap((stream) => stream.getTracks())) {
      track.stop();
      track.dispatchEvent(new Event('ended'));
    }
  });

interface Case {
  name: string;
  holdMs: number;
  /** Part of the way through the hold. */
  during?(): unknown;
  afterwards?(): unknown;
  /** What comes of it; by default one text, here. */
  texts?: 0 | 'clipboard' | 'any';
}
const CASES: Case[] = [
  { name: 'plain', holdMs: 1500 },
  { name: 'tap', holdMs: 100, texts: 0 },
  { name: 'short word', holdMs: 600 },
  { name: 'line cut while speaking', holdMs: 2000, during: cutLines },
  { name: 'service restarts while speaking', holdMs: 2500, during: restart },
  { name: 'line cut at the release', holdMs: 1500, afterwards: cutLines },
  { name: 'service restarts at the release', holdMs: 1500, afterwards: restart },
  { name: 'microphone pulled out', holdMs: 2000, during: unplug },
  {
    name: 'window changed after the release',
    holdMs: 1500,
    afterwards: elsewhere.bringToFront,
    texts: 'clipboard',
  },
  { name: 'next press too early', holdMs: 1200, afterwards: () => press(400), texts: 'any' },
];
const LONG: Case = { name: 'longer than a minute', holdMs: 63_000 };

const press = async (ms: number, during?: () => unknown) => {
  keys.down(...CHORD);
  await pause(ms / 2);
  await during?.();
  await pause(ms / 2);
  keys.up(...CHORD);
};
const overlayIsVisible = async () =>
  (await display.tool('xdotool', 'search', '--onlyvisible', '--name', 'Dictation').catch(() => '')).trim() !==
  '';
const clipboard = () => display.tool('xclip', '-o', '-selection', 'clipboard').catch(() => '');
const copy = async (text: string) => {
  await dashboard.evaluate((content) => window.tandrivel?.api.invoke('writeClipboardText', content), text);
};

const faults: string[] = [];
const startMs: number[] = [];
const landMs: number[] = [];
let expected = '';

for (let round = 0; round < COUNT; round += 1) {
  const { name, holdMs, during, afterwards, texts } = round === 24 ? LONG : CASES[round % CASES.length]!;
  const fault = (what: string) => {
    faults.push(`${round + 1} ${name}: ${what}`);
    console.log(`  ${faults.at(-1)}`);
  };
  await here.bringToFront();
  await copy(COPIED);
  const before = heard.length;
  const began = Date.now();
  await press(holdMs, during);
  const heldMs = Date.now() - began;
  await afterwards?.();
  const hasLanded = async () => (await here.text()).length > expected.length;
  const landed = texts !== 0 && texts !== 'clipboard' && (await waitUntil(hasLanded, 5, 15_000));
  const landedAt = Date.now();
  if (!landed) await pause(2500);
  if (!(await waitUntil(async () => !(await overlayIsVisible()), 50, 8000))) fault('the overlay stays');
  await pause(1000);

  const news = heard.slice(before);
  const wanted = texts === 0 || texts === 'clipboard' ? '' : (news.at(-1)?.text.trim() ?? '');
  const text = await here.text();
  if (text !== expected + wanted) fault(`"${text.slice(expected.length)}" instead of "${wanted}"`);
  if (texts !== 0 && news.length === 0) fault('nothing was heard');
  if (texts === 0 && news.length > 0) fault('a tap was heard');
  expected = text;
  if ((await elsewhere.text()) !== '') fault('a text strayed');
  const left = texts === 'clipboard' ? news.at(-1)?.text.trim() : COPIED;
  if ((await clipboard()) !== left) fault(`the clipboard holds "${await clipboard()}"`);
  if (name === 'plain' && news.length === 1) {
    startMs.push(heldMs - news[0]!.seconds * 1000);
    landMs.push(landedAt - news[0]!.at);
  }
  console.log(
    `${round + 1} ${name}: ${news.map(({ seconds }) => `${seconds.toFixed(2)} s`).join(', ') || '–'}`,
  );
}

const charged = service.service.db.value<number>("SELECT count(*) FROM ai_usage WHERE status = 'completed'");
console.log(`${COUNT} dictations, ${heard.length} transcripts, ${charged} charged, ${faults.length} faults`);
const shown = (values: number[]) => values.map((value) => Math.round(value)).join(', ');
console.log(`held but not recorded, in ms: ${shown(startMs)}`);
console.log(`from the recogniser's answer to the text, in ms: ${shown(landMs)}`);
isOver = true;

await Promise.all([program.stop(), here.stop(), elsewhere.stop(), recogniser.stop()]);
await service.stop();
await display.stop();
microphone.remove();
removeFolder(dataDir);
process.exit(faults.length > 0 ? 1 : 0);
