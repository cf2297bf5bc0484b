// One service for a company of 1,000: everybody listens all the time, and a usual day passes within a minute.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync } from 'node:fs';
import { Agent, get, type IncomingMessage } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
import { createAccount } from '#service/accounts/createAccount.ts';
import { startSignIn } from '#service/accounts/signIns.ts';
import type { Call } from '#service/http/route.ts';
import { createSnippet } from '#service/snippets/saveSnippet.ts';
import { snippetFields } from '#service/snippets/snippetFields.ts';
import { type RunningService, startService } from '#service/startService.ts';
import { grantAccess } from '#service/teams/membership.ts';
import { Client, snippet } from '#service/testing/client.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { removeFolder } from '../e2e/harness/removeFolder.ts';
import { afterLoss } from '../src/renderer/dashboard/frame/events/reconnection.ts';
import { atMost, type Bench, noted, percentile, timed } from './figure.ts';
import { processTree } from './processes.ts';

const PEOPLE = 1000;
const IN_A_TEAM = 10;
const SNIPPETS = 40;
const DAY_MS = 60_000;
/** As the program waits after an event, so that several bring one request. */
const GATHER_MS = 500;

/** What one person's program asks in a working day, besides what the events of others make it ask. */
const DAY = { renewals: 8, expansions: 20, lists: 4, ownSaves: 1, teamSaves: 0.2 };

interface Person extends Pick<Client, 'accessToken' | 'refreshToken'> {
  teamId: number;
}

const hire = async ({ service }: RunningService): Promise<Person[]> => {
  const people: Person[] = [];
  const value = `<p>${'Thank you for writing to us. '.repeat(10)}</p>`;
  let teamId = 0;
  for (let at = 0; at < PEOPLE; at += 1) {
    const id = await createAccount(service, { email: `p${at}@example.org`, fullName: `Person ${at}` });
    const tokens = await startSignIn({ service, headers: {} } as Call, id);
    service.db.transaction(() => {
      if (at % IN_A_TEAM === 0) {
        const now = new Date().toISOString();
        const team = { name: `Team ${at}`, user_id: id, created_at: now, updated_at: now };
        teamId = service.db.insert('teams', team);
      }
      grantAccess(service, teamId, id);
      for (let count = 0; count < SNIPPETS; count += 1) {
        const fields = snippetFields.parse({
          name: 'Answer',
          key: `a${count}`,
          prefix: ';',
          type: 'text',
          value,
        });
        createSnippet(service, id, fields, { teamId: count % 10 ? null : teamId });
      }
    });
    people.push({ accessToken: tokens.accessToken, refreshToken: tokens.refresh_token, teamId });
  }
  return people;
};

const startAlone = async (dataDir: string, port: number) => {
  const main = join(import.meta.dirname, '../dist/service/main.js');
  const child = spawn(
    'taskset',
    ['-c', '0', process.execPath, main, '--data', dataDir, '--port', String(port)],
    { stdio: ['ignore', 'pipe', 'inherit'], env: { ...process.env, PAGE_SECRET: 'bench' } },
  );
  await once(child.stdout, 'data');
  return child;
};

const streams = new Agent({ keepAlive: false });

export const bench: Bench = async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'company-'));
  const first = await startService({ dataDir, pageSecret: 'bench', outside: {}, log: () => {} });
  const people = await hire(first);
  const { port, pagesUrl } = first;
  await first.stop();
  let service = await startAlone(dataDir, port);

  let deltas = 0;
  const reached: number[] = [];
  const savedAt = new Map<number, number>();
  let listening = 0;
  let isOver = false;

  const live = (person: Person) => {
    const client = new Client(pagesUrl);
    client.accessToken = person.accessToken;
    let since = new Date().toISOString();
    let waiting = false;
    let attempts = 0;
    let shuttingDown = false;

    const sync = async () => {
      if (waiting) return;
      waiting = true;
      await pause(GATHER_MS);
      waiting = false;
      const reply = await client
        .get('/secured/resources/sync', { 'x-sync-since': since })
        .catch(() => undefined);
      if (!reply?.data) return;
      deltas += 1;
      since = reply.data.serverTime;
      for (const { id } of reply.data.updated) {
        const saved = savedAt.get(id);
        if (saved) reached.push(performance.now() - saved);
      }
    };

    const lost = (isOpen: boolean) => {
      if (isOpen) listening -= 1;
      if (isOver) return;
      const next = afterLoss({ attempts, shuttingDown, userIsBusy: true, random: Math.random() });
      shuttingDown = false;
      attempts += 1;
      if (next.next === 'retry') setTimeout(listen, next.afterMs);
    };
    const listen = () => {
      const headers = { authorization: `Bearer ${client.accessToken}` };
      let response: IncomingMessage | undefined;
      get(`${pagesUrl}/api/v1/secured/sse`, { headers, agent: streams }, (opened) => {
        response = opened;
        listening += 1;
        attempts = 0;
        void sync();
        opened.setEncoding('utf8').on('data', (text: string) => {
          if (text.includes('event: shutdown')) shuttingDown = true;
          if (text.includes('event: resource_')) void sync();
        });
        opened.once('close', () => lost(true));
      }).once('error', () => response ?? lost(false));
    };
    listen();

    const often = (times: number, act: () => Promise<unknown>) => {
      // A part of one is a chance.
      const count = Math.floor(times) + (Math.random() < times % 1 ? 1 : 0);
      for (let done = 0; done < count; done += 1)
        setTimeout(() => void act().catch(() => undefined), Math.random() * DAY_MS);
    };
    const save = async (changes: object) => {
      const { data } = await client.post(
        '/secured/resources',
        snippet(`n${Math.random()}`.replace('.', ''), changes),
      );
      if (data?.teamId) savedAt.set(data.id, performance.now());
    };
    return () => {
      often(DAY.renewals, () => client.post('/token/refresh', { refreshToken: person.refreshToken }));
      often(DAY.expansions, () => client.post('/secured/statistics/increment', { resources_success: true }));
      often(DAY.lists, () => client.get('/secured/resources?pageSize=20'));
      often(DAY.ownSaves, () => save({}));
      often(DAY.teamSaves, () => save({ teamId: person.teamId }));
    };
  };

  const days = people.map(live);
  const everybodyListens = () => waitUntil(() => listening === PEOPLE, 20, 60_000);
  if (!(await everybodyListens())) throw new Error(`only ${listening} programs listen`);
  await pause(2000);
  const used = () => processTree(service.pid!).reduce((sum, { seconds }) => sum + seconds, 0);
  const before = used();
  deltas = 0;
  const probe = new Worker(new URL('./deltaProbe.ts', import.meta.url), {
    workerData: { pagesUrl, accessToken: people[0]!.accessToken, forMs: DAY_MS },
  });
  for (const begin of days) begin();
  const [times] = (await once(probe, 'message')) as [number[]];
  await pause(2 * GATHER_MS);
  const seconds = used() - before;
  const memory = processTree(service.pid!).reduce((sum, { own }) => sum + own, 0);
  const dayDeltas = deltas;

  const ended = await timed(async () => {
    service.kill();
    await once(service, 'exit');
  });
  const away = performance.now();
  service = await startAlone(dataDir, port);
  const everybodyIsBack = await everybodyListens();
  const back = everybodyIsBack ? (performance.now() - away) / 1000 : Number.NaN;

  isOver = true;
  service.kill();
  await once(service, 'exit');
  removeFolder(dataDir);
  return [
    atMost('company: a delta, 95 of 100', percentile(times, 0.95), 'ms', 10),
    atMost('company: until the team has a shared snippet, 95 of 100', percentile(reached, 0.95), 'ms', 1000),
    atMost('company: everybody is back after a restart', back, 's', 20),
    noted('company: the service ends', ended, 'ms'),
    noted('company: processor time of a day for 1,000 people', seconds, 's'),
    noted('company: deltas of that day', dayDeltas, ''),
    noted('company: memory of the service', memory, 'MB'),
  ];
};
