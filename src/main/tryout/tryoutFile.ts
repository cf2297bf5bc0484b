/** A text file in the user's own editor, in which they try their first trigger. */
import type { spawn as startProcess } from 'node:child_process';
import { readdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';

const TRYOUT_PREFIX = 'tandrivel-try-it';
/** An opener that is still running by then has opened the file. */
const TRYOUT_WAIT_MS = 4000;
const TRYOUT_SWEEP_AGE_MS = 3_600_000;

export interface TryoutOpenResult {
  ok: boolean;
  via: string;
  reason?: string;
  unconfirmed?: true;
}

interface OpenOptions {
  platform: NodeJS.Platform;
  /** Answers what went wrong; nothing when the file is open. */
  shellOpenPath(path: string): Promise<string>;
  spawn: typeof startProcess;
  env?: NodeJS.ProcessEnv;
  waitMs?: number;
}

const quietly = (run: () => void) => {
  try {
    run();
  } catch {
    // What is left behind goes with the system's own cleaning.
  }
};

const sweep = (folder: string, now: number) =>
  quietly(() => {
    for (const name of readdirSync(folder)) {
      if (!name.startsWith(TRYOUT_PREFIX) || !name.endsWith('.txt')) continue;
      const path = join(folder, name);
      quietly(() => {
        if (now - statSync(path).mtimeMs > TRYOUT_SWEEP_AGE_MS) rmSync(path);
      });
    }
  });

export const writeTryoutFile = (
  content: string,
  now = Date.now(),
  folder = tmpdir(),
  platform = process.platform,
): string => {
  sweep(folder, now);
  const path = join(folder, `${TRYOUT_PREFIX}-${now}.txt`);
  // The editor of macOS would else guess the letters' coding.
  const mark = platform === 'darwin' && !content.startsWith('\uFEFF') ? '\uFEFF' : '';
  // The folder is everybody's: a link that waits under this name is not followed.
  writeFileSync(path, mark + content, { flag: 'wx', mode: 0o600 });
  return path;
};

const wordFor = (error: unknown): string => {
  const { code, message } = (error ?? {}) as { code?: string; message?: string };
  return code || message || String(error ?? 'error') || 'error';
};

/** Opens the file with this program; answers nothing when there is none. */
const runOpener = (
  via: string,
  args: string[],
  path: string,
  { spawn, env = process.env, waitMs = TRYOUT_WAIT_MS }: OpenOptions,
): Promise<TryoutOpenResult | undefined> =>
  new Promise((resolve) => {
    const fail = (how: string, error: unknown) => {
      const word = wordFor(error);
      resolve(word === 'ENOENT' ? undefined : { ok: false, via, reason: `${how}:${word}` });
    };
    try {
      const child = spawn(via, [...args, path], {
        detached: true,
        stdio: 'ignore',
        cwd: dirname(path),
        // The opener may else look for a terminal to ask in.
        env: { ...env, MM_NOTTTY: '1' },
      });
      const timer = setTimeout(() => resolve({ ok: true, via, unconfirmed: true }), waitMs);
      child.unref();
      child.once('error', (error) => {
        clearTimeout(timer);
        fail('error', error);
      });
      child.once('exit', (code, signal) => {
        clearTimeout(timer);
        if (code === 0) resolve({ ok: true, via });
        else resolve({ ok: false, via, reason: signal ? `signal:${signal}` : `exit:${code}` });
      });
    } catch (error) {
      fail('spawn', error);
    }
  });

const openWithShell = async (
  path: string,
  { shellOpenPath, waitMs = TRYOUT_WAIT_MS }: OpenOptions,
): Promise<TryoutOpenResult> => {
  const via = 'shell';
  let timer: NodeJS.Timeout | undefined;
  const patience = new Promise<TryoutOpenResult>((resolve) => {
    timer = setTimeout(() => resolve({ ok: true, via, unconfirmed: true }), waitMs);
  });
  const answer = shellOpenPath(path).then(
    (trouble): TryoutOpenResult => (trouble ? { ok: false, via, reason: trouble } : { ok: true, via }),
    (error: unknown): TryoutOpenResult => ({
      ok: false,
      via,
      reason: (error instanceof Error ? error.message : String(error)) || 'error',
    }),
  );
  try {
    return await Promise.race([answer, patience]);
  } finally {
    clearTimeout(timer);
  }
};

export const openTryoutFile = async (path: string, options: OpenOptions): Promise<TryoutOpenResult> => {
  if (options.platform !== 'linux') return openWithShell(path, options);
  return (
    (await runOpener('xdg-open', [], path, options)) ??
    (await runOpener('gio', ['open'], path, options)) ?? { ok: false, via: 'none', reason: 'no-opener' }
  );
};
