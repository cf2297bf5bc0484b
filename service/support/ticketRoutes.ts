import { z } from 'zod';
import { accountRow, rolesOf } from '../accounts/accountRecord.ts';
import { created, pageOf } from '../http/answer.ts';
import { type Condition, type Listing, listRows, oneOf } from '../http/listRows.ts';
import { onceByKey } from '../http/onceByKey.ts';
import { commaList, pathId } from '../http/queryValues.ts';
import { readBody, textBetween } from '../http/readBody.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { admin, type Query, type Route, type SignedInCall, user } from '../http/route.ts';
import { conflict, forbidden, notFound } from '../problem.ts';
import { type Service, timeText } from '../service.ts';

interface TicketRow {
  id: number;
  user_id: number;
  title: string;
  type: string;
  status: 'active' | 'completed';
  unread: number;
  user: string;
  email: string;
  created_at: string;
  updated_at: string;
}

interface MessageRow {
  id: number;
  user_id: number | null;
  username: string | null;
  message: string;
  created_at: string;
  updated_at: string;
}

/** Far beyond any report or letter. Whoever reads it has to clean it first, which takes time. */
const MESSAGE_LENGTH = 50_000;

const TYPES = ['issue', 'featureRequest', 'refund', 'other', 'companyMeeting', 'diagnostics'] as const;

const ticketRecord = (row: TicketRow) => ({
  id: row.id,
  title: row.title,
  type: row.type,
  status: row.status,
  unread: Boolean(row.unread),
  user_id: row.user_id,
  user: row.user,
  email: row.email,
  ...recordTimes(row),
});

const messageRecord = (row: MessageRow) => ({
  id: row.id,
  user_id: row.user_id,
  username: row.username,
  message: row.message,
  ...recordTimes(row),
});

const MESSAGES = `SELECT m.*, a.full_name AS username FROM ticket_messages m LEFT JOIN accounts a ON a.id = m.user_id`;

/** No chat is that long. Of one that is only the end is read. */
const CHAT_LENGTH = 10_000_000;

const withMessages = ({ db }: Service, row: TicketRow) => {
  let letters = 0;
  const latest = db.until<MessageRow>(
    ({ message }) => {
      letters += message.length;
      return letters >= CHAT_LENGTH;
    },
    `${MESSAGES} WHERE ticket_id = ? ORDER BY m.id DESC`,
    row.id,
  );
  return { ...ticketRecord(row), ticketMessages: latest.reverse().map(messageRecord) };
};

const listing = (query: Query, ...where: Condition[]): Listing => ({
  columns: '*',
  from: 'tickets',
  id: 'id',
  where: [
    ...where,
    ...(query.status ? [oneOf('status', commaList(query.status))] : []),
    ...(query.type ? [oneOf('type', commaList(query.type))] : []),
  ],
  search: ['email'],
  orderBy: {
    created_at: 'created_at',
    updated_at: 'updated_at',
    user_id: 'user_id',
    type: 'type',
    title: 'fold(title)',
    email: 'email',
    user: 'fold(user)',
    status: 'status',
  },
  firstPage: 1,
});

const isAdmin = ({ service, caller }: SignedInCall) =>
  rolesOf(accountRow(service, caller.accountId)).includes('ROLE_ADMIN');

const findTicket = ({ service: { db } }: SignedInCall, id: number): TicketRow => {
  const row = db.one<TicketRow>('SELECT * FROM tickets WHERE id = ?', id);
  if (!row) throw notFound('This ticket no longer exists.');
  return row;
};

const findOwnTicket = (call: SignedInCall, id: number): TicketRow => {
  const row = findTicket(call, id);
  if (row.user_id !== call.caller.accountId) throw notFound('This ticket no longer exists.');
  return row;
};

const addMessage = (service: Service, ticketId: number, accountId: number, message: string): number => {
  const now = timeText(service.now());
  const id = service.db.insert('ticket_messages', {
    ticket_id: ticketId,
    user_id: accountId,
    message,
    created_at: now,
    updated_at: now,
  });
  service.db.update('tickets', ticketId, { updated_at: now });
  return id;
};

/** Whoever answers questions hears of a new one. */
const announceTicket = ({ db, events }: Service, title: string) => {
  const staff = db.all<{ id: number }>("SELECT id FROM accounts WHERE roles LIKE '%ROLE_CUSTOMER_SUPPORT%'");
  events.toAccounts(
    staff.map(({ id }) => id),
    'new_ticket',
    { title },
  );
};

const newTicket = z.object({
  title: textBetween('The title', 3, 200),
  message: z.string().max(MESSAGE_LENGTH),
  type: z.enum(TYPES),
  user: z.string().max(1000).nullish(),
});

const change = z.object({
  status: z.enum(['active', 'completed']).optional(),
  type: z.enum(TYPES).optional(),
  unread: z.boolean().optional(),
});

export const ticketRoutes: Route[] = [
  user('GET /secured/tickets', ({ service, caller, query }) =>
    pageOf(
      listRows<TicketRow>(service.db, listing(query, ['user_id = ?', caller.accountId]), query),
      ticketRecord,
    ),
  ),

  user('GET /secured/tickets/:id', (call) =>
    withMessages(call.service, findOwnTicket(call, pathId(call.params.id))),
  ),

  user('POST /secured/tickets', (call) => {
    const { service, caller, body } = call;
    const { title, message, type, user: name } = readBody(newTicket, body);
    const { email, full_name } = accountRow(service, caller.accountId);
    const create = () => {
      const now = timeText(service.now());
      const id = service.db.insert('tickets', {
        user_id: caller.accountId,
        title,
        type,
        user: name || full_name,
        email,
        created_at: now,
        updated_at: now,
      });
      // The other forms send their first message by itself.
      if (type === 'diagnostics') addMessage(service, id, caller.accountId, message);
      service.db.afterCommit(() => announceTicket(service, title));
      return id;
    };
    const read = (id: number) => ticketRecord(findOwnTicket(call, id));
    return created(onceByKey(call, { kind: 'tickets', create, read }));
  }),

  user('DELETE /secured/tickets/:id', (call) => {
    const { id } = findOwnTicket(call, pathId(call.params.id));
    call.service.db.change('DELETE FROM tickets WHERE id = ?', id);
    return { id };
  }),

  user('POST /secured/messages', (call) => {
    const { service, caller, body } = call;
    const { message, ticket_id } = readBody(
      z.object({
        message: textBetween('The message', 1, MESSAGE_LENGTH),
        ticket_id: z.coerce.number().int().positive(),
      }),
      body,
    );
    const ticket = isAdmin(call) ? findTicket(call, ticket_id) : findOwnTicket(call, ticket_id);
    if (ticket.status === 'completed' && ticket.user_id === caller.accountId)
      throw conflict('This ticket is completed. Please open a new one.');
    return created(
      onceByKey(call, {
        kind: `ticket_messages/${ticket.id}`,
        create: () => addMessage(service, ticket.id, caller.accountId, message),
        read: (id) => messageRecord(service.db.one<MessageRow>(`${MESSAGES} WHERE m.id = ?`, id)!),
      }),
    );
  }),

  admin('GET /secured/admin/tickets', ({ service, query }) =>
    pageOf(listRows<TicketRow>(service.db, listing(query), query), ticketRecord),
  ),
  admin('GET /secured/admin/tickets/:id', (call) =>
    withMessages(call.service, findTicket(call, pathId(call.params.id))),
  ),
  admin('DELETE /secured/admin/tickets/:id', (call) => {
    const { id } = findTicket(call, pathId(call.params.id));
    call.service.db.change('DELETE FROM tickets WHERE id = ?', id);
    return { id };
  }),

  // The ticket's own user marks it as read here, and does nothing else.
  user('PATCH /secured/admin/tickets/:id', (call) => {
    const { service, params, body } = call;
    const { status, type, unread } = readBody(change, body);
    const staff = isAdmin(call);
    const row = staff ? findTicket(call, pathId(params.id)) : findOwnTicket(call, pathId(params.id));
    if (!staff && (status || type || unread !== false)) throw forbidden();
    service.db.update('tickets', row.id, {
      status: status ?? row.status,
      type: type ?? row.type,
      unread: unread ?? Boolean(row.unread),
    });
    return ticketRecord(findTicket(call, row.id));
  }),
];
