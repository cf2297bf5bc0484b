/** Who has a line for dictation open, and what happens on it. Nothing of this is stored. */
import { randomUUID } from 'node:crypto';
import type { BillingOwner } from '../ai/credits.ts';
import { bare } from '../http/answer.ts';
import { admin, type Route } from '../http/route.ts';
import type { Service } from '../service.ts';

export interface SpeechConnection {
  connectionId: string;
  sessionId: string | null;
  sessionState: 'idle' | 'recording' | 'closing';
  connectedAt: number;
  language: string | null;
  locale: string | null;
  appVersion: string | null;
  billingOwner: BillingOwner;
  overlayOpen: boolean;
}

/** An account has one line at a time. */
const open = new WeakMap<Service, Map<number, SpeechConnection>>();

const connectionsOf = (service: Service) => {
  const known = open.get(service) ?? new Map<number, SpeechConnection>();
  open.set(service, known);
  return known;
};

const fact = (value: unknown) => (typeof value === 'string' && value ? value.slice(0, 50) : null);

export const openConnection = (service: Service, accountId: number, query: Record<string, unknown>) => {
  const connection: SpeechConnection = {
    connectionId: randomUUID(),
    sessionId: null,
    sessionState: 'idle',
    connectedAt: service.now(),
    language: fact(query.whisper_language),
    locale: fact(query.locale),
    appVersion: fact(query.app_version),
    billingOwner: 'user',
    overlayOpen: false,
  };
  const connections = connectionsOf(service);
  connections.set(accountId, connection);
  return {
    connection,
    close: () => {
      if (connections.get(accountId) === connection) connections.delete(accountId);
    },
  };
};

export const endSession = (connection: SpeechConnection) => {
  connection.sessionId = null;
  connection.sessionState = 'idle';
};

/** Whether this recording was begun, and may therefore end as well. */
export const isInSession = (service: Service, accountId: number, sessionId: string | undefined): boolean =>
  sessionId !== undefined && connectionsOf(service).get(accountId)?.sessionId === sessionId;

/** The recording has arrived and is being written down; the answer's end is also the session's. */
export const whileTranscribing = async <Result>(
  service: Service,
  accountId: number,
  transcribe: () => Promise<Result>,
): Promise<Result> => {
  const connection = connectionsOf(service).get(accountId);
  const session = connection?.sessionId;
  if (connection) connection.sessionState = 'closing';
  try {
    return await transcribe();
  } finally {
    // Somebody may speak again meanwhile.
    if (connection && connection.sessionId === session) endSession(connection);
  }
};

export const speechConnectionRoutes: Route[] = [
  admin('GET /secured/admin/whisper-connections/count', ({ service }) =>
    bare({ activeConnections: connectionsOf(service).size }),
  ),
  admin('GET /secured/admin/whisper-connections/list', ({ service }) =>
    bare({
      list: [...connectionsOf(service)].map(([userId, connection]) => ({
        userId,
        userEmail: service.db.value<string | undefined>('SELECT email FROM accounts WHERE id = ?', userId),
        ...connection,
      })),
    }),
  ),
];
