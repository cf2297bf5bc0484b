import { Worker } from 'node:worker_threads';

export interface TidyTask {
  file: string;
  /** Also joins the parts of the search index, which writes all of it anew. */
  merges: boolean;
}

/** Runs in TypeScript, and built, where each module that is a thread has a file of its own. */
const THREAD = new URL(
  import.meta.url.endsWith('.ts') ? './tidyThread.ts' : './tidyThread.js',
  import.meta.url,
);

/** Indexes new snippets and takes the log into the cache file, beside the event loop. */
export const startTidying = (task: TidyTask) => {
  const worker = new Worker(THREAD, { workerData: task });
  worker.unref();
  let failure: unknown = null;
  worker.once('error', (error) => {
    failure = error;
  });
  return {
    /** Answers what went wrong, if anything did. */
    ended: new Promise<unknown>((resolve) => worker.once('exit', () => resolve(failure))),
    stop: () => void worker.terminate(),
  };
};
