// What a signed-in user has of the program all day: how soon triggers work after a start, and what it costs to rest.
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { waitUntil } from '#shared/waitUntil.ts';
import { type Display, startDisplay } from '../e2e/harness/display.ts';
import {
  closeDashboard,
  createAccount,
  signInElsewhere,
  switchExpansionOn,
  writeSnippet,
} from '../e2e/harness/newcomer.ts';
import { hideAiWindow, openWindow, WINDOWS } from '../e2e/harness/openWindow.ts';
import { type Program, startProgram } from '../e2e/harness/program.ts';
import { removeFolder } from '../e2e/harness/removeFolder.ts';
import { openTerminal, type Target } from '../e2e/harness/targets.ts';
import { atMost, type Bench, type Figure, noted } from './figure.ts';
import {
  isHelper,
  isMainProcess,
  isService,
  memoryTogether,
  nameOf,
  type ProcessFacts,
  processTree,
} from './processes.ts';

const STARTS = 3;
const GIVE_UP_MS = 20_000;
/** Windows that were used are made anew behind their back, and for half a minute the browser clears up its memory. */
const SETTLE_MS = 45_000;
const REST_MS = 30_000;
const LOOKED_AT_MS = 500;
/** More than a window's list shows at once. */
const SNIPPETS = 40;

/** Types the trigger again and again until the snippet stands there. The program's window comes to the front meanwhile. */
const untilExpanded = async (display: Display, terminal: Target): Promise<number> => {
  const began = performance.now();
  while (performance.now() - began < GIVE_UP_MS) {
    await terminal.bringToFront();
    await display.tool('xdotool', 'key', '--delay', '5', 'semicolon', 's', 'i', 'g', 'space');
    if ((await terminal.text()).includes('regards')) return performance.now() - began;
  }
  throw new Error('The trigger never expanded');
};

/** Stops the service as soon as it begins, as on a computer that has much to do; answers how to let it go on. */
const holdServiceBack = async (program: Program) => {
  let service: ProcessFacts | undefined;
  const hasBegun = () => {
    service = processTree(program.pid).find(isService);
    return service !== undefined;
  };
  await waitUntil(hasBegun, 5, GIVE_UP_MS);
  process.kill(service!.pid, 'SIGSTOP');
  return () => process.kill(service!.pid, 'SIGCONT');
};

/** All windows of the program are there, hidden. */
const windowsAreReady = (dashboard: Page) =>
  waitUntil(
    () =>
      dashboard.evaluate(
        async () =>
          (await window.tandrivel!.api.invoke('getSecondaryWindowsStatus'))?.backgroundReady === true,
      ),
    50,
    GIVE_UP_MS,
  );

/** What a window has shown once may go on moving behind its back. */
const useEveryWindow = async (display: Display, dashboard: Page) => {
  const front = () => display.tool('xdotool', 'getactivewindow').catch(() => '');
  const comesUp = async (before: string) => {
    if (!(await waitUntil(async () => (await front()) !== before, 50, GIVE_UP_MS)))
      throw new Error('A window does not open');
    await setTimeout(LOOKED_AT_MS);
  };
  for (const kind of WINDOWS) {
    const before = await front();
    await openWindow(dashboard, kind);
    await comesUp(before);
    if (kind === 'ai') await hideAiWindow(dashboard);
    else await display.tool('xdotool', 'key', 'Escape');
    await waitUntil(async () => (await front()) === before, 50, GIVE_UP_MS);
  }
};

const rest = async (program: Program): Promise<Figure[]> => {
  await setTimeout(SETTLE_MS);
  const before = processTree(program.pid);
  await setTimeout(REST_MS);
  const after = processTree(program.pid);
  const load = (processes: ProcessFacts[]) => {
    const spent = processes.map(
      ({ pid, seconds }) => seconds - (before.find((it) => it.pid === pid)?.seconds ?? 0),
    );
    return (spent.reduce((sum, seconds) => sum + seconds, 0) / (REST_MS / 1000)) * 100;
  };
  const main = after.filter(isMainProcess);
  const helpers = after.filter(isHelper);
  const own = (processes: ProcessFacts[]) => processes.reduce((sum, { own }) => sum + own, 0);
  return [
    atMost('main process while nobody types', load(main), '% of a core', 1),
    atMost('all processes while nobody types', load(after), '% of a core', 2),
    atMost(
      'memory, dashboard closed: main process with its libraries',
      own(main) + main[0]!.mapped,
      'MB',
      150,
    ),
    atMost(
      'memory, dashboard closed: all together, with every window ready',
      memoryTogether(after),
      'MB',
      750,
    ),
    atMost('memory: helper with its libraries', own(helpers) + (helpers[0]?.mapped ?? 0), 'MB', 60),
    ...[...Map.groupBy(after, nameOf)].map(([name, processes]) =>
      noted(
        `memory, dashboard closed: ${processes.length > 1 ? `${processes.length} × ` : ''}${name}`,
        own(processes),
        'MB',
      ),
    ),
  ];
};

export const bench: Bench = async () => {
  const userDataDir = mkdtempSync(join(tmpdir(), 'day-'));
  const display = await startDisplay();
  const terminal = await openTerminal(display);
  const start = () => startProgram({ display, userDataDir, env: { ZQ_TEST_MODE: '' } });

  let program = await start();
  const page = await program.page('dashboard');
  await createAccount(page, 'ada@example.org', 'Ada Lovelace');
  await writeSnippet(page, ';sig', 'Signature', 'Best regards');
  await switchExpansionOn(page);
  const ada = await signInElsewhere(program, 'ada@example.org');
  for (let at = 0; at < SNIPPETS; at += 1) {
    const snippet = { key: `text${at}`, prefix: ';', name: `Text ${at}`, value: '<p>x</p>', type: 'text' };
    await ada.post('/secured/resources', snippet);
  }

  const starts: number[] = [];
  for (let count = 0; count < STARTS; count += 1) {
    await program.stop();
    await terminal.focus();
    program = await start();
    starts.push(await untilExpanded(display, terminal));
  }
  await program.stop();
  await terminal.focus();
  program = await start();
  const [withoutService, letGoOn] = await Promise.all([
    untilExpanded(display, terminal),
    holdServiceBack(program),
  ]);
  letGoOn();

  const dashboard = await program.page('dashboard');
  if (!(await windowsAreReady(dashboard))) throw new Error('The windows do not get ready');
  await terminal.bringToFront();
  await useEveryWindow(display, dashboard);
  await closeDashboard(display, dashboard);
  // A page that is watched believes that it is looked at.
  await program.detach();
  const figures = await rest(program);

  await program.stop();
  await terminal.stop();
  await display.stop();
  removeFolder(userDataDir);
  return [
    atMost('start command to the first trigger that expands, slowest', Math.max(...starts), 'ms', 1000),
    atMost('the same while the service is held back', withoutService, 'ms', 1000),
    ...figures,
  ];
};
