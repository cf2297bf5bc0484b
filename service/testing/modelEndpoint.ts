import { createServer, type IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { WrittenSettings } from '../outside/outsideSettings.ts';

export interface ModelRequest {
  model: string;
  messages: { role: string; content: string }[];
}

/** What the endpoint does instead of simply answering a text. */
export interface Behaviour {
  content?: string | null;
  finishReason?: string;
  delayMs?: number;
  status?: number;
  headers?: Record<string, string>;
  /** Sent as it is: half a JSON text, a proxy's error page. */
  raw?: string;
  /** Hangs up in the middle of the answer. */
  cutOff?: boolean;
}

export interface ModelEndpoint {
  /** For `startTestService({ outside })` or "outside.json". */
  outside: WrittenSettings;
  requests: ModelRequest[];
  /** May be changed at any time. */
  answer: Answer;
  /** Requests whose caller hung up before the answer. */
  abandoned: number;
  stop(): Promise<void>;
}

/** The text that a command is to work on; the whole message when there is none. */
export const materialOf = (message: string): string =>
  /<<<TEXT (\w+)\n([\s\S]*)\nTEXT \1>>>/.exec(message)?.[2] ?? message;

type Answer = (text: string, request: ModelRequest) => string | Behaviour;

const KEY = 'test-key';
const KNOWN = ['model', 'messages'];

const refusal = (message: string) =>
  JSON.stringify({ error: { message, type: 'invalid_request_error', code: 'unknown_parameter' } });

/** As strict as hosted models: a wrong key, or any field beyond the two that all of them know, is refused. */
const refusalOf = (headers: IncomingHttpHeaders, request: ModelRequest): Behaviour | undefined => {
  if (headers.authorization !== `Bearer ${KEY}`)
    return { status: 401, raw: refusal('Incorrect API key provided') };
  const unknown = Object.keys(request).find((field) => !KNOWN.includes(field));
  return unknown ? { status: 400, raw: refusal(`Unrecognized request argument: ${unknown}`) } : undefined;
};

/** Stands in for a text model: the same form over HTTP, with its answers made up by the test. */
export const startModelEndpoint = async (answer: Answer): Promise<ModelEndpoint> => {
  const server = createServer(async (request, response) => {
    response.on('close', () => {
      if (!response.writableFinished) endpoint.abandoned += 1;
    });
    const chunks: Buffer[] = [];
    for await (const chunk of request) chunks.push(chunk);
    const body = JSON.parse(Buffer.concat(chunks).toString()) as ModelRequest;
    endpoint.requests.push(body);
    const said =
      refusalOf(request.headers, body) ?? endpoint.answer(materialOf(body.messages.at(-1)!.content), body);
    const {
      content = null,
      finishReason = 'stop',
      delayMs = 0,
      status = 200,
      headers = {},
      raw,
      cutOff,
    } = typeof said === 'string' ? ({ content: said } as Behaviour) : said;
    if (delayMs) await new Promise((resolve) => setTimeout(resolve, delayMs));
    if (response.destroyed) return;
    const text =
      raw ??
      JSON.stringify({
        model: body.model,
        choices: [{ index: 0, finish_reason: finishReason, message: { role: 'assistant', content } }],
        usage: { prompt_tokens: 9, completion_tokens: 9, total_tokens: 18 },
      });
    response.writeHead(status, { 'content-type': 'application/json', ...headers });
    if (!cutOff) return response.end(text);
    response.write(text.slice(0, text.length / 2), () => response.destroy());
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1`;
  const endpoint: ModelEndpoint = {
    outside: { ai: { address, key: KEY, rapid: 'small-model', balanced: 'large-model' } },
    requests: [],
    answer,
    abandoned: 0,
    stop: async () => {
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
    },
  };
  return endpoint;
};
