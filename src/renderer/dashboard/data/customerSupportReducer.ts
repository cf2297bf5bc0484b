/** The user's tickets of the page last loaded, and the one that is open. */
import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import { requestCases, slice } from '#renderer/foundation/slices/slice.ts';
import type { Ticket } from './ticketRecords.ts';

interface CustomerSupportState {
  tickets: Ticket[] | undefined;
  ticketsLoader: boolean;
  ticketDetails: Partial<Ticket>;
  ticketLoader: boolean;
  refreshTicketsLoader: boolean;
}

const initial: CustomerSupportState = {
  tickets: [],
  ticketsLoader: false,
  ticketDetails: {},
  ticketLoader: false,
  refreshTicketsLoader: false,
};

const request = requestCases<CustomerSupportState>();
const opened = (_: unknown, { data }: Reply<Wrapped<Ticket>>) => ({ ticketDetails: data.data });

export const customerSupportReducer = slice(initial, {
  ...request('GET_TICKETS', 'ticketsLoader', (_, { data }: Reply<Wrapped<Ticket[]>>) => ({
    tickets: data?.data,
  })),
  ...request('GET_TICKET_DETAILS', 'ticketLoader', opened),
  ...request('REFRESH_MESSAGES', 'refreshTicketsLoader', opened),
});
