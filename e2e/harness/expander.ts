import { fork } from 'node:child_process';
import { join } from 'node:path';
import type { ExpandResult } from '#main/output/snippetExpander.ts';
import type { Display } from './display.ts';

export interface Copy {
  text: string;
  html: string;
  rtf: string;
  /** Base64. */
  png: string | null;
  /** Copied files, one address a line. */
  uris: string;
}

export type ExpanderOrder =
  | { do: 'expand'; value: string; typed: number; type: string }
  | ({ do: 'copy' } & Copy)
  | { do: 'minimum'; typed: number }
  | { do: 'aim' }
  | { do: 'read' };

interface Reply {
  id: number;
  answer?: unknown;
  error?: string;
  startedAt?: number;
}

/** A process of its own that expands snippets, or plays the user's other application that copies. */
export interface Expander {
  /** Deletes as many typed characters and pastes the snippet. `startedAt` is the wall clock in milliseconds. */
  expand(
    value: string,
    options?: { typed?: number; type?: string },
  ): Promise<{ result: ExpandResult; startedAt: number }>;
  /** The next expansion belongs to the window that is in front now. */
  aim(): Promise<void>;
  copy(copy: Partial<Copy>): Promise<void>;
  read(): Promise<Copy>;
  minimum(typed: number): Promise<{ startedAt: number }>;
  stop(): Promise<void>;
}

const root = join(import.meta.dirname, '../..');

export const startExpander = async (display: Display): Promise<Expander> => {
  const child = fork(join(import.meta.dirname, 'expanderHost.ts'), {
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
  const order = async (what: ExpanderOrder) => {
    lastId += 1;
    const reply = replyTo(lastId);
    child.send({ id: lastId, order: what });
    const { answer, error, startedAt = 0 } = await reply;
    if (error) throw new Error(error);
    return { answer, startedAt };
  };

  await replyTo(0);
  return {
    async expand(value, { typed = 0, type = 'text' } = {}) {
      const { answer, startedAt } = await order({ do: 'expand', value, typed, type });
      return { result: answer as ExpandResult, startedAt };
    },
    async aim() {
      await order({ do: 'aim' });
    },
    async copy(copy) {
      await order({ do: 'copy', text: '', html: '', rtf: '', png: null, uris: '', ...copy });
    },
    read: async () => (await order({ do: 'read' })).answer as Copy,
    minimum: (typed) => order({ do: 'minimum', typed }),
    async stop() {
      if (child.exitCode !== null) return;
      const exit = new Promise((resolve) => child.once('exit', resolve));
      child.kill();
      await exit;
    },
  };
};
