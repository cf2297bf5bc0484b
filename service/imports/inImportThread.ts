import { Worker } from 'node:worker_threads';
import { createTurns } from '../http/turns.ts';
import type { PlaceholderNames } from './content/parts.ts';
import type { LibraryTriggers } from './libraryTriggers.ts';
import type { Pair } from './planImport.ts';

export type ImportTask = { library: LibraryTriggers; names: PlaceholderNames } & (
  | { kind: 'preview'; content: string }
  | { kind: 'plan'; source: string | readonly Pair[]; selectedKeys: readonly string[] | undefined }
);

/** The window gives up after two minutes. */
const TIME_LIMIT_MS = 110_000;
const MEMORY_LIMIT_MB = 1500;

const THREAD = new URL(
  import.meta.url.endsWith('.ts') ? './importThread.ts' : './importThread.js',
  import.meta.url,
);

/** Each may take all the memory that it is allowed. */
const turns = createTurns({ atOnce: 2, waiting: 20 });

const runThread = (task: ImportTask): Promise<Uint8Array[]> =>
  new Promise((resolve, reject) => {
    const worker = new Worker(THREAD, {
      workerData: task,
      resourceLimits: { maxOldGenerationSizeMb: MEMORY_LIMIT_MB },
    });
    const timer = setTimeout(() => void worker.terminate(), TIME_LIMIT_MS);
    worker.once('message', resolve);
    worker.once('error', reject);
    worker.once('exit', () => {
      clearTimeout(timer);
      reject(new Error('The file could not be read in time.'));
    });
  });

/** Answers JSON texts as bytes. */
export const inImportThread = (task: ImportTask): Promise<Uint8Array[]> =>
  turns.run('thread', () => runThread(task));
