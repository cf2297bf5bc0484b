import type { ServerResponse } from 'node:http';

/** The client gives up after 120 s of silence. */
const HEARTBEAT_MS = 30_000;

interface Stream {
  accountId: number;
  response: ServerResponse;
}

/** The open event streams, one a sign-in. Nothing is kept for those who aren't listening. */
export interface EventStreams {
  open(signInId: string, accountId: number, response: ServerResponse): void;
  close(signInId: string): void;
  /** Whether any sign-in of the account hears of events. */
  isHeardBy(accountId: number): boolean;
  toSignIn(signInId: string, name: string, data?: object): void;
  toAccounts(accountIds: Iterable<number>, name: string, data?: object): void;
  toAll(name: string, data?: object): void;
  stop(): void;
}

export const createEventStreams = (): EventStreams => {
  const streams = new Map<string, Stream>();
  const send = ({ response }: Stream, name: string, data: object = {}) =>
    response.write(`event: ${name}\ndata: ${JSON.stringify(data)}\n\n`);

  const heartbeat = setInterval(() => {
    for (const { response } of streams.values()) response.write(':\n\n');
  }, HEARTBEAT_MS);
  heartbeat.unref();

  const close = (signInId: string) => {
    streams.get(signInId)?.response.end();
    streams.delete(signInId);
  };

  return {
    open: (signInId, accountId, response) => {
      close(signInId);
      const stream = { accountId, response };
      streams.set(signInId, stream);
      response.on('close', () => {
        if (streams.get(signInId) === stream) streams.delete(signInId);
      });
    },
    close,
    isHeardBy: (accountId) => [...streams.values()].some((stream) => stream.accountId === accountId),
    toSignIn: (signInId, name, data) => {
      const stream = streams.get(signInId);
      if (stream) send(stream, name, data);
    },
    toAccounts: (accountIds, name, data) => {
      const wanted = new Set(accountIds);
      for (const stream of streams.values()) if (wanted.has(stream.accountId)) send(stream, name, data);
    },
    toAll: (name, data) => {
      for (const stream of streams.values()) send(stream, name, data);
    },
    stop: () => {
      clearInterval(heartbeat);
      for (const stream of streams.values()) send(stream, 'shutdown');
      for (const signInId of [...streams.keys()]) close(signInId);
    },
  };
};
