import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { waitUntil } from '#shared/waitUntil.ts';
import { type LocalService, restartPause, startLocalService } from './localService.ts';

/** Notes where it listens, as the real one does, and answers its process id. */
const SERVER = `
import { createServer } from 'node:http';
import { writeFileSync } from 'node:fs';
const option = (name, missing) => process.argv[process.argv.indexOf(name) + 1 || Infinity] ?? missing;
const server = createServer((_request, response) => response.end(String(process.pid)));
server.listen(Number(option('--port', 0)), '127.0.0.1', () => {
  const url = 'http://127.0.0.1:' + server.address().port;
  writeFileSync(option('--data') + '/service.json', JSON.stringify({ pagesUrl: url, pid: process.pid }));
});
`;

let dataFolder: string;
let service: LocalService;

beforeEach(() => {
  dataFolder = mkdtempSync(join(tmpdir(), 'service-'));
  const script = join(dataFolder, 'server.mjs');
  writeFileSync(script, SERVER);
  writeFileSync(join(dataFolder, 'service.json'), '{"pagesUrl":"http://127.0.0.1:9","pid":1}');
  service = startLocalService({ script, dataFolder });
});
afterEach(() => {
  service.stop();
  rmSync(dataFolder, { recursive: true });
});

const pidAt = async (address: string) => {
  try {
    return Number(await (await fetch(address)).text());
  } catch {
    return 0;
  }
};

describe('startLocalService', () => {
  it('keeps its address when the service dies, and ends it for good', async () => {
    const address = await service.address;
    const first = await pidAt(address);
    // Zero would be the tests themselves.
    expect(first).toBeGreaterThan(1);
    process.kill(first, 'SIGKILL');
    expect(await waitUntil(async () => ![0, first].includes(await pidAt(address)), 50, 5000)).toBe(true);
    service.stop();
    expect(await waitUntil(async () => (await pidAt(address)) === 0, 20, 5000)).toBe(true);
  });
});

describe('restartPause', () => {
  it('grows up to half a minute', () => {
    expect([1, 2, 3, 20].map(restartPause)).toEqual([250, 500, 1000, 30_000]);
  });
});
