// What a library of 20,000 snippets costs beside one of 100: on a new computer, with each saved text, and while writing.
import { mkdtempSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import type { Page } from 'playwright-core';
import { Client, snippet } from '#service/testing/client.ts';
import { PASSWORD, startTestService } from '#service/testing/startTestService.ts';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { startDashboard } from '../e2e/harness/dashboard.ts';
import { startDisplay } from '../e2e/harness/display.ts';
import { signIn, waitForExpansion } from '../e2e/harness/newcomer.ts';
import { startProgram } from '../e2e/harness/program.ts';
import { removeFolder } from '../e2e/harness/removeFolder.ts';
import { startShakyServer } from '../e2e/harness/shakyServer.ts';
import { atMost, type Bench, type Figure, noted, percentile } from './figure.ts';
import { fillLibrary, longTable, withPictures } from './largeLibrary.ts';
import { processTree } from './processes.ts';

/** 20 megabits a second. */
const LINE = 2_500_000;
const BREAKS_AT_MS = [12_000, 25_000];
const BROKEN_MS = 1500;
const ARRIVES_WITHIN_MS = 150_000;
const SAVES = 4;
/** Until a save has been tidied up after. */
const TIDY_MS = 5000;

/** The longest time since then that the main process had none for a key. */
const longestStop = (folder: string, since: number): number => {
  const lines = readdirSync(folder).flatMap((name) =>
    readFileSync(join(folder, name), 'utf8').trim().split('\n'),
  );
  const stops = lines.map((line) => line.split(' '));
  const own = stops.filter(([at, , script]) => Number(at) >= since && script?.endsWith('main.js'));
  return Math.max(0, ...own.map(([, ms]) => Number(ms)));
};

const writtenMegabytes = (pid: number) =>
  Number(/^write_bytes: (\d+)/m.exec(readFileSync(`/proc/${pid}/io`, 'utf8'))?.[1]) / 1e6;

/** Milliseconds from the service's answer to the save until the main process has the new text. */
const untilLive = (page: Page, key: string, words: string) =>
  page.evaluate(
    async ([key, words]) => {
      const cached = () => window.tandrivel!.api.invoke('getCachedResourceByKey', key!);
      while (!(await cached())?.value.includes(words!)) {
        await new Promise((resolve) => setTimeout(resolve, 5));
      }
      const live = performance.now();
      const answers = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
      const saved = answers.findLast(({ name }) => /\/resources\/\d+$/.test(name));
      return live - saved!.responseEnd;
    },
    [key, words],
  );

const save = async (page: Page, key: string, words: string) => {
  await page.getByRole('searchbox').fill(key);
  await page.getByRole('gridcell', { name: `Answer ${key.slice(1)}`, exact: true }).click();
  const text = page.getByRole('dialog').locator('.ProseMirror');
  await text.click();
  await page.keyboard.type(words);
  const live = untilLive(page, key, words);
  await page.keyboard.press('Control+Enter');
  return live;
};

const onNewComputer = async (size: number, isLineBad: boolean): Promise<Figure[]> => {
  const named = (what: string) => `${size.toLocaleString('en')} snippets: ${what}`;
  const stops = mkdtempSync(join(tmpdir(), 'stops-'));
  const line = await startShakyServer();
  const service = await startTestService({ publicUrl: line.url });
  line.leadTo(service.port);
  const { email, id } = await service.signUp('ann');
  const ann = await new Client(
    `http://127.0.0.1:${service.port}${new URL(service.pagesUrl).pathname}`,
  ).signIn(email, PASSWORD);
  await ann.patch(`/secured/users/${id}`, { resourcesTutorial: true, tutorialDone: true });
  const megabytes = fillLibrary(service.service, id, size);
  const display = await startDisplay();
  // Somebody sits there: else the program uses the moment to clear its memory up.
  const hands = setInterval(() => void display.tool('xdotool', 'key', 'Shift_L').catch(() => {}), 1500);
  const program = await startProgram({
    display,
    env: {
      ZQ_API_SERVER: service.pagesUrl,
      STALLS_TO: stops,
      NODE_OPTIONS: `--import=${join(import.meta.dirname, 'stallProbe.ts')}`,
    },
  });
  try {
    const page = await program.page('dashboard');
    if (isLineBad) line.slowDown(LINE);
    const startedAt = Date.now();
    await signIn(page, email);
    await waitForExpansion(page);
    const signedInAt = Date.now();
    const breaks = isLineBad ? BREAKS_AT_MS.map((ms) => startedAt + ms) : [];
    const file = join(program.userDataDir, 'resources.sqlite');
    const arrived = await waitUntil(
      async () => {
        if (Date.now() > (breaks[0] ?? Number.POSITIVE_INFINITY)) {
          breaks.shift();
          await line.be('refused');
          await pause(BROKEN_MS);
          await line.be('reachable');
        }
        const cache = new Database(file, { readonly: true });
        const count = cache.prepare<[], number>('SELECT count(*) FROM resources').pluck().get()!;
        cache.close();
        return count >= size;
      },
      500,
      ARRIVES_WITHIN_MS,
    );
    const seconds = arrived ? (Date.now() - startedAt) / 1000 : Number.POSITIVE_INFINITY;
    const arriving = longestStop(stops, signedInAt);
    // The search index is made, and the log taken in.
    const log = () => statSync(`${file}-wal`, { throwIfNoEntry: false })?.size ?? 0;
    await waitUntil(() => log() < 1e6, 500, ARRIVES_WITHIN_MS);
    await pause(TIDY_MS);

    line.slowDown(Number.POSITIVE_INFINITY);
    await page.evaluate(() => {
      window.location.hash = '#/manage-resources';
    });
    await page.getByRole('searchbox').waitFor();
    const main = processTree(program.pid).find(({ command }) => command.includes('main/main.js'))!;
    const live: number[] = [];
    const written: number[] = [];
    const savingFrom = Date.now();
    for (let at = 1; at <= SAVES; at += 1) {
      const before = writtenMegabytes(main.pid);
      live.push(await save(page, `k${size - at}`, `word${at}`));
      await pause(TIDY_MS);
      written.push(writtenMegabytes(main.pid) - before);
    }
    return [
      isLineBad
        ? atMost(
            named(`${megabytes.toFixed(0)} MB over 20 Mbit/s that break twice`),
            seconds,
            's',
            ARRIVES_WITHIN_MS / 1000,
          )
        : noted(named('until all are there'), seconds, 's'),
      atMost(named('longest stop of the main process while they come'), arriving, 'ms', 20),
      atMost(named('a saved text expands after'), percentile(live, 0.5), 'ms', 100),
      atMost(named('a saved word writes'), Math.max(...written), 'MB', 5),
      atMost(named('longest stop of the main process with a save'), longestStop(stops, savingFrom), 'ms', 20),
    ];
  } finally {
    clearInterval(hands);
    await program.stop();
    await display.stop();
    await line.stop();
    await service.stop();
    removeFolder(stops);
  }
};

/** Milliseconds from each key to the frame that shows it. */
const keyTimes = async (page: Page): Promise<number[]> => {
  await page.evaluate(() => {
    const times: number[] = [];
    Object.assign(window, { times });
    const note = ({ timeStamp }: Event) =>
      requestAnimationFrame(() => {
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = () => times.push(performance.now() - timeStamp);
        port2.postMessage(null);
      });
    window.addEventListener('keydown', note, true);
  });
  for (const key of 'writtenwithoutanypause') {
    await page.keyboard.press(key);
    await pause(80);
  }
  return page.evaluate(() => (window as unknown as { times: number[] }).times);
};

const writing = async (): Promise<Figure[]> => {
  const dashboard = await startDashboard();
  const ada = await dashboard.service.signUp('ada');
  const texts = {
    'a short text': ['<p>Dear customer</p>', 'p'],
    'a text with 30 pictures': [withPictures(1, 170), 'p'],
    'a table of 150 rows': [longTable(1, 150), 'td p'],
  } as const;
  const figures: Figure[] = [];
  for (const [at, [name, [value, place]]] of Object.entries(texts).entries()) {
    await ada.post('/secured/resources', snippet(`w${at}`, { name, type: 'text', value }));
    const page = await dashboard.open(ada, '/manage-resources');
    await page.getByRole('gridcell', { name, exact: true }).click();
    await page.getByRole('dialog').locator(`.ProseMirror ${place}`).first().click();
    await pause(1000);
    figures.push(
      atMost(`a key in ${name} shows after, median`, percentile(await keyTimes(page), 0.5), 'ms', 40),
    );
    await page.close();
  }
  await dashboard.stop();
  return figures;
};

export const bench: Bench = async () => [
  ...(await onNewComputer(100, false)),
  ...(await onNewComputer(20_000, true)),
  ...(await writing()),
];
