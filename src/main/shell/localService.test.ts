import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { waitUntil } from '#shared/waitUntil.ts';
import { type LocalService, restartPause, startLocalService } from './localService.ts';

/** Listens like the real one and notes where; a port that is taken ends it. */
const SERVER = `
import { createServer } from 'node:http';
import { writeFileSync } from 'node:fs';
const option = (name) => process.argv[process.argv.indexOf(name) + 1];
const server = createServer((_request, response) => response.end(String(process.pid)));
server.listen(Number(option('--port')), '127.0.0.1', () => {
  const address = 'http://127.0.0.1:' + server.address().port;
  writeFileSync(option('--data') + '/service.json', JSON.stringify({ address }));
});
`;

let folder: string;
let script: string;
let service: LocalService | undefined;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'service-'));
  script = join(folder, 'server.mjs');
  writeFileSync(script, SERVER);
});
afterEach(() => {
  service?.stop();
  rmSync(folder, { recursive: true });
});

const pidAt = async (address: string) => {
  try {
    return Number(await (await fetch(address)).text());
  } catch {
    return 0;
  }
};

describe('startLocalService', () => {
  it('keeps its address when it dies, and over a restart of the program', async () => {
    service = startLocalService(script, folder);
    const address = await service.address;
    const first = await pidAt(address);
    process.kill(first, 'SIGKILL');
    const isBack = await waitUntil(async () => ![0, first].includes(await pidAt(address)), 50, 5000);
    expect(isBack).toBe(true);

    service.stop();
    await waitUntil(async () => (await pidAt(address)) === 0, 20, 5000);
    service = startLocalService(script, folder);
    expect(await service.address).toBe(address);
  });

  it('takes another port when its own is taken', async () => {
    const neighbour = mkdtempSync(join(tmpdir(), 'neighbour-'));
    const other = startLocalService(script, neighbour);
    const taken = await other.address;
    writeFileSync(join(folder, 'service.json'), readFileSync(join(neighbour, 'service.json')));
    service = startLocalService(script, folder);
    const address = await service.address;
    other.stop();
    rmSync(neighbour, { recursive: true });
    expect(address).not.toBe(taken);
  });
});

describe('restartPause', () => {
  it('grows up to half a minute', () => {
    expect([1, 2, 3, 20].map(restartPause)).toEqual([250, 500, 1000, 30_000]);
  });
});
