/** A user's calls about their own tickets. */
import { apiClient, once, type Query, type Wrapped } from '#renderer/foundation/apiClient.ts';
import { reportLatest } from '#renderer/foundation/reportWhile.ts';
import { serverAction } from '#renderer/foundation/serverAction.ts';
import type { Id } from '#shared/records.ts';
import type { Ticket, TicketMessage, TicketStatus } from './ticketRecords.ts';

const TICKETS = '/secured/tickets';

interface TicketQuery {
  userId: Id | undefined;
  status: TicketStatus;
  /** From 1. */
  page: number;
  pageSize: number;
  orderDirection: 'asc' | 'desc';
  orderBy: string;
}
export type NewTicket = Pick<Ticket, 'email' | 'user' | 'user_id' | 'title' | 'type'> & { message: string };
export type NewMessage = Pick<TicketMessage, 'message'> & { user_id: Id; ticket_id: Id };

export const getTickets = reportLatest(
  serverAction('GET_TICKETS', (query: TicketQuery) =>
    apiClient.get<Wrapped<Ticket[]>>(TICKETS, query as unknown as Query),
  ),
);
export const getTicket = serverAction(
  'GET_TICKET_DETAILS',
  (id: Id) => apiClient.get<Wrapped<Ticket>>(`${TICKETS}/${id}`),
  { loading: 'ticketLoader' },
);
/** Every few seconds: nobody has asked for it, so nobody is told of a failure. */
export const refreshMessages = serverAction('REFRESH_MESSAGES', (id: Id) =>
  apiClient.get<Wrapped<Ticket>>(`${TICKETS}/${id}`, undefined, { background: true, bookkeeping: true }),
);
export const createTicket = serverAction('POST_TICKET', (ticket: NewTicket, key?: string) =>
  apiClient.post<Wrapped<Ticket>>(TICKETS, ticket, once(key)),
);
export const postTicketMessage = serverAction('POST_MESSAGE', (message: NewMessage, key?: string) =>
  apiClient.post<Wrapped<TicketMessage>>('/secured/messages', message, once(key)),
);
export const deleteTicket = serverAction('DELETE_TICKET', (id: Id) =>
  apiClient.deleteMethod(`${TICKETS}/${id}`),
);
