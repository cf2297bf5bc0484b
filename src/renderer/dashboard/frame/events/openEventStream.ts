/** One lasting request for the service's events. The browser's own client can't send the bearer header. */
import { createParser } from 'eventsource-parser';

/** The service says something every 30 s: a connection that is silent for longer is lost. */
export const SILENCE_MS = 120_000;

export interface EventListener {
  opened(): void;
  event(name: string, data: string): void;
  /** Comes once, and nothing after it; the status is there when the service refused the request. */
  failed(status?: number): void;
}

/** Answers how to close the stream; a closed one reports nothing more. */
export const openEventStream = (
  url: string,
  headers: Record<string, string>,
  { opened, event, failed }: EventListener,
): (() => void) => {
  const request = new AbortController();
  const { signal } = request;
  let silence: ReturnType<typeof setTimeout> | undefined;

  const close = () => {
    clearTimeout(silence);
    request.abort();
  };
  const fail = (status?: number) => {
    if (signal.aborted) return;
    close();
    failed(status);
  };
  const listenOn = () => {
    clearTimeout(silence);
    silence = setTimeout(fail, SILENCE_MS);
  };

  const parser = createParser({
    onEvent: ({ event: name = 'message', data }) => {
      if (!signal.aborted) event(name, data);
    },
  });

  const read = async () => {
    const response = await fetch(url, {
      headers: { Accept: 'text/event-stream', ...headers },
      cache: 'no-store',
      signal,
    });
    if (!response.ok || !response.body) return fail(response.status);
    if (signal.aborted) return;
    opened();
    for await (const text of response.body.pipeThrough(new TextDecoderStream())) {
      listenOn();
      parser.feed(text);
    }
    fail();
  };

  listenOn();
  read().catch(() => fail());
  return close;
};
