/** Speaks Chromium's DevTools protocol over the two pipes of a browser started with --remote-debugging-pipe. */
import type { Readable, Writable } from 'node:stream';

export type Params = Record<string, unknown>;
type Listener = (params: Params, session: string | undefined) => void;

interface Incoming {
  id?: number;
  method?: string;
  params?: Params;
  result?: Params;
  error?: { message: string };
  sessionId?: string;
}

export interface Devtools {
  call<Answer = Params>(method: string, params?: Params, session?: string): Promise<Answer>;
  /** Answers how to stop listening. */
  on(event: string, listener: Listener): () => void;
}

export class DevtoolsError extends Error {}

const SEPARATOR = 0;

export const connectDevtools = (out: Writable, input: Readable): Devtools => {
  let lastId = 0;
  const waiting = new Map<number, { resolve(answer: never): void; reject(error: Error): void }>();
  const listeners = new Map<string, Set<Listener>>();

  const receive = ({ id, method, params = {}, result, error, sessionId }: Incoming) => {
    if (id === undefined) {
      for (const listener of listeners.get(method!) ?? []) listener(params, sessionId);
      return;
    }
    const call = waiting.get(id);
    waiting.delete(id);
    if (error) call?.reject(new DevtoolsError(error.message));
    else call?.resolve(result as never);
  };

  let begun: Buffer[] = [];
  input.on('data', (chunk: Buffer) => {
    let from = 0;
    for (let end = chunk.indexOf(SEPARATOR); end >= 0; end = chunk.indexOf(SEPARATOR, from)) {
      const message = Buffer.concat([...begun, chunk.subarray(from, end)]).toString();
      begun = [];
      from = end + 1;
      receive(JSON.parse(message));
    }
    if (from < chunk.length) begun.push(chunk.subarray(from));
  });
  input.on('close', () => {
    for (const { reject } of waiting.values()) reject(new DevtoolsError('The browser has ended'));
    waiting.clear();
  });
  // A write after the browser's end is answered by the "close" above.
  out.on('error', () => {});

  return {
    call: (method, params = {}, sessionId) =>
      new Promise((resolve, reject) => {
        lastId += 1;
        waiting.set(lastId, { resolve, reject });
        out.write(`${JSON.stringify({ id: lastId, method, params, sessionId })}\0`);
      }),
    on(event, listener) {
      const held = listeners.get(event) ?? new Set();
      listeners.set(event, held.add(listener));
      return () => held.delete(listener);
    },
  };
};
