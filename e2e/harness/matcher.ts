import { fork } from 'node:child_process';
import { join } from 'node:path';
import type { InlineMatcherDiagnostics } from '#shared/records.ts';
import type { Display } from './display.ts';

type LoadedSnippet = readonly [trigger: string, value: string, type?: 'terminal'];
export type MatcherOrder = { do: 'load'; snippets: LoadedSnippet[] } | { do: 'read' } | { do: 'sync' };

export interface MatcherReport {
  /** The snippets that were pasted since the last load, by their place in the list from 1 on. */
  fired: number[];
  diagnostics: InlineMatcherDiagnostics;
}

/** A process of its own that watches the display's keyboard and replaces typed triggers. */
export interface MatcherProcess {
  pid: number;
  load(snippets: LoadedSnippet[]): Promise<void>;
  read(): Promise<MatcherReport>;
  /** As when a sync has brought the same snippets again. */
  sync(): Promise<void>;
  stop(): Promise<void>;
}

const root = join(import.meta.dirname, '../..');

export const startMatcher = async (display: Display): Promise<MatcherProcess> => {
  const child = fork(join(import.meta.dirname, 'matcherHost.ts'), {
    cwd: root,
    env: display.env,
    execPath: join(root, 'node_modules/.bin/node'),
    execArgv: ['--import', './desktop/register.ts'],
  });
  const waiting = new Map<number, (answer: MatcherReport) => void>();
  child.on('message', ({ id, answer }: { id: number; answer: MatcherReport }) => {
    waiting.get(id)?.(answer);
    waiting.delete(id);
  });
  const answerTo = (id: number) => new Promise<MatcherReport>((resolve) => waiting.set(id, resolve));

  let lastId = 0;
  const order = (what: MatcherOrder) => {
    lastId += 1;
    const answer = answerTo(lastId);
    child.send({ id: lastId, order: what });
    return answer;
  };
  await answerTo(0);
  return {
    pid: child.pid!,
    async load(snippets) {
      await order({ do: 'load', snippets });
    },
    read: () => order({ do: 'read' }),
    async sync() {
      await order({ do: 'sync' });
    },
    async stop() {
      const exit = new Promise((resolve) => child.once('exit', resolve));
      child.disconnect();
      await exit;
    },
  };
};
