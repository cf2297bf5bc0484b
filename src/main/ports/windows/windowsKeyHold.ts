/**
 * On Windows the user's keys are held from before a typed trigger is deleted until the paste keys are pressed: the
 * program's own pass them by. A thread does it, which gives them back after a second even when the program hangs.
 */
import { Worker } from 'node:worker_threads';
import { waitUntil } from '#shared/waitUntil.ts';
import { logger } from '../../log.ts';
import type { ForegroundWindowRef } from '../foregroundWindow.ts';
import { foreignFunctions } from '../foreignFunctions.ts';
import { type KeyHold, noKeyHold } from '../keyHold.ts';
import { LET_GO } from './heldKeys.ts';

const log = logger('windowsKeyHold');

const LONGEST_MS = 1000;
const LOOK_EVERY_MS = 1;

const WM_NULL = 0;
/** An application answers one between two keys: so many, and it has had all that were pressed before. */
const QUESTIONS = 30;
const ANSWERS_WITHIN_MS = 500;
const GIVE_UP_MS = { paste: 2000, clipboard: 10_000 };

/** Runs in TypeScript, and built, where each module that is a thread has a file of its own. */
const THREAD = new URL(
  import.meta.url.endsWith('.ts') ? './windowsKeyHoldThread.ts' : './windowsKeyHoldThread.js',
  import.meta.url,
);

const bind = () => {
  const user32 = foreignFunctions().load('user32.dll');
  const post = user32.func(
    'int __stdcall PostThreadMessageW(uint32_t thread, uint32_t message, uintptr_t what, intptr_t value)',
  );
  const send = user32.func(
    'intptr_t __stdcall SendMessageTimeoutW(void *window, uint32_t message, uintptr_t what, intptr_t value, uint32_t flags, uint32_t timeout, void *result)',
  );
  const ask = (window: bigint) =>
    new Promise<boolean>((resolve) => {
      send.async(window, WM_NULL, 0, 0, 0, ANSWERS_WITHIN_MS, null, (error: unknown, answer: unknown) =>
        resolve(!error && Number(answer) !== 0),
      );
    });
  return { post, ask };
};

export const windowsKeyHold = (): KeyHold => {
  let calls: ReturnType<typeof bind>;
  let worker: Worker;
  let thread = 0;
  const wanted = new Int32Array(new SharedArrayBuffer(4));
  try {
    calls = bind();
    worker = new Worker(THREAD, { workerData: wanted });
  } catch (error) {
    log.warn('keys are not held during a paste:', error);
    return noKeyHold;
  }
  worker.unref();
  worker.once('message', (id: number) => {
    thread = id;
  });
  worker.once('error', (error) => {
    thread = 0;
    log.warn('keys are no longer held during a paste:', error);
  });

  let holds = 0;
  let holding = false;
  let isOver = () => true;
  const end = () => {
    if (!holding) return;
    holding = false;
    Atomics.store(wanted, 0, 0);
    calls.post(thread, LET_GO, 0, 0);
  };

  let lastTarget: ForegroundWindowRef | null = null;
  /** Whether the application has had all keys by now, those that paste among them. */
  const hasReadKeys = async (target: ForegroundWindowRef | null, withinMs: number) => {
    if (typeof target !== 'bigint') return false;
    const until = performance.now() + withinMs;
    for (let answers = 0; answers < QUESTIONS; ) {
      if (performance.now() > until) return false;
      const askedAt = performance.now();
      if (await calls.ask(target)) answers += 1;
      // A refusal that comes at once means that there is nobody to ask.
      else if (performance.now() - askedAt < ANSWERS_WITHIN_MS / 2) return false;
    }
    return true;
  };

  return {
    ...noKeyHold,
    patienceWith(target) {
      let isOver = false;
      void hasReadKeys(target, GIVE_UP_MS.paste).then(() => {
        isOver = true;
      });
      return () => isOver;
    },
    async until(next) {
      isOver = next;
      if (holding || !thread) return;
      holding = true;
      holds += 1;
      Atomics.store(wanted, 0, holds);
      worker.postMessage(holds);
      await waitUntil(() => !holding || isOver(), LOOK_EVERY_MS, LONGEST_MS);
      end();
    },
    async untilPasted(target) {
      end();
      lastTarget = target;
      return hasReadKeys(target, GIVE_UP_MS.paste);
    },
    async untilTextUsed() {
      await hasReadKeys(lastTarget, GIVE_UP_MS.clipboard);
    },
  };
};
