// The service with a library of 10,000 snippets: what a page waits for, and how soon the service is there.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createSnippet } from '#service/snippets/saveSnippet.ts';
import { snippetFields } from '#service/snippets/snippetFields.ts';
import { startTestService } from '#service/testing/startTestService.ts';
import { removeFolder } from '../e2e/harness/removeFolder.ts';
import { atMost, type Bench, percentile, timed } from './figure.ts';

const SNIPPETS = 10_000;
const RUNS = 20;
const IMPORTED = 2000;

/** From the command to the line that names its address. */
const startProcess = async (dataDir: string): Promise<number> => {
  const main = join(import.meta.dirname, '../dist/service/main.js');
  const child = spawn(process.execPath, [main, '--data', dataDir], { stdio: ['ignore', 'pipe', 'inherit'] });
  const time = await timed(() => once(child.stdout, 'data'));
  child.kill();
  await once(child, 'exit');
  return time;
};

export const bench: Bench = async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'service-'));
  const starts: number[] = [];
  // The first one compiles, as after an installation.
  for (let run = 0; run < 6; run += 1) starts.push(await startProcess(dataDir));
  removeFolder(dataDir);

  const running = await startTestService();
  const ann = await running.signUp('ann');
  running.service.db.transaction(() => {
    for (let count = 0; count < SNIPPETS; count += 1) {
      const value = `<p>Dear <strong>customer ${count}</strong>, ${'thank you for writing to us. '.repeat(10)}</p>`;
      const row = { name: `Answer ${count}`, key: `a${count}`, prefix: ';', type: 'text', value };
      createSnippet(running.service, ann.id, snippetFields.parse(row));
    }
  });
  const { serverTime } = (await ann.get('/secured/resources/sync')).data;
  const slowest = async (path: string) => {
    const times: number[] = [];
    for (let run = 0; run < RUNS; run += 1) times.push(await timed(() => ann.get(path)));
    return percentile(times, 0.95);
  };
  const figures = [
    atMost('service: from its command to its first answer', percentile(starts.slice(1), 0.5), 'ms', 300),
    atMost(
      'service: a page of 10,000 snippets, by name',
      await slowest('/secured/resources?pageSize=10&orderBy=name'),
      'ms',
      100,
    ),
    atMost(
      'service: a search in all their texts',
      await slowest('/secured/resources?all=true&pageSize=15&q=customer%20777'),
      'ms',
      200,
    ),
    atMost(
      'service: a delta without changes',
      await slowest(`/secured/resources/sync?since=${serverTime}`),
      'ms',
      20,
    ),
    atMost('service: the whole library', await slowest('/secured/resources/sync'), 'ms', 1000),
  ];
  const bob = await running.signUp('bob');
  const content = Array.from({ length: IMPORTED }, (_, at) => `;b${at},Dear customer ${at}`).join('\n');
  const importing = await timed(async () => {
    await bob.post('/secured/resources-import/preview', { content });
    const { data } = await bob.post('/secured/resources-import/commit', { content });
    if (data.imported !== IMPORTED) throw new Error(`${data.imported} snippets were imported`);
  });
  await running.stop();
  return [
    ...figures,
    atMost('service: a file of 2,000 snippets, looked at and imported', importing, 'ms', 5000),
  ];
};
