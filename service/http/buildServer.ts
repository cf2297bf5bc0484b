import Fastify, {
  type FastifyInstance,
  type FastifyReply,
  type FastifyRequest,
  type FastifyServerOptions,
} from 'fastify';
import { forbidden, invalid, notFound, Problem, tooLarge } from '../problem.ts';
import { isDamage } from '../safety/dataFile.ts';
import type { Service } from '../service.ts';
import { Answer, OpenStream } from './answer.ts';
import { identify } from './identify.ts';
import { ownPages } from './ownPages.ts';
import { readForm, readJson } from './readContent.ts';
import { requireAdmin } from './requireAdmin.ts';
import type { Call, Caller, Query, Route } from './route.ts';
import { createTurns } from './turns.ts';

const API = '/api/v1';
/** An account with all its commands, a recording, a marked text for AI. */
const BODY_LIMIT = 4 * 1024 * 1024;
const LARGE_BODY_LIMIT = 32 * 1024 * 1024;
/** For those who need no account: their requests hold a form, a trigger or the report of an error. */
const OPEN_BODY_LIMIT = 256 * 1024;
/** A body that never comes whole is given up. It leaves a slow line 100 kB a second for the largest. */
const BODY_TIMEOUT_MS = 300_000;

export interface Disturbance {
  delayMs?: number;
  /** Answers this error instead. */
  status?: number;
  /** Hangs up instead of answering. */
  drop?: boolean;
}

export interface ServerOptions {
  /** Origins of pages that may read answers, besides the program's own, which know the secret. */
  origins: readonly string[];
  pageSecret: string;
  /** Lets tests slow down, fail or cut off requests. */
  disturb?: ((request: { method: string; path: string }) => Disturbance | undefined) | undefined;
  /** Called when the database can't be read any more. */
  damaged?: () => void;
}

const problemFor = (error: unknown, service: Service, request: FastifyRequest): Problem => {
  if (error instanceof Problem) return error;
  const { code, statusCode: status = 500 } = error as { code?: string; statusCode?: number };
  // Only the user can mend a full disk, so it must not read as a fault of the server.
  if (code === 'SQLITE_FULL' || code === 'ENOSPC')
    return new Problem(507, 'DISK_FULL', 'This could not be saved, because the disk is full.');
  if (status === 413) return tooLarge();
  if (status >= 400 && status < 500) return invalid('The request is not readable.');
  // The path alone: queries and bodies hold what users write.
  const path = request.url.split('?')[0];
  service.log(`${request.method} ${path} failed: ${error instanceof Error ? error.stack : String(error)}`);
  return new Problem(500, 'SERVER_ERROR', 'Something went wrong on the server. Please try again.');
};

/** The windows take a 404 under this address for a deleted account, and sign out. */
const withoutMissingAccount = (problem: Problem, url: string): Problem =>
  problem.status === 404 && url.includes(`${API}/secured/users/`) ? invalid(problem.message) : problem;

/** Only the proxy's word counts, and it adds the last address. */
const clientOf = ({ headers, ip }: FastifyRequest, behindProxy: boolean): string =>
  (behindProxy &&
    String(headers['x-forwarded-for'] ?? '')
      .split(',')
      .at(-1)
      ?.trim()) ||
  ip;

const hungUp = ({ raw }: FastifyReply): AbortSignal => {
  const abort = new AbortController();
  raw.once('close', () => {
    if (!raw.writableFinished) abort.abort();
  });
  return abort.signal;
};

const queryOf = (request: FastifyRequest): Query =>
  Object.fromEntries(Object.entries(request.query as object).map(([name, value]) => [name, String(value)]));

const send = (reply: FastifyReply, result: unknown) => {
  if (result instanceof OpenStream) {
    reply.hijack();
    reply.raw.writeHead(200, {
      ...(reply.getHeaders() as Record<string, string>),
      'content-type': 'text/event-stream; charset=utf-8',
      'cache-control': 'no-store',
      // Else a proxy would gather the events until there are enough of them.
      'x-accel-buffering': 'no',
    });
    reply.raw.flushHeaders();
    result.begin(reply.raw);
    return reply;
  }
  const { status, body, headers } = result instanceof Answer ? result : new Answer(200, { data: result });
  return reply.code(status).headers(headers).send(body);
};

/** What pages that are opened from files give as their origin; plain requests give none. */
const FROM_FILES = new Set([undefined, 'null', 'file://']);

/** The links in mails open in any browser, and their pages send their forms back. */
const isBehindLink = ({ url }: FastifyRequest) => url.startsWith(`${API}/account/`);

/**
 * Only the program's own pages may call the service, and read answers. All other requests are refused altogether:
 * those of web pages, which a browser sends without asking first, and of other users of this computer. They would
 * create accounts, use what their owner pays for, or lock somebody out.
 */
const allowOrigin = (
  server: FastifyInstance,
  origins: readonly string[],
  isOwnPage: (request: FastifyRequest['raw']) => boolean,
  publicUrl: string | undefined,
) => {
  const mayUse = (origin: string | undefined, request: FastifyRequest) =>
    (origin !== undefined && origins.includes(origin)) ||
    (FROM_FILES.has(origin) && isOwnPage(request.raw)) ||
    (isBehindLink(request) && [undefined, publicUrl, `http://${request.headers.host}`].includes(origin));
  server.addHook('onRequest', async (request, reply) => {
    const { origin } = request.headers;
    // The browser's own cache would keep the snippets on the disk after the sign-out.
    reply.headers({ vary: 'Origin', 'cache-control': 'no-store' });
    const allowed = mayUse(origin, request);
    if (origin && allowed)
      reply.headers({
        'access-control-allow-origin': origin,
        'access-control-expose-headers': 'x-total-count',
      });
    if (request.method !== 'OPTIONS') {
      if (!allowed) throw forbidden('This page may not use the service.');
      return;
    }
    return reply
      .code(204)
      .headers({
        'access-control-allow-methods': 'GET, POST, PUT, PATCH, DELETE',
        'access-control-allow-headers': request.headers['access-control-request-headers'] ?? '',
        'access-control-max-age': '600',
      })
      .send();
  });
};

/** A web page in the user's browser can reach this port under a name of its own: only our own names count. */
const refuseForeignHosts = (server: FastifyInstance, publicUrl: string | undefined) =>
  server.addHook('onRequest', async ({ headers, socket }) => {
    const names = [`127.0.0.1:${socket.localPort}`, `localhost:${socket.localPort}`];
    if (publicUrl) names.push(new URL(publicUrl).host);
    if (!names.includes(headers.host ?? '')) throw forbidden('This address is not served here.');
  });

/** Only the speech line is more than plain HTTP. Of anything else the body would never be read. */
const refuseOtherProtocols = (server: FastifyInstance) =>
  server.addHook('onRequest', async ({ headers, method }) => {
    if (headers.upgrade && method !== 'GET') throw invalid('The request asks for another protocol.');
  });

const disturbRequests = (server: FastifyInstance, disturb: NonNullable<ServerOptions['disturb']>) =>
  server.addHook('onRequest', async (request, reply) => {
    const { delayMs, status, drop } =
      disturb({ method: request.method, path: request.url.split('?')[0]!.slice(API.length) }) ?? {};
    if (delayMs) await new Promise((resolve) => setTimeout(resolve, delayMs));
    if (drop) {
      reply.hijack();
      request.raw.destroy();
    } else if (status) throw new Problem(status, 'SERVER_ERROR', 'The server cannot answer at the moment.');
  });

/** Bodies are checked by `readBody`, so Fastify need not load its own schema compilers: a tenth of the start. */
const noSchemas = {
  compilersFactory: {
    buildValidator: () => () => () => true,
    buildSerializer: () => () => (data: unknown) => JSON.stringify(data),
  },
} as unknown as FastifyServerOptions['schemaController'];

export const buildServer = (
  service: Service,
  routes: readonly Route[],
  { origins, pageSecret, disturb, damaged }: ServerOptions,
): FastifyInstance => {
  const refuse = (error: unknown, request: FastifyRequest, reply: FastifyReply) => {
    if (isDamage(error)) damaged?.();
    const { status, code, message, details } = withoutMissingAccount(
      problemFor(error, service, request),
      request.url,
    );
    // Node no longer looks after the connection of whoever asked for another protocol: it would stay open for ever, and
    // the service could not end.
    if (request.headers.upgrade) reply.raw.once('finish', () => request.raw.socket.destroy());
    return reply.code(status).send({ code, message, ...details });
  };
  const pages = ownPages(pageSecret);
  const server = Fastify({
    rewriteUrl: pages.rewriteUrl,
    // For addresses that can't even be read.
    frameworkErrors: refuse,
    bodyLimit: BODY_LIMIT,
    requestTimeout: BODY_TIMEOUT_MS,
    forceCloseConnections: true,
    exposeHeadRoutes: false,
    schemaController: noSchemas,
    routerOptions: { ignoreTrailingSlash: true, ignoreDuplicateSlashes: true },
  });
  refuseOtherProtocols(server);
  // First of all: a name that isn't ours must not read that it may call.
  refuseForeignHosts(server, service.publicUrl);
  allowOrigin(server, origins, pages.sent, service.publicUrl);
  if (disturb) disturbRequests(server, disturb);

  // Some requests send their JSON as plain text, and some say JSON and send nothing.
  server.removeAllContentTypeParsers();
  server.addContentTypeParser('*', { parseAs: 'string' }, async (_request: unknown, text: string) =>
    readJson(text),
  );
  server.addContentTypeParser(
    'application/x-www-form-urlencoded',
    { parseAs: 'string' },
    async (_request: unknown, text: string) => readForm(text),
  );
  // Recordings alone come as they are.
  server.addContentTypeParser(
    'application/octet-stream',
    { parseAs: 'buffer' },
    async (_request: unknown, bytes: Buffer) => bytes,
  );

  server.setErrorHandler(refuse);
  server.setNotFoundHandler(() => {
    throw notFound('There is nothing at this address.');
  });

  const callOf = (request: FastifyRequest, reply: FastifyReply): Call => ({
    service,
    params: request.params as Call['params'],
    query: queryOf(request),
    body: request.body,
    headers: request.headers as Call['headers'],
    client: clientOf(request, service.publicUrl !== undefined),
    hungUp: hungUp(reply),
  });
  /** What an account sends at once has to fit into the memory: the rest waits, unread. */
  const largeBodies = createTurns({ atOnce: 3, waiting: 30 });
  const takeTurn = async ({ headers }: FastifyRequest, { raw }: FastifyReply, accountId: number) => {
    const length = headers['transfer-encoding']
      ? Number.POSITIVE_INFINITY
      : Number(headers['content-length']);
    if (!(length > OPEN_BODY_LIMIT)) return;
    const end = await largeBodies.take(accountId);
    if (raw.closed) end();
    else raw.once('close', end);
  };
  const limitOf = ({ access, isLarge }: Route) => {
    if (access === 'anyone') return OPEN_BODY_LIMIT;
    return isLarge ? LARGE_BODY_LIMIT : BODY_LIMIT;
  };
  for (const route of routes) {
    const { method, path, access, handle } = route;
    server.route({
      method,
      url: API + path,
      bodyLimit: limitOf(route),
      // Of a stranger's request the body is not even read.
      onRequest: async (request, reply) => {
        if (access === 'anyone' || method === 'GET') return;
        const { accountId } = await identify(callOf(request, reply));
        await takeTurn(request, reply, accountId);
      },
      handler: async (request, reply) => {
        const call = callOf(request, reply);
        // Handlers for anyone have no use for a caller, and their type doesn't show one.
        const caller = access === 'anyone' ? ({} as Caller) : await identify(call);
        if (access === 'admin') requireAdmin(service, caller);
        return send(reply, await handle({ ...call, caller }));
      },
    });
  }
  return server;
};
