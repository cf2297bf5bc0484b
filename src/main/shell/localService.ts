/** The program's own server, for everybody who has not named another one. */
import { spawn } from 'node:child_process';
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { readJsonFile } from '#main/jsonFile.ts';
import { logger } from '#main/log.ts';
import { waitUntil } from '#shared/waitUntil.ts';

const log = logger('service');

const LISTENS_WITHIN_MS = 10_000;
const STEADY_MS = 60_000;
const MAX_PAUSE_MS = 30_000;

export interface LocalService {
  /** Where it listens. The same as in the run before, since pages keep the address. */
  address: Promise<string>;
  stop(): void;
}

/** The pause before the service is started again, by how often it has died in a row. */
export const restartPause = (deaths: number): number => Math.min(250 * 2 ** (deaths - 1), MAX_PAUSE_MS);

export const startLocalService = (script: string, dataFolder: string): LocalService => {
  const note = join(dataFolder, 'service.json');
  const listensAt = () => readJsonFile<{ address?: string } | null>(note, null)?.address;
  let port = new URL(listensAt() ?? 'http://localhost:0').port || '0';
  let known = false;
  let stopped = false;
  let deaths = 0;
  let child: ReturnType<typeof spawn> | undefined;

  const run = () => {
    if (stopped) return;
    // The note of the run before would be taken for an answer of this one.
    rmSync(note, { force: true });
    const started = Date.now();
    child = spawn(process.execPath, [script, '--port', port, '--data', dataFolder], {
      env: { ...process.env, ELECTRON_RUN_AS_NODE: '1' },
      stdio: ['pipe', 'pipe', 'pipe'],
    });
    for (const stream of [child.stdout, child.stderr]) {
      stream?.setEncoding('utf8').on('data', (text: string) => log.info(text.trimEnd()));
    }
    child.once('error', (error) => log.error('did not start:', error));
    child.once('close', (code, signal) => {
      if (stopped) return;
      deaths = Date.now() - started > STEADY_MS ? 1 : deaths + 1;
      log.warn(`ended (${code ?? signal}), starting it again`);
      // Nobody keeps the address yet, and something else may have taken the port.
      if (!known) port = '0';
      setTimeout(run, restartPause(deaths)).unref();
    });
  };

  const address = async () => {
    run();
    await waitUntil(() => listensAt() !== undefined, 10, LISTENS_WITHIN_MS);
    const found = listensAt();
    if (!found) throw new Error('the local service does not listen');
    port = new URL(found).port;
    known = true;
    return found;
  };

  return {
    address: address(),
    stop() {
      stopped = true;
      child?.kill();
    },
  };
};
