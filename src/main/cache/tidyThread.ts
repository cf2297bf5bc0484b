/** The work on the cache file for which no key may wait. The main process reads and writes meanwhile. */
import { setTimeout as pause } from 'node:timers/promises';
import { workerData } from 'node:worker_threads';
import Database from 'better-sqlite3';
import type { Steps } from '#main/triggers/slices.ts';
import { searchIndexOf } from './searchIndex.ts';
import type { TidyTask } from './tidy.ts';

const SHORTEST_PAUSE_MS = 5;
const STEPS_A_CHECKPOINT = 25;

const { file, merges } = workerData as TidyTask;
const db = new Database(file, { fileMustExist: true });
// Its own log would otherwise be taken in while it holds up others.
db.pragma('wal_autocheckpoint=0');
db.pragma('secure_delete=ON');
const takeInLog = () => db.pragma('wal_checkpoint(PASSIVE)');

/** Between two steps others get as much time to write as the step took. */
const inSteps = async (steps: Steps<void>) => {
  let began = performance.now();
  for (let count = 1; !steps.next().done; count += 1) {
    const took = performance.now() - began;
    if (count % STEPS_A_CHECKPOINT === 0) takeInLog();
    await pause(Math.max(SHORTEST_PAUSE_MS, took));
    began = performance.now();
  }
};

try {
  const index = searchIndexOf(db);
  await inSteps(index.catchUp());
  if (merges) await inSteps(index.merge());
  takeInLog();
  // Almost nothing is left to take in: only for a moment nobody can write.
  db.pragma('wal_checkpoint(TRUNCATE)');
} finally {
  db.close();
}
