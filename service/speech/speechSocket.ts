/**
 * The overlay's line for everything but sound: it asks for its balance, opens sessions and hears that the
 * service is there. Recordings come as uploads.
 */
import { randomUUID } from 'node:crypto';
import websocket, { type WebSocket } from '@fastify/websocket';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { z } from 'zod';
import { readAccessToken } from '../accounts/accessTokens.ts';
import { checkSignIn } from '../accounts/signIns.ts';
import { refuseBanned } from '../ai/aiBan.ts';
import { balanceOf } from '../ai/credits.ts';
import type { Call, Caller } from '../http/route.ts';
import { refuseSwitchedOff, speechEnabled } from '../notices/serverSettings.ts';
import { needOutside } from '../outside/needOutside.ts';
import { Problem } from '../problem.ts';
import type { Service } from '../service.ts';
import { endSession, openConnection, type SpeechConnection } from './speechConnections.ts';
import { speechPool } from './speechPool.ts';

/** Control messages are short. */
const MESSAGE_LIMIT = 16 * 1024;
const LIMITS = {
  maxPayload: MESSAGE_LIMIT,
  /** A computer that sleeps says no goodbye, and the end of the service would wait half a minute for it. */
  closeTimeout: 1000,
  /** However many messages come at once, others are served between them. */
  allowSynchronousEvents: false,
};

const payer = {
  companyId: z.union([z.string(), z.number()]).transform(String).nullish().catch(null),
  billingOwner: z.enum(['user', 'company']).catch('user'),
};
const message = z.discriminatedUnion('type', [
  z.object({ type: z.literal('overlay_status'), overlay_open: z.boolean() }),
  z.object({ type: z.literal('get_credits'), ...payer }),
  z.object({ type: z.literal('ping'), timestamp: z.number().optional() }),
  z.object({
    type: z.literal('session_reset'),
    requestId: z.string().max(100).optional(),
    language: z.string().max(20).nullish().catch(null),
    ...payer,
  }),
  z.object({ type: z.literal('fe_finalize') }),
  z.object({ type: z.literal('session_close') }),
  z.object({ type: z.literal('user_cancelled') }),
]);
type Message = z.output<typeof message>;
type Payer = Pick<Extract<Message, { type: 'get_credits' }>, 'companyId' | 'billingOwner'>;

const ownPool: Payer = { companyId: null, billingOwner: 'user' };

const readMessage = (data: unknown): Message | undefined => {
  try {
    return message.safeParse(JSON.parse(String(data))).data;
  } catch {
    return undefined;
  }
};

/** A recogniser may be set up while the programs run: they hear of it when one of them gives a sign of life. */
const setUpFollower = (service: Service) => {
  let told = speechEnabled(service);
  return () => {
    const whisperEnabled = speechEnabled(service);
    if (whisperEnabled === told) return;
    told = whisperEnabled;
    service.events.toAll('whisper_enabled_status_updated', { whisperEnabled });
  };
};

const createLine = (
  service: Service,
  { accountId }: Caller,
  connection: SpeechConnection,
  followSetUp: () => void,
  send: (answer: object) => void,
) => {
  let lastPayer = ownPool;

  const sayCredits = ({ companyId, billingOwner }: Payer) => {
    lastPayer = { companyId, billingOwner };
    const pool =
      speechPool(service, accountId, billingOwner, companyId) ??
      speechPool(service, accountId, 'user', undefined)!;
    connection.billingOwner = pool.owner;
    send({ type: 'credits', credits: balanceOf(service, pool, 'speech'), billingOwner: pool.owner });
  };

  const beginSession = ({
    requestId,
    language,
    companyId,
    billingOwner,
  }: Extract<Message, { type: 'session_reset' }>) => {
    endSession(connection);
    const refuse = (code: string, text: string) => send({ type: 'error', code, message: text, requestId });
    if (!connection.overlayOpen) {
      refuse('OVERLAY_NOT_OPEN', 'The dictation window is not open.');
      return;
    }
    try {
      needOutside(service, 'speech', accountId);
      refuseSwitchedOff(service);
      refuseBanned(service, accountId);
    } catch (error) {
      const { code, message: text } = error as Problem;
      refuse(code === 'FORBIDDEN' ? code : 'SERVER_ERROR', text);
      return;
    }
    // A company that no longer pays is told of by the upload, which then has the window choose anew.
    const pool = speechPool(service, accountId, billingOwner, companyId);
    if (pool && service.charges && balanceOf(service, pool, 'speech') <= 0) {
      send({ type: 'session_ended', reason: 'out_of_credits_session_start', requestId });
      return;
    }
    const sessionId = randomUUID();
    Object.assign(connection, { sessionId, sessionState: 'recording', billingOwner });
    if (language) connection.language = language;
    send({ type: 'session_reset_ack', requestId, sessionId });
  };

  return (received: Message) => {
    if (received.type === 'overlay_status') {
      connection.overlayOpen = received.overlay_open;
      // An upload under way goes on without the overlay.
      if (!received.overlay_open && connection.sessionState === 'recording') endSession(connection);
    }
    if (received.type === 'session_close' || received.type === 'user_cancelled') endSession(connection);
    if (received.type === 'ping') {
      send({ type: 'pong', timestamp: received.timestamp });
      followSetUp();
    }
    if (received.type === 'get_credits') sayCredits(received);
    if (received.type === 'session_reset') beginSession(received);
    // Only a delivered transcript is charged: there is nothing to give back.
    if (received.type === 'user_cancelled') sayCredits(lastPayer);
    // Transcripts go back with their uploads.
    if (received.type === 'fe_finalize') send({ type: 'final_transcript', text: '' });
  };
};

/** A browser can't send headers here: the token is the second of the protocols that it offers. */
const callerOf = async (service: Service, request: FastifyRequest): Promise<Caller> => {
  const [scheme, token] = (request.headers['sec-websocket-protocol'] ?? '')
    .split(',')
    .map((one) => one.trim());
  const caller = await readAccessToken(service, scheme === 'bearer' ? token : undefined);
  checkSignIn({ service, headers: request.headers as Call['headers'] } as Call, caller);
  return caller;
};

export const openSpeechSocket = (server: FastifyInstance, service: Service): void => {
  const callers = new WeakMap<FastifyRequest, Caller>();
  /** An account dictates in one place at a time. */
  const sockets = new Map<number, WebSocket>();
  const followSetUp = setUpFollower(service);

  const serve = (socket: WebSocket, caller: Caller, query: Record<string, unknown>) => {
    const { accountId, signInId } = caller;
    sockets.get(accountId)?.close(4001, 'SESSION_REPLACED');
    sockets.set(accountId, socket);
    const { connection, close } = openConnection(service, accountId, query);
    socket.on('close', () => {
      close();
      if (sockets.get(accountId) === socket) sockets.delete(accountId);
    });

    const stillSignedIn = () =>
      service.db.value<number>('SELECT count(*) FROM sign_ins WHERE id = ?', signInId) > 0;
    const answer = createLine(service, caller, connection, followSetUp, (content) =>
      socket.send(JSON.stringify(content)),
    );
    socket.on('message', (data) => {
      if (!stillSignedIn()) {
        socket.close(1000);
        return;
      }
      const received = readMessage(data);
      if (received) answer(received);
    });
  };

  server.register(websocket, { options: LIMITS });
  server.register(async (scope) => {
    scope.get(
      '/whisper',
      {
        websocket: true,
        preValidation: async (request, reply) => {
          try {
            callers.set(request, await callerOf(service, request));
          } catch (error) {
            if (!(error instanceof Problem)) throw error;
            return reply.code(401).send({ code: error.code, message: error.message });
          }
        },
      },
      (socket, request) => serve(socket, callers.get(request)!, request.query as Record<string, unknown>),
    );
  });
};
