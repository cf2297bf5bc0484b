// One more program of the company, in a thread of its own: what it waits for is not the measuring of the others.
import { setTimeout as pause } from 'node:timers/promises';
import { parentPort, workerData } from 'node:worker_threads';
import { Client } from '#service/testing/client.ts';
import { timed } from './figure.ts';

const EVERY_MS = 50;

const { pagesUrl, accessToken, forMs } = workerData as {
  pagesUrl: string;
  accessToken: string;
  forMs: number;
};
const client = new Client(pagesUrl);
client.accessToken = accessToken;

const times: number[] = [];
let since = new Date().toISOString();
for (const end = performance.now() + forMs; performance.now() < end; await pause(EVERY_MS)) {
  times.push(
    await timed(async () => {
      since = (await client.get('/secured/resources/sync', { 'x-sync-since': since })).data.serverTime;
    }),
  );
}
parentPort!.postMessage(times);
