/** The program's own server, for everybody who has not named another one. */
import { spawn } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import { readJsonFile } from '#main/jsonFile.ts';
import { logger } from '#main/log.ts';
import { waitUntil } from '#shared/waitUntil.ts';

const log = logger('service');

const USUAL_START_MS = 10_000;
const STEADY_MS = 60_000;
const MAX_PAUSE_MS = 30_000;
/** With more room for what is new, a busy hour leaves it four times as large, and no faster. */
const SPARING = ['--max-semi-space-size=2'];
/** For Linux, where each thread would keep what it once needed, and what it frees between other things. */
const GIVES_BACK = {
  MALLOC_ARENA_MAX: '1',
  MALLOC_MMAP_THRESHOLD_: '65536',
  MALLOC_TRIM_THRESHOLD_: '131072',
};

export interface LocalService {
  /**
   * Where it listens, known as soon as it does, however long that takes. It stays the same as long as the
   * program runs, since pages keep it.
   */
  address: Promise<string>;
  stop(): void;
}

interface Start {
  script: string;
  dataFolder: string;
  args?: string[];
}

/** The pause before the service is started again, by how often it has died in a row. */
export const restartPause = (deaths: number): number => Math.min(250 * 2 ** (deaths - 1), MAX_PAUSE_MS);

export const startLocalService = ({ script, dataFolder, args = [] }: Start): LocalService => {
  let port: string | undefined;
  /** By it the service knows the program's own pages. */
  const secret = randomBytes(16).toString('hex');
  let stopped = false;
  let deaths = 0;
  let child: ReturnType<typeof spawn> | undefined;

  const run = () => {
    if (stopped) return;
    const started = Date.now();
    const portArgs = port ? ['--port', port] : [];
    child = spawn(process.execPath, [...SPARING, script, '--data', dataFolder, ...portArgs, ...args], {
      env: {
        ...process.env,
        ELECTRON_RUN_AS_NODE: '1',
        PAGE_SECRET: secret,
        ...GIVES_BACK,
      },
      // The channel says nothing; the service ends when it breaks, however this process has ended.
      stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
    });
    for (const stream of [child.stdout, child.stderr]) {
      stream?.setEncoding('utf8').on('data', (text: string) => log.info(text.trimEnd()));
    }
    child.once('error', (error) => log.error('did not start:', error));
    child.once('close', (code, signal) => {
      if (stopped) return;
      deaths = Date.now() - started > STEADY_MS ? 1 : deaths + 1;
      log.warn(`ended (${code ?? signal}), starting it again`);
      setTimeout(run, restartPause(deaths)).unref();
    });
  };

  /** The service notes its address when it listens; a note with another pid is an old one. */
  const listensAt = () => {
    const note = readJsonFile<{ pagesUrl?: string; pid?: number }>(join(dataFolder, 'service.json'), {});
    return note.pid === child?.pid ? note.pagesUrl : undefined;
  };

  const address = async () => {
    run();
    let found: string | undefined;
    const listens = () => {
      found = listensAt();
      return found !== undefined;
    };
    if (!(await waitUntil(listens, 10, USUAL_START_MS)))
      await waitUntil(listens, 500, Number.POSITIVE_INFINITY);
    port = new URL(found!).port;
    return found!;
  };

  return {
    address: address(),
    stop() {
      // A second signal would end it in the middle of its own end.
      if (stopped) return;
      stopped = true;
      child?.kill();
    },
  };
};
