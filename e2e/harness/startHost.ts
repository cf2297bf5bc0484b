import { fork } from 'node:child_process';
import { join } from 'node:path';
import type { Display } from './display.ts';

interface Reply {
  id: number;
  answer?: unknown;
  error?: string;
  startedAt?: number;
}

export interface Host<Order> {
  /** `startedAt` is the wall clock in milliseconds when the order arrived. */
  order(what: Order): Promise<{ answer: unknown; startedAt: number }>;
  stop(): Promise<void>;
}

const root = join(import.meta.dirname, '../..');

/** Runs a part of the program in a process of its own, which says with answer 0 that it is ready. */
export const startHost = async <Order>(
  display: Pick<Display, 'env'>,
  script: string,
  args: string[] = [],
): Promise<Host<Order>> => {
  const child = fork(join(import.meta.dirname, script), args, {
    cwd: root,
    env: display.env,
    execPath: join(root, 'node_modules/.bin/node'),
    execArgv: ['--import', './desktop/register.ts'],
  });
  const waiting = new Map<number, (reply: Reply) => void>();
  const replyTo = (id: number) => new Promise<Reply>((resolve) => waiting.set(id, resolve));
  child.on('message', (reply: Reply) => {
    waiting.get(reply.id)?.(reply);
    waiting.delete(reply.id);
  });

  let lastId = 0;
  await replyTo(0);
  return {
    async order(what) {
      lastId += 1;
      const reply = replyTo(lastId);
      child.send({ id: lastId, order: what });
      const { answer, error, startedAt = 0 } = await reply;
      if (error) throw new Error(error);
      return { answer, startedAt };
    },
    async stop() {
      if (child.exitCode !== null) return;
      const exit = new Promise((resolve) => child.once('exit', resolve));
      child.kill();
      await exit;
    },
  };
};
